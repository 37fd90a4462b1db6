#pragma once
// Smoke leaves clouds of poison behind. His own make him faster.

#include "simulation/combat/HeroConfig.h"

class SmokeConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::PoisonCloud;

  Fixed cloudRadius;
  Fixed cloudSingleDuration;             // seconds
  uint16_t baseDamage = 0;               // ten times what it deals
  Fixed explosionPart;                   // of the radius of a gadget that leaves poison
  std::vector<Fixed> disorientDuration;  // perk DisorientingGas: seconds, by its level
};
