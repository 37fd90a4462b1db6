/*
 * Starts the clone ability and lets perks replace its numbers: how many clones there are, their
 * health and how long they last. The work of making clones lies in AbilityController, which is
 * handed this config along with the hero. Two gadget perks work apart from the ability.
 */
#pragma once
// Lily splits into clones and appears in the place of one of them.

#include "simulation/combat/AbilityController.h"

ENUM(LilyPerks, uint8_t, MoreClones, ShootingClones, VampireClones, DurableClones, ProlongedClones, GadgetFaster,
     BetterGadgets)

class LilyConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Clones;

  uint16_t cloneHp = 0;
  int32_t clonesCount = 0;
  FIELDS(cloneHp, clonesCount)

  int GetClonesCount(const HeroPerks& perks) const {
    return GetValueOrDefault(perks, LilyPerks::MoreClones, clonesCount);
  }
  uint16_t GetClonesHP(const HeroPerks& perks) const {
    return GetValueOrDefault(perks, LilyPerks::DurableClones, cloneHp);
  }
  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    return GetValueOrDefault(perks, LilyPerks::ProlongedClones, abilityDuration);
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    // The base call must come first, because the clones are given the remaining duration that the
    // manager holds at this moment. The result is kept in the manager's counter.
    hero.manager.playerAbilityCustomCounter =
        AbilityController::DoCloneAbility(f, hero, hero.manager.playerAbilityRemainingDuration, *this);
    hero.PlaySound(f, CommonSounds::SpawnClones);
    return {};
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override {
    // Being weak isn't enough: without a living enemy near, the bot saves the clones.
    return bot.strength() < bot.carefulBelow() && bot.isAliveNear;
  }

  Fixed gadgetTakeSpeed(const HeroPerks& perks) const override { return GetPerkBoost(perks, LilyPerks::GadgetFaster); }
  int8_t onGadgetTaken(Frame&, const Hero& hero, int8_t quality) const override {
    return mayImprove(hero, quality, GetPerkBoost(hero.perks(), LilyPerks::BetterGadgets));
  }
};
