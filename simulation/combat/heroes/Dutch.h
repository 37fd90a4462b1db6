#pragma once
// Dutch takes out his minigun.

#include "simulation/combat/HeroConfig.h"

class DutchConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Minigun;

  std::vector<uint8_t> damageBoostLimit;  // perk DamageBoost: percent of health that the target must have, by its level
  std::vector<Fixed> prolongedDurationLimit;  // perk HitIncreasDuration: seconds, by its level
  Fixed slowDownDuration;                     // perk SlowingMinigun: seconds
  bool allowAutoaim = false;
};
