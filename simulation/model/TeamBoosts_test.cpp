/*
 * Feeds heroes of one kind to a fresh TeamBoosts, one after the other, and compares a single field
 * with the best passive, for times as well as bonuses.
 */
#include "simulation/model/TeamBoosts.h"

#include <doctest/doctest.h>

#include "simulation/model/RuntimePlayer.h"

TEST_CASE("a team has the best of what its heroes give, and is never worse off for one") {
  struct {
    PlayerAbility hero;
    std::vector<Fixed> passives;
    Fixed TeamBoosts::*boost;
    // The neutral 1 competes too: a lone passive of 1.1 on a cooldown gives min(1, 1.1) = 1.
    Fixed best;
  } cases[] = {{PlayerAbility::Invisible, {0.9_fp, 0.8_fp, 0.85_fp}, &TeamBoosts::dashCooldownBoost, 0.8_fp},
               {PlayerAbility::Invisible, {1.1_fp}, &TeamBoosts::dashCooldownBoost, 1},
               {PlayerAbility::Spiderlings, {0.9_fp, 0.95_fp}, &TeamBoosts::reloadBoost, 0.9_fp},
               {PlayerAbility::Grenades, {1.1_fp, 1.2_fp, 0.9_fp}, &TeamBoosts::explosionBonus, 1.2_fp}};
  for (auto& c : cases) {
    TeamBoosts team;
    for (Fixed passive : c.passives) {
      RuntimePlayer member;
      member.playerAbility = c.hero;
      member.passiveAbilityBoost = passive;
      team.AddForPlayer(member);
    }
    CHECK(team.*c.boost == c.best);
  }
}
