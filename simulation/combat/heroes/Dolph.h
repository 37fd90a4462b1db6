/*
 * DoAbility fills in one description of a spiderling and creates the whole ring from it, changing
 * only the rotation between one and the next. Each new entity is then set up to heal the hero by
 * the perk and is tied to him as an item of his ability. The perks for speed, duration and healing
 * also reach the spiderling gadget, through tune. FirstShot stands apart and acts on a reload.
 */
#pragma once
// Dolph releases a ring of spiderlings.

#include "simulation/combat/SpiderlingGameSystem.h"
#include "simulation/combat/Summons.h"
#include "simulation/model/RuntimeConfig.h"

ENUM(DolphPerks, uint8_t, DamageBoost, DurableSpiderlings, FasterSpiders, MoreSpiders, HealingSpiders, SpidersLonger,
     FirstShot)

class DolphConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Spiderlings;

  int32_t spiderlingCount = 0;
  Fixed spiderlingSpeed;
  uint16_t spiderlingDamage = 0;
  std::vector<uint8_t> bonusSpiders;  // perk MoreSpiders: how many, by its level
  FIELDS(spiderlingCount, spiderlingSpeed, spiderlingDamage, bonusSpiders)

  uint16_t GetSpiderlingDamage(const HeroPerks& perks) const {
    return GetValueOrDefault(perks, DolphPerks::DamageBoost, spiderlingDamage);
  }
  uint16_t GetSpiderlingHp(const HeroPerks& perks, const RuntimeConfig& config) const {
    return GetValueOrDefault(perks, DolphPerks::DurableSpiderlings, config.spiderlingMaxHp);
  }
  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    // The perk adds seconds here: 8 from the config and 2 from the perk make 10.
    return abilityDuration + GetPerkBoost(perks, DolphPerks::SpidersLonger);
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    const HeroPerks& perks = hero.perks();
    // Drawn once and kept, because the angle between spiderlings and the counter at the end must
    // use the same number.
    int count = spiderlingCount + BonusSpiders(hero);
    // The speed perk is a percentage on top: a speed of 5 with a boost of 20 gives 5 * 120 / 100 =
    // 6. The frame of death is asked for after the base class has started the ability.
    NewSpiderling spiderling{.rotation = hero.transform.Rotation,
                             .dieFrame = Summons::endOfAbility(f, hero),
                             .damage = hero.boostDamage(GetSpiderlingDamage(perks)),
                             .hp = hero.boostHp(GetSpiderlingHp(perks, f.Config())),
                             .speed = spiderlingSpeed * (100 + GetPerkBoost(perks, DolphPerks::FasterSpiders)) / 100};
    // The first one runs where Dolph faces, and 8 of them are 45 degrees apart. The division is in
    // the loop's step, so it isn't reached when count is 0.
    for (int i = 0; i < count; i++, spiderling.rotation += fixed::TWO_PI / count) {
      EntityRef entity = SpiderlingGameSystem::CreateSpiderling(f, hero, spiderling);
      Summons::healFromDamage(f, hero, entity, GetPerkBoost(perks, DolphPerks::HealingSpiders).floor(),
                              HealType::PerkHealingSpiderlings);
      f.add<PlayerAbilityItem>(entity, {hero.character});
    }
    // Holds how many were released, bonus included.
    hero.manager.playerAbilityCustomCounter = count;
    return {};
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isTargetableNear; }

  GadgetTuning tune(GadgetType type, const HeroPerks& perks) const override {
    if (type != GadgetType::Spiderling) return {};
    // Speed is passed as a whole percentage, so 100 means unchanged, while the other two are plain
    // amounts.
    return {.speedPercent = 100 + GetPerkBoost(perks, DolphPerks::FasterSpiders),
            .longer = GetPerkBoost(perks, DolphPerks::SpidersLonger),
            .healPercent = GetPerkBoost(perks, DolphPerks::HealingSpiders).floor()};
  }
  void onReloaded(Frame& f, EntityRef character, const HeroPerks& perks) const override {
    // The boost is good for a single shot.
    if (Fixed boost = GetPerkBoost(perks, DolphPerks::FirstShot); boost > 0)
      f.add<ShotBoostDamage>(character, {.percent = uint8_t(boost.floor()), .remainingCount = 1});
  }

 private:
  int BonusSpiders(const Hero& hero) const {
    int level = hero.perks().HavePerk(DolphPerks::MoreSpiders);
    // Without the perk the check stops before the roll, so no random number is used up. A boost of
    // 25 wins on a roll of 24 but not on 25.
    bool lucky = level > 0 && hero.rng.nextInt(0, 100) < GetPerkBoostForLevel(DolphPerks::MoreSpiders, level);
    return lucky ? forLevel(bonusSpiders, level) : 0;
  }
};
