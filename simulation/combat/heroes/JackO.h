#pragma once
// JackO jumps away and leaves a present behind. Wounds make him faster.

#include "simulation/combat/HeroConfig.h"

class JackOConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::Jump;

  Fixed explodeTime;  // seconds
  Fixed explosionRadius;
  uint16_t damage = 0;
  uint8_t injuredLimit = 0;            // percent of his health below which he is faster
  std::vector<Fixed> burningDuration;  // perk BurningDamage: seconds, by its level
  Fixed burneExplosionRadiusFract;     // perk BurningDamage: part of the radius
  Fixed speedUpDuration;               // perk SpeedByExplosion: seconds
  std::vector<uint16_t> trapDamage;    // perk ExplosionSpawn, by its level

  uint16_t GetGrenadeDamage(const Hero& hero) const {
    return hero.BoostDamage(GetValueOrDefault(hero.perks(), JackOPerks::DamageIncrease, damage));
  }
};
