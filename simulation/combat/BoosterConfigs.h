#pragma once
// The values of the boosters that players bring along. What a value means depends on the rule that reads it.

#include <array>
#include <span>
#include <vector>

#include "lockstep/numbers/Fixed.h"
#include "lockstep/state/Assets.h"
#include "lockstep/state/Record.h"
#include "simulation/enums/HeroTypes.h"

struct LiveData;
struct RuntimePlayer;

// The values of one tier. Missing ones count as 0.
struct BoosterValues {
  std::span<const Fixed> values;

  explicit operator bool() const { return !values.empty(); }
  Fixed operator[](size_t number) const { return number < values.size() ? values[number] : Fixed(); }
};

class BoosterConfigs : public Asset {
 public:
  static constexpr AssetRef ID{100};
  static constexpr int TIERS = 5;
  using Tiers = std::array<std::vector<Fixed>, TIERS>;

  // StartWithWeaponUpgrade has a variant for each WeaponUpgrade; every other booster has a single variant.
  void SetData(BoosterType type, uint8_t variant, Tiers tiers);

  BoosterValues GetForBooster(BoosterType type, uint8_t data, int tier) const;  // tiers count from 1
  BoosterValues GetForBooster(BoosterType type, int tier) const { return GetForBooster(type, 0, tier); }
  BoosterValues GetForPlayer(BoosterType type, const RuntimePlayer* player,
                             uint8_t data = 0) const;  // empty without the booster: each value is then 0
  Fixed GetSingleValureForBooster(BoosterType type, uint8_t data, const RuntimePlayer* player) const {
    return GetForPlayer(type, player, data)[0];
  }
  FIELDS(m_Values)

 private:
  std::vector<std::vector<Tiers>> m_Values;  // by type and variant
};

// Some boosters grow with the health that a character has lost. Returns how many times `percentPerStep` percent of its
// health are missing.
int missingHealthSteps(const LiveData& live, Fixed percentPerStep);
