#pragma once

#include <vector>

#include "lockstep/state/Assets.h"
#include "simulation/model/WeaponComponents.h"

class Frame;

// How weapons grow in a match: how much experience a kill gives, and which upgrades are offered.
class WeaponUpgradeDefinition : public Asset {
 public:
  static constexpr AssetRef ID{104};

  struct UpgradeAndChance {
    WeaponUpgrade upgrade{};
    int8_t value = 0;    // by how many levels the upgrade rises
    int32_t chance = 0;  // weight
    FIELDS(upgrade, value, chance)
  };

  std::vector<uint16_t> xpToLevelUp;  // experience for each level; the list's length is the highest level
  std::vector<UpgradeAndChance> possibless;
  int32_t pointsToPercent = 0;  // the sum of all chances in `possibless`, divided by 100
  uint16_t zombieXp = 0;
  uint16_t npcXp = 0;
  uint16_t playerXp = 0;       // shared by all who hurt him
  uint16_t autopickDelay = 0;  // seconds
  FIELDS(xpToLevelUp, possibless, pointsToPercent, zombieXp, npcXp, playerXp, autopickDelay)

  // Draws two new offers, of different kinds, that the weapon can still take.
  void PickAndFillUpgrades(Frame& f, PlayerRef toPlayer, WeaponLeveling& leveling, const Weapon& weapon,
                           const WeaponAttack& def) const;
};
