#pragma once
// Jenn lets it rain: a few volleys of many bullets.

#include "simulation/combat/HeroConfig.h"

class JennConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::MakeItRain;

  uint8_t defaultNumOfVolleys = 0;
  uint8_t defaultNumOfBullets = 0;                     // in a volley
  std::vector<Fixed> slowDurationByPerkLevel;          // perk CripplingBullets: seconds
  std::vector<uint8_t> missingHpToSpeedUpByPerkLevel;  // perk AdrenalineRush: percent
};
