/*
 * Lets gadgets slow their victims and steers bots away from hostile gadgets or towards friendly
 * stations.
 */
#include "simulation/combat/gadgets/GadgetHelpers.h"

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BotDifficulties.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"

// The booster's first value is the percentage, its second the seconds, stored as frames.
void GadgetHelpers::slowWhoIsHurt(Frame& f, const Hero& hero, EntityRef gadget) {
  if (BoosterValues slow = assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::GadgetSlowEnemy, hero.player))
    f.add<SlowDownEffect>(gadget, {.percent = uint8_t(slow[0].floor()), .duration = f.frames(slow[1])});
}

bool GadgetHelpers::isScared(Frame& f, EntityRef gadget, PlayerBot& bot, const LiveData& botLive) {
  const Transform2D* transform = f.get<Transform2D>(gadget);
  const Grenade* grenade = f.get<Grenade>(gadget);
  const LiveData* live = f.get<LiveData>(gadget);
  // The owner comes from Grenade or else from LiveData; with neither, nobody can tell whose gadget
  // it is.
  if (!transform || (!grenade && !live)) return false;
  const BotDifficultyDefinition& level = assetOf<BotDifficulties>(f)[bot.difficulty];
  if (!CompareHelpers::CanAimTarget(f, botLive.myOwner, grenade ? grenade->myOwner : live->myOwner)) return false;
  // Kevlar counts as health here: at a limit of 0.5 and 100 maxHP, 30 health and 25 kevlar still
  // make a bot brave.
  if (botLive.hp + botLive.kevlar > level.SelfAwarenessGadgetHpLimit * botLive.maxHP) return false;
  bot.noticeDanger(f, level, botLive, transform->Position, true, grenade != nullptr);
  return true;
}

void GadgetHelpers::beDrawnTo(Frame& f, EntityRef station, EntityTypes type, PlayerBot& bot, const LiveData& botLive) {
  const LiveData* live = f.get<LiveData>(station);
  if (bot.interestEntity.type != EntityTypes::None || !live ||
      CompareHelpers::CanAimTarget(f, botLive.myOwner, live->myOwner))
    return;
  // Doubling avoids the rounding of maxHP / 2: 50 of 101 counts as less than half.
  if (2 * botLive.hp < botLive.maxHP) bot.interestEntity = {type, station};
}
