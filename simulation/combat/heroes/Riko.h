#pragma once
// Riko's gun shoots lightning that jumps from one enemy to the next.

#include "simulation/combat/HeroConfig.h"

ENUM(RikoPerks, uint8_t, PowerSurge, ChainReaction, VoltageDecay, ExtendedCircuit, Electrofreeze, ShockReserves,
     ExtendedTraps)

class RikoConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Wunderwaffe;

  uint16_t numOfBounces = 0;
  uint16_t bounceDamageReduction = 0;  // percent that each jump loses
  uint16_t bounceRange = 0;
  uint16_t chainBulletSpeed = 0;                       // units per second
  std::vector<Fixed> electrofreezeSlowingByPerkLevel;  // percent
  FIELDS(numOfBounces, bounceDamageReduction, bounceRange, chainBulletSpeed, electrofreezeSlowingByPerkLevel)

  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    int seconds = GetPerkBoost(perks, RikoPerks::ExtendedCircuit).floor();
    return seconds > 0 ? seconds : abilityDuration;
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isReallyNear || bot.hasManyEnemies(); }
};
