#pragma once
// Akira turns invisible.

#include "simulation/combat/HeroConfig.h"

class AkiraConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Invisible;

  std::vector<uint16_t> cloneHp;  // of the clone that perk Illusion leaves behind, by its level
  Fixed slowDuration;             // perk SlowingEnemies: frames
  Fixed slowRadius;
};
