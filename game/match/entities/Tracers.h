#pragma once
// Draws all bullets that fly, where this device predicts them: they leave the barrel as soon as the player shoots.

#include "engine/effects/Particles.h"
#include "engine/world/Sight.h"
#include "game/match/hub/MatchRunner.h"
#include "simulation/model/BulletComponents.h"

namespace QV::Game {

class GameResourceManager;
class PlayerCamera;

class Tracers : public engine::Visible {
 public:
  NEEDS(m_PlayerCamera, m_Resources)
  void Construct(MatchRunner& runner);
  void show(engine::Sight& sight, const engine::Camera& camera) override;
  FIELDS(m_Smoke)

 private:
  struct Tracer {
    engine::Vector3 head, way;  // way: the direction of flight, of length 1
    float length;               // of the streak behind it, in units
    WeaponType weapon;
    bool isFriend;
    std::shared_ptr<engine::Mesh> glove;  // flies at the head of a boxer's punch; none: the weapon has a barrel
  };
  void follow(const Moment& moment);
  void smoke();
  void showGlove(engine::Sight& sight, const Tracer& tracer) const;
  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<GameResourceManager> m_Resources;
  std::vector<Tracer> m_Tracers;
  std::shared_ptr<engine::Material> m_GloveMaterial;
  engine::Ref<engine::Particles> m_Smoke;  // behind rockets
  float m_Puffs = 0;                       // puffs of smoke that each rocket must still leave
};

}  // namespace QV::Game
