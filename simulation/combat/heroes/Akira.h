#pragma once
// Akira turns invisible. Whoever looks for him may find an illusion, and then he strikes first.

#include "simulation/combat/AbilityController.h"

class AkiraConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Invisible;

  std::vector<uint16_t> cloneHp;  // of the clone that perk Illusion leaves behind, by its level
  Fixed slowDuration;             // perk SlowingEnemies: frames
  Fixed slowRadius;
  FIELDS(cloneHp, slowDuration, slowRadius)

  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    return GetValueOrDefault(perks, AkiraPerks::IncreaseDuration, abilityDuration);
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    StartStateSwitchAbility(f, hero, DenyAimIndicators::Invisible);
    const HeroPerks& perks = hero.perks();
    if (int level = perks.HavePerk(AkiraPerks::Illusion))
      AbilityController::LeaveClone(f, hero, hero.BoostHp(forLevel(cloneHp, level)),
                                    GetPerkBoostForLevel(AkiraPerks::Illusion, level), false);
    if (Fixed passes = GetPerkBoost(perks, AkiraPerks::InvisibleResistence); passes > 0)
      f.add<DamageReduction>(hero.character, {.percent = uint8_t(passes.floor()),
                                              .type = SourceTypeFlag::playerAbility | SourceTypeFlag::gadget});
    if (Fixed percent = GetPerkBoost(perks, AkiraPerks::BoostedShot); percent > 0)
      f.add<ShotBoostDamage>(hero.character, {.percent = uint8_t(percent.floor()), .remainingCount = 1});
    return {};
  }

  void StopAbility(Frame& f, Hero& hero) const override {
    StopStateSwitchAbility(f, hero, DenyAimIndicators::Invisible);
    f.remove<DamageReduction>(hero.character);
    f.remove<ShotBoostDamage>(hero.character);
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override {
    return bot.strength() < bot.carefulBelow() && bot.isReallyNear;
  }
};
