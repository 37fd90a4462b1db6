#pragma once
// A field around Apex heals friends or burns enemies. He switches between the two.

#include "simulation/combat/HeroConfig.h"

class ApexConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::BioticField;

  uint16_t fieldHeal = 0;    // per second
  uint16_t fieldDamage = 0;  // per second
  Fixed fieldRadius;
  Fixed fieldSwitchCooldown;  // seconds
  Fixed maxFieldChargeTime;   // perk FieldChargeHeal: seconds in one mode for the full burst
  Fixed passiveChargeTime;    // seconds in one mode that make the field a step stronger
  Fixed passiveMaxTime;
  std::vector<uint16_t> fieldChargeDamage;  // perk FieldChargeHeal, by its level
};
