#pragma once
// Zoe steers a drone into her enemies, and stands where it blew up.

#include "simulation/combat/HeroConfig.h"

class ZoeConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::WraithDrone;

  Fixed explosionRadius;  // also the range of its rockets
  uint16_t explosionDamage = 0;
  uint16_t droneHealth = 0;
  uint8_t droneSpeed = 0;        // units per second
  Fixed explosionTimer;          // seconds
  Fixed rocketBarrageShootTime;  // perk MicroBarrage: seconds between rockets
  std::vector<uint8_t> microBarrageRocketCountByPerkLevel;
  std::vector<uint16_t> spectralBarrierDurationByPerkLevel;  // seconds

  void OnDroneExploded(Frame&, const Hero&, const Transform2D&, const TransformVertical&) const {}
};
