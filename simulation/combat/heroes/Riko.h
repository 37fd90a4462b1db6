/*
 * Supplies the numbers for a chain of lightning and for what it does to those it strikes. Starting
 * the ability is left to the base class; the hooks here read perks and tuning values and keep no
 * state between calls. They don't test whether the ability is running, so that is up to their
 * callers.
 */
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
    // Only whole seconds count: a perk value of 8.9 gives 8, and one below 1 falls back to
    // abilityDuration.
    int seconds = GetPerkBoost(perks, RikoPerks::ExtendedCircuit).floor();
    return seconds > 0 ? seconds : abilityDuration;
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isReallyNear || bot.hasManyEnemies(); }

  Lightning lightningOf(const HeroPerks& perks) const override {
    const int loss = GetValueOrDefault(perks, RikoPerks::VoltageDecay, bounceDamageReduction);
    return {.jumps = GetValueOrDefault(perks, RikoPerks::ChainReaction, numOfBounces),
            .keepPercent = std::max(100 - loss, 0),
            .range = bounceRange,
            .speed = chainBulletSpeed};
  }

  void onLightning(Frame& f, const Bullet& bullet, EntityRef struck, const HeroPerks& perks) const override {
    const Fixed seconds = GetPerkBoost(perks, RikoPerks::Electrofreeze);
    if (seconds <= 0) return;
    // The perk's own value is the duration, while the strength comes from a separate table by
    // level. It is looked up after the check above, so strikes without the perk end early.
    const Fixed percent = forLevel(electrofreezeSlowingByPerkLevel, perks.HavePerk(RikoPerks::Electrofreeze));
    // Seconds become frames by rounding: 1.5 seconds at 30 frames per second are 45.
    SlowDown::AddSlowDown(f, struck, uint8_t(percent.floor()), (seconds * f.updateRate()).round(), bullet.source);
  }

  GadgetTuning tune(GadgetType type, const HeroPerks& perks) const override {
    if (type != GadgetType::ElectricTrap) return {};
    // Without ShockReserves the trap keeps the default number of hits, taken from a fresh
    // GadgetTuning so that it is written in one place. The other perk is floored and held between
    // 0 and 3: 2.7 gives 2, and 5 gives 3.
    return {.hits = GetValueOrDefault(perks, RikoPerks::ShockReserves, GadgetTuning().hits),
            .more = std::clamp(GetPerkBoost(perks, RikoPerks::ExtendedTraps).floor(), 0, 3)};
  }
};
