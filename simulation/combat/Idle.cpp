#include "simulation/combat/Idle.h"

#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"

static int idleSeconds(const Frame& f, EntityRef character) {
  const GameType type = f.Config().gameType;
  if (type == GameType::Tutorial || type == GameType::Tutorial2) return 0;
  const auto* hero = f.get<PlayerCharacter>(character);
  const auto* aim = f.get<AimHelper>(character);
  if (!hero || !aim || hero->mount || hero->spawnFrame > f.Number) return 0;
  return (f.Number - std::max({hero->spawnFrame, aim->lastMoveFrame, aim->lastShootFrame})) / f.updateRate();
}

bool isIdle(const Frame& f, EntityRef character) { return idleSeconds(f, character) >= 8; }
bool isIdleForLong(const Frame& f, EntityRef character) { return idleSeconds(f, character) >= 25; }
