#pragma once
// The pod in which a hero comes down. It falls ever faster, and bursts when it lands. A rare pod bursts with an effect
// of its own, such as podLanding-Egg_Gold.

#include "engine/world/Model.h"
#include "framework/basics/ObjectPools.h"

namespace QV::Game {

class GamePool;

class PlayerRocket : public engine::Component, public Corvane::Core::IPooledObject {
 public:
  NEEDS(m_GamePool)

  void Prepare(const std::string& pod);                   // `pod` is the name of its mesh
  void UpdateToFract(float fract, engine::Vector3 hero);  // fract: how much of the fall is over; at 1, the pod bursts
  void Free();
  FIELDS(m_Main)

 private:
  engine::Ref<GamePool> m_GamePool;
  engine::Ref<engine::Model> m_Main;
};

}  // namespace QV::Game
