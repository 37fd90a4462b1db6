#pragma once
// What a hero comes down in. It falls ever faster, bursts when it lands, and its pieces lie there for some seconds.

#include "engine/effects/ThrownBody.h"
#include "engine/world/Model.h"
#include "framework/core/ObjectPools.h"

namespace QV::Game {

class PlayerRocket : public engine::Component, public Corvane::Core::IPooledObject {
 public:
  void Prepare(engine::Object& forCharacter, const std::string& pod);  // a mesh
  void UpdateToFract(float fract);                                     // of the arrival; at 1 it bursts
  void OwnerFreed();                                                   // one that has burst lies on

  void onFrame() override;
  FIELDS(m_Main, m_Parts)

 private:
  static constexpr int SLICES = 4;  // of its lower half, and of its upper one
  void cut();
  void PlayUnpack();
  void Free();

  engine::Ref<engine::Model> m_Main;
  engine::Ref<engine::Object> m_Parts;
  engine::Ref<engine::Object> m_Owner;
  std::string m_Pod;     // what the parts were cut from
  float m_LiveTime = 0;  // seconds that the parts still lie there; 0: it hasn't landed
};

}  // namespace QV::Game
