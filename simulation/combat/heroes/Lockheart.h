#pragma once
// Lockheart runs.

#include "simulation/combat/HeroConfig.h"

class LockheartConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::SpeedUp;

  Fixed speedMult;
  Fixed trackingPathDuration;                 // perk Tracking: seconds
  std::vector<Fixed> prolongedDurationLimit;  // perk KillProlong: seconds, by its level
};
