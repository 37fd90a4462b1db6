#pragma once
// Whoever is faster than others leaves his trail.

#include "game/match/hub/Moment.h"
#include "game/match/view/PooledParticle.h"

namespace QV::Game {

class GamePool;
class GameResourceManager;

class SpeedTrail {
 public:
  static bool isFast(const Moment& moment, EntityRef entity);  // hurried, thrown by a pad, or falling
  void show(bool isOn, engine::Object& hero, const RuntimePlayer* player, GamePool& pool,
            const GameResourceManager& resources);
  void end();

 private:
  engine::Ref<PooledParticle> m_Particles;
};

}  // namespace QV::Game
