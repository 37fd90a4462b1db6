#pragma once
// Ares fights himself into a rage and smashes the ground with his hammer.

#include "simulation/combat/HeroConfig.h"

class AresConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::HammerTime;

  Fixed ragePerHit;  // seconds off his cooldown
  uint16_t damage = 0;
  Fixed areaWidth;                      // half of it
  Fixed areaHeight;                     // half of it
  Fixed rageDecrease;                   // per second without a fight
  Fixed slowDuration;                   // perk SlowingHammer: seconds
  std::vector<uint16_t> burningDamage;  // perk BurningGround, by its level
};
