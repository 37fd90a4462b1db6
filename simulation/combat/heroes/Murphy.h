#pragma once
// Murphy puts up a dome that stops what enemies shoot.

#include "simulation/combat/HeroConfig.h"

class MurphyConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::ShieldSphere;

  std::vector<uint8_t> knockBackChance;  // perk KnockBackBullets: percent, by its level
  std::vector<Fixed> aimedDamageBoost;   // perk AimedDamage: percent for each hit, by its level
  std::vector<uint16_t> aimedDamageMax;  // perk AimedDamage: percent
  std::vector<uint8_t> speedUpPercent;   // perk CollectSpeedUp, by its level
};
