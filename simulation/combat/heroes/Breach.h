#pragma once
// Breach fires a salvo of rockets at where most enemies stand.

#include "simulation/combat/HeroConfig.h"

class BreachConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::RocketBarrage;

  uint16_t rocketCount = 0;
  uint16_t rocketDamage = 0;
  Fixed explosionRadius;
  Fixed aimRadius;
  Fixed launchDelay;                // seconds from one rocket to the next
  Fixed rocketFlyTime;              // speed at which they rise
  Fixed passiveSpeedTime;           // seconds
  uint16_t passiveSpeedStacks = 0;  // only so many rockets make him faster
  std::vector<uint16_t> scorchedEarthDamageByPerkLevel;
  std::vector<Fixed> scorchedEarthRadiusByPerkLevel;
  std::vector<uint16_t> doubleTapDamageByPerkLevel;
  std::vector<Fixed> kevlarKickstartTimerByPerkLevel;  // seconds
};
