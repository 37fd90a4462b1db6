/*
 * Turns the passive ability of each living hero into a bonus for the whole team. Each ability
 * feeds one field, and the best value wins instead of adding up: the highest for bonuses, the
 * lowest for times.
 */
#include "simulation/model/TeamBoosts.h"

#include "simulation/model/Frame.h"
#include "simulation/model/RuntimePlayer.h"

void TeamBoosts::AddForPlayer(const RuntimePlayer& data) {
  Fixed passive = data.passiveAbilityBoost;
  auto raise = [passive](Fixed& boost) { boost = fixed::max(boost, passive); };
  auto shorten = [passive](Fixed& time) { time = fixed::min(time, passive); };
  switch (data.playerAbility) {
    case PlayerAbility::Grenades: return raise(explosionBonus);
    case PlayerAbility::Clones: return raise(scrappingTimeBonus);
    case PlayerAbility::RotatingAxe: return raise(healingBoost);
    case PlayerAbility::RocketTurret: return raise(mechanicalBonus);
    case PlayerAbility::Minigun: return raise(kevlarBoost);
    case PlayerAbility::TauntStation: return raise(poleItemsBoost);
    case PlayerAbility::Wunderwaffe: return raise(electricTrapDamageBoost);
    case PlayerAbility::Invisible: return shorten(dashCooldownBoost);
    case PlayerAbility::Spiderlings: return shorten(reloadBoost);
    case PlayerAbility::WraithDrone:
      // The field holds whole numbers: 2.7 is stored as 2, and a later 2.5 passes the test but
      // leaves it at 2.
      if (passive > craftingScrapsBoost) craftingScrapsBoost = passive.floor();
      return;
    default: return;
  }
}

void TeamBoosts::Refill(Frame& f, uint8_t team) {
  // AddForPlayer only ever improves a value, so without this the boosts of dead members would
  // stay.
  Reset();
  for (const PlayerHolder& holder : f.players())
    if (holder.team == team && holder.state == PlayerState::Live)
      if (const RuntimePlayer* data = f.GetPlayerOrBotData(holder)) AddForPlayer(*data);
}
