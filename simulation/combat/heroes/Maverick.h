#pragma once
// Maverick sets up a station that all enemies around must shoot at.

#include "simulation/combat/HeroConfig.h"

class MaverickConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::TauntStation;

  Fixed tauntActiveRadius;
  uint16_t tauntBaseHp = 0;
  std::vector<Fixed> electroSprintDurationByPerkLevel;  // seconds
  std::vector<Fixed> ricochetReflectDamageByPerkLevel;  // percent
  std::vector<Fixed> boomTauntRangeByPerkLevel;
};
