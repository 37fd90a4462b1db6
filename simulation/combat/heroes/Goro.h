#pragma once
// Goro throws axes that circle him on their way out.

#include "simulation/combat/HeroConfig.h"

class GoroConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::RotatingAxe;

  uint16_t axeDamage = 0;
  Fixed axeSize;  // radius
  int32_t axeCount = 0;
  uint8_t axeHits = 0;   // until it is spent
  Fixed axeStartRadius;  // from Goro
  Fixed axeEndRadius;
  Fixed axeRadiusSpeed;                     // units per second
  Fixed axeRotateSpeed;                     // radians per second
  std::vector<Fixed> axeBleedingTime;       // perk DeepWounds: seconds, by its level
  std::vector<uint16_t> axeBleedingDamage;  // perk DeepWounds, by its level
  Fixed overhealRemoveTime;                 // perk OverHeal: seconds from one loss to the next
  Fixed overhealRemoveFract;                // perk OverHeal: part lost each time
  std::vector<uint8_t> woundedArmor;        // perk WoundedArmor: percent, by its level
};
