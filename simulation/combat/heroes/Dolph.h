#pragma once
// Dolph releases a ring of spiderlings.

#include "simulation/combat/HeroConfig.h"

class DolphConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Spiderlings;

  int32_t spiderlingCount = 0;
  Fixed spiderlingSpeed;
  uint16_t spiderlingDamage = 0;
  std::vector<uint8_t> bonusSpiders;  // perk MoreSpiders: how many, by its level
};
