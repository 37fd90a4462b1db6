#include "simulation/combat/WeaponUpgradeDefinition.h"

#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/Frame.h"
#include "simulation/model/RuntimePlayer.h"

namespace {
struct Candidate {
  uint8_t option;  // place in `possibless`, from 1
  WeaponUpgrade upgrade;
  int weight;
};

// Draws a candidate at random, by weight, and removes it; the last candidate moves to its place.
Candidate draw(RandomSession& rng, std::vector<Candidate>& candidates, int total) {
  int drawn = rng.nextInt(0, total);
  size_t at = 0;
  while (at + 1 < candidates.size() && drawn >= candidates[at].weight) drawn -= candidates[at++].weight;
  Candidate taken = candidates[at];
  candidates[at] = candidates.back();
  candidates.pop_back();
  return taken;
}
}  // namespace

void WeaponUpgradeDefinition::PickAndFillUpgrades(Frame& f, PlayerRef toPlayer, WeaponLeveling& leveling,
                                                  const Weapon& weapon, const WeaponAttack& def) const {
  // What the player has unlocked on his hero's path (weapon2Upgrade) makes it more likely that an offer raises an
  // upgrade by two or more levels at once.
  const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(toPlayer);
  int shift = (player ? player->weapon2Upgrade() : 0) * pointsToPercent / 3;

  std::vector<Candidate> candidates;
  int total = 0;
  for (size_t i = 0; i < possibless.size(); i++) {
    const UpgradeAndChance& offer = possibless[i];
    if (weapon.level(offer.upgrade) + offer.value > def.maxUpgrades[size_t(offer.upgrade)]) continue;
    int weight = offer.upgrade == WeaponUpgrade::Damage ? offer.chance
                 : offer.value >= 2                     ? offer.chance + shift
                                                        : offer.chance - shift;
    candidates.push_back({uint8_t(i + 1), offer.upgrade, std::max(weight, 0)});
    total += candidates.back().weight;
  }

  for (uint8_t& slot : leveling.toPick) {
    slot = 0;
    if (candidates.empty()) continue;
    Candidate offered = draw(f.RNG(), candidates, total);
    slot = offered.option;
    std::erase_if(candidates, [&](const Candidate& other) { return other.upgrade == offered.upgrade; });
    total = 0;
    for (const Candidate& left : candidates) total += left.weight;
  }
  leveling.autoPickTimer = 0;
}
