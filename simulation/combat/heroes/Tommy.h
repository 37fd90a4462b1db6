#pragma once
// Tommy builds a turret that shoots rockets.

#include "simulation/combat/HeroConfig.h"

class TommyConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::RocketTurret;

  uint16_t turretHp = 0;
  uint16_t turretDamage = 0;
  Fixed turretRange;
  Fixed timeToShoot;    // seconds between rockets
  Fixed minBlingAngle;  // perk MultiRocketTurret: radians between side rockets
  Fixed maxBlindAngle;
  std::vector<uint8_t> blindRadiusFract;  // their explosions in percent, by its level
  std::vector<uint16_t> blidnDamage;      // by its level
  Fixed setToFirePart;                    // perk BurningRocketTurret: part of the radius
  std::vector<uint16_t> burnDamage;       // by its level
};
