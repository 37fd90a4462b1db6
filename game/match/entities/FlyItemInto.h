#pragma once
// An item that was just taken flies to the player who took it.

#include "engine/world/Model.h"
#include "framework/basics/ObjectPools.h"

namespace QV::Game {

class FlyItemInto : public engine::Component, public Corvane::Core::IPooledObject {
 public:
  void FlyCommonToPlayer(std::string_view mesh, engine::Vector3 from, engine::Object& player);
  void onFrame() override;
  FIELDS(m_Model)

 private:
  engine::Ref<engine::Model> m_Model;
  engine::Ref<engine::Object> m_Target;
  engine::Vector3 m_From;
  float m_Time = 0;
};

}  // namespace QV::Game
