#include "simulation/combat/Idle.h"

#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"

// The last frame in which the hero took part in the fight: he walked on or shot. Shots out of a bush don't count.
static int32_t lastDeed(const Frame& f, const PlayerCharacter& hero, const AimHelper& aim, bool isHidden) {
  constexpr int WITHOUT_A_HIT = 20;  // seconds since he spawned or last hit somebody; what he does later doesn't count
  // Where players respawn, any step or shot counts, even in one place: whoever guards a place isn't idle.
  if (f.Config().AllowRespawn()) return std::max(aim.lastMoveFrame, aim.lastShootFrame);
  const int32_t deed = isHidden ? aim.stayFrame : std::max(aim.stayFrame, aim.lastShootFrame);
  return std::min(deed, std::max(hero.spawnFrame, aim.lastHitFrame) + WITHOUT_A_HIT * f.updateRate());
}

bool isIdle(const Frame& f, EntityRef character) {
  // Seconds without a deed until a player is idle: in the open, and hidden in a bush.
  constexpr int PATIENCE = 8, IN_A_BUSH = 10;
  const GameType type = f.Config().gameType;
  if (type == GameType::Tutorial || type == GameType::Tutorial2) return false;
  const auto* hero = f.get<PlayerCharacter>(character);
  const auto* aim = f.get<AimHelper>(character);
  if (!hero || !aim || hero->mount || hero->spawnFrame > f.Number) return false;
  const bool isHidden = has(aim->denyAim, DenyAimIndicators::Hidden);
  const int since = f.Number - std::max(hero->spawnFrame, lastDeed(f, *hero, *aim, isHidden));
  return since >= (isHidden ? IN_A_BUSH : PATIENCE) * f.updateRate();
}
