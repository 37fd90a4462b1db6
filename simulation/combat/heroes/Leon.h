#pragma once
// Leon fights himself into a rage, then charges and kicks whoever stands in his way.

#include "simulation/combat/HeroConfig.h"

class LeonConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Charge;

  Fixed ragePerHit;                                          // seconds off his cooldown
  Fixed rageDecreaseSpeed;                                   // per second without a fight
  Fixed maxSpeed;                                            // factor
  Fixed accleration;                                         // factor per second
  uint16_t hitDamage = 0;                                    // at full speed
  Fixed minHitDamageFrac;                                    // part of it at the start
  std::vector<uint8_t> adrenalineRushEfficiencyByPerkLevel;  // percent
  std::vector<Fixed> blitzFormationMetersByPerkLevel;
  std::vector<uint8_t> blitzFormationMaxBonusMovementSpeedByPerkLevel;  // percent
  std::vector<uint16_t> selfDefenceRageByPerkLevel;                     // seconds

  // Being hurt may feed his rage.
  void SelfDefencePerk(Frame& f, EntityRef leon, const RuntimePlayer& player, PlayerAbilityManager& manager) const {
    auto* random = f.get<RandomGenerator>(leon);
    if (!random || random->RNG.next(0, 101) >= GetPerkBoost(player.perks, LeonPerks::SelfDefence).floor()) return;
    int rage = forLevel(selfDefenceRageByPerkLevel, player.perks.HavePerk(LeonPerks::SelfDefence));
    manager.playerAbilityTimer = fixed::max(0, manager.playerAbilityTimer - rage);
  }
};
