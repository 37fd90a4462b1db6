#pragma once
// BigBob throws two rings of grenades that explode on whatever they touch.

#include "simulation/combat/GrenadeCreator.h"
#include "simulation/combat/HeroConfig.h"

class BigBobConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::Grenades;

  int32_t grenadeCount = 0;
  uint16_t grenadeDamage = 0;
  Fixed explosionRadius;
};
