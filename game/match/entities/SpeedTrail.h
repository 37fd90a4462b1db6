#pragma once
// The trail behind a hero who is faster than usual.

#include "game/match/hub/Moment.h"
#include "game/match/view/PooledParticle.h"

namespace QV::Game {

class GamePool;
class GameResourceManager;

class SpeedTrail {
 public:
  // Whether a hero runs faster than usual, is thrown by a pad, or falls. `isHurried`: his own ability speeds him up.
  static bool isFast(const Moment& moment, EntityRef entity, bool isHurried = false);
  void show(bool isOn, engine::Object& hero, const RuntimePlayer* player, GamePool& pool,
            const GameResourceManager& resources);
  void end();

 private:
  engine::Ref<PooledParticle> m_Particles;
};

}  // namespace QV::Game
