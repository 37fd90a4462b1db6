/*
 * Decides whether a hero counts as fast, and keeps one looped particle effect on him while the
 * caller asks for it. The held particle is the only state: it is set while the trail runs and
 * empty otherwise.
 */
#include "game/match/entities/SpeedTrail.h"

#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/GameResourceManager.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/StatusComponents.h"

using namespace engine;

namespace QV::Game {

bool SpeedTrail::isFast(const Moment& moment, EntityRef entity, bool isHurried) {
  constexpr float FAST = 18, STANDS = 0.3f;  // units a second
  constexpr float FALLING = 3;               // the speed of a fall counts this many times when it is compared with FAST
  const auto* body = moment.now.get<Body2D>(entity);
  const auto* fall = moment.now.get<FallData>(entity);
  const float along = body ? real(body->velocity.length()) : 0, down = fall ? FALLING * real(fall->fallSpeed) : 0;
  isHurried |= SpeedUp::Count(moment.now, entity) != 0;
  // A hurried hero only has to move. For others run and fall add up: 10 along and a fall of 5 give
  // 100 + 225 = 325, just over 18 * 18 = 324.
  return (isHurried && along > STANDS) || along * along + down * down > FAST * FAST;
}

void SpeedTrail::show(bool isOn, Object& hero, const RuntimePlayer* player, GamePool& pool,
                      const GameResourceManager& resources) {
  // Repeated calls with the same value change nothing. If the pool gave no particle, the next call
  // tries again.
  if (isOn == bool(m_Particles)) return;
  if (!isOn) return end();
  m_Particles = pool.Rent<PooledParticle>(resources.GetTrailName(player));
  if (m_Particles) m_Particles->PlayLooped(hero.position() + Vector3{0, 0.8f, 0}, {}, &hero, false);
}

void SpeedTrail::end() {
  if (m_Particles) m_Particles->StopPlay();
  m_Particles = nullptr;
}

}  // namespace QV::Game
