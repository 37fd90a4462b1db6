/*
 * Lets a bot react to danger by remembering where it is and setting the time for which the bot
 * runs away.
 */
#include "simulation/model/AiComponents.h"

#include "simulation/model/BotDifficulties.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"

void PlayerBot::noticeDanger(Frame& f, const BotDifficultyDefinition& level, const LiveData& live, Vec2 danger,
                             bool isScared, bool ignoreHp) {
  if (runAwayTimer > 0.1_fp) return;
  bool isStrong = Fixed(live.hp + live.kevlar) >= level.SelfAwarenessHpLimit * live.maxHP;
  if (isStrong && !isScared && !ignoreHp) return;
  auto* random = f.get<RandomGenerator>(f.Global().playerHolders[holder].character);
  dangerEntityPosition = danger;
  // nextFixed adds between 1 and 1.5 to the 1, so the bot runs for 2 to 2.5 seconds.
  runAwayTimer = 1 + (random ? random->RNG : f.RNG()).nextFixed(1, 1.5_fp);
}
