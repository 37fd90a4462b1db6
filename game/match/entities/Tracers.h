#pragma once
// Draws all bullets that fly, where this device predicts them: they leave the barrel as soon as the player shoots.

#include "engine/effects/Particles.h"
#include "game/match/hub/MatchRunner.h"
#include "simulation/model/BulletComponents.h"

namespace QV::Game {

class PlayerCamera;

class Tracers : public engine::Visible {
 public:
  NEEDS(m_PlayerCamera)
  void Construct(MatchRunner& runner);
  void show(engine::Sight& sight, const engine::Camera& camera) override;
  FIELDS(m_Smoke)

 private:
  struct Tracer {
    engine::Vector3 head, way;  // way: the direction of flight, of length 1
    WeaponType weapon;
    bool isFriend;
  };
  void follow(const Moment& moment);
  void smoke();
  engine::Ref<PlayerCamera> m_PlayerCamera;
  std::vector<Tracer> m_Tracers;
  engine::Ref<engine::Particles> m_Smoke;  // behind rockets
  float m_Puffs = 0;                       // puffs of smoke that each rocket must still leave
};

}  // namespace QV::Game
