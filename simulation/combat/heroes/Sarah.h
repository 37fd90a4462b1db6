#pragma once
// Sarah sends out a drone that shoots.

#include "simulation/combat/HeroConfig.h"

class SarahConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Drone;

  uint16_t droneHP = 0;
  Fixed droneSpeed;
  uint16_t droneDamage = 0;
  Fixed droneTimeToShoot;  // seconds between shots
  Fixed droneRange;
  Fixed effectArea;  // radius in which the drone helps friends
};
