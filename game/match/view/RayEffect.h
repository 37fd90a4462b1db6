#pragma once
// Rays from a hero or a drone to those whom it heals or burns. The view of that hero or drone says in each frame where
// they go:
//
//   m_Rays.to(target, chest, itsChest, RayEffect::DRONE_HEALING, pool);
//   m_Rays.endOthers();

#include "engine/effects/Ribbon.h"
#include "game/match/view/GamePool.h"
#include "lockstep/state/Refs.h"

namespace QV::Game {

class RayEffect : public engine::Component, public Corvane::Core::IPooledObject {
 public:
  enum Kind { DRONE_HEALING, DRONE_KEVLAR, APEX_HEAL_ALLY, APEX_HEAL_ENEMY, APEX_DAMAGE_ALLY, APEX_DAMAGE_ENEMY };

  void Set(engine::Vector3 start, engine::Vector3 end, Kind kind);
  void Free();
  FIELDS(m_Line, m_Pulse)

 private:
  engine::Ref<engine::Beam> m_Line, m_Pulse;  // the pulse runs along the line
  int m_Kind = -1;
};

class Rays {
 public:
  void to(EntityRef target, engine::Vector3 start, engine::Vector3 end, RayEffect::Kind kind, GamePool& pool);
  void endOthers();  // ends rays that `to` hasn't renewed lately
  void end();

 private:
  struct Ray {
    EntityRef target;
    engine::Ref<RayEffect> effect;
    double wanted;  // when Rays::to was last called for this target
  };
  std::vector<Ray> m_Rays;
};

}  // namespace QV::Game
