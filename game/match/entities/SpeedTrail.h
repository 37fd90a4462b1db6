#pragma once
// Whoever is faster than others leaves his trail.

#include "game/match/hub/Moment.h"
#include "game/match/view/PooledParticle.h"

namespace QV::Game {

class GamePool;
class GameResourceManager;

class SpeedTrail {
 public:
  // Hurried and on his way, thrown by a pad, or falling. What his own ability does to him is for the caller to say.
  static bool isFast(const Moment& moment, EntityRef entity, bool isHurried = false);
  void show(bool isOn, engine::Object& hero, const RuntimePlayer* player, GamePool& pool,
            const GameResourceManager& resources);
  void end();

 private:
  engine::Ref<PooledParticle> m_Particles;
};

}  // namespace QV::Game
