#pragma once
// Fitz turns into a bush that nobody aims at. His gadgets make him shoot harder for a moment.

#include "simulation/combat/HeroConfig.h"

class FitzConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::SelfTransform;

  uint8_t passiveDamagePercent = 0;
  Fixed activeAbilitySpeedMult;
  Fixed endExplosionRadius;             // perk UnmaskExplosion
  Fixed burningRadiusFract;             // perk BurningGrenades: part of the grenade's radius
  std::vector<uint16_t> burningDamage;  // perk BurningGrenades, by its level
};
