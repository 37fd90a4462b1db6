/*
 * Multiplies a factor for wounds by one for the team, or for the ability when there is no valid
 * owner.
 */
#include "simulation/rules/Reloading.h"

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimePlayer.h"

Fixed GetReloadingMult(const Frame& f, const RuntimePlayer* player, const LiveData& live) {
  Fixed factor = 1;
  if (live.hp < live.maxHP)
    if (BoosterValues berserker = assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::BerserkerReloading, player)) {
      // Only whole steps count. With 35 of 100 health missing, a step of 10 and 5 percent a step,
      // the factor is 1 - 3 * 5 / 100 = 0.85. A step of zero gives no bonus instead of a division
      // by zero.
      int missing = (live.maxHP - live.hp) * 100 / live.maxHP, step = berserker[0].floor();
      factor -= (step ? missing / step : 0) * berserker[1] / 100;
    }
  if (live.myOwner.valid()) {
    const TeamBoosts* boosts = f.GetTeamBoosts(live.myOwner);
    return boosts ? factor * boosts->reloadBoost : factor;
  }
  return player && player->playerAbility == PlayerAbility::Spiderlings ? factor * player->passiveAbilityBoost : factor;
}
