#pragma once
// Goro throws axes that circle him on their way out.

#include "simulation/combat/HeroConfig.h"
#include "simulation/combat/Strike.h"
#include "simulation/model/BulletComponents.h"

ENUM(GoroPerks, uint8_t, SharpedAxes, DeepWounds, GiantAxes, MoreAxes, OverHeal, FasterAutoheal, WoundedArmor)

class GoroConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::RotatingAxe;

  uint16_t axeDamage = 0;
  Fixed axeSize;  // radius
  int32_t axeCount = 0;
  uint8_t axeHits = 0;   // until an axe is spent
  Fixed axeStartRadius;  // distance from Goro at which the axes appear
  Fixed axeEndRadius;
  Fixed axeRadiusSpeed;                     // units per second
  Fixed axeRotateSpeed;                     // radians per second
  std::vector<Fixed> axeBleedingTime;       // perk DeepWounds: seconds, by its level
  std::vector<uint16_t> axeBleedingDamage;  // perk DeepWounds, by its level
  Fixed overhealRemoveTime;                 // perk OverHeal: seconds from one loss of surplus health to the next
  Fixed overhealRemoveFract;                // perk OverHeal: health lost each time, in percent of the full health
  std::vector<uint8_t> woundedArmor;        // perk WoundedArmor: percent taken off damage to him, by its level
  FIELDS(axeDamage, axeSize, axeCount, axeHits, axeStartRadius, axeEndRadius, axeRadiusSpeed, axeRotateSpeed,
         axeBleedingTime, axeBleedingDamage, overhealRemoveTime, overhealRemoveFract, woundedArmor)

  uint16_t GetAxeDamage(const HeroPerks& perks) const {
    return GetValueOrDefault(perks, GoroPerks::SharpedAxes, axeDamage);
  }
  Fixed GetAxeRadius(const HeroPerks& perks) const { return GetValueOrDefault(perks, GoroPerks::GiantAxes, axeSize); }
  int GetAxeCount(const HeroPerks& perks) const { return GetValueOrDefault(perks, GoroPerks::MoreAxes, axeCount); }
  // The ability lasts until the axes have reached axeEndRadius.
  Fixed GetAbilityDuration(const HeroPerks&) const override { return (axeEndRadius - axeStartRadius) / axeRadiusSpeed; }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    const HeroPerks& perks = hero.perks();
    int count = GetAxeCount(perks), bleeding = perks.HavePerk(GoroPerks::DeepWounds);
    RotatingAxe axe{.bleedingLevel = uint8_t(bleeding),
                    .hits = axeHits,
                    .bleedingDamage = hero.boostDamage(forLevel(axeBleedingDamage, bleeding)),
                    .damage = hero.boostDamage(GetAxeDamage(perks)),
                    .owner = hero.owner,
                    .character = hero.character,
                    .axeRadius = GetAxeRadius(perks),
                    .radius = axeStartRadius};
    for (int i = 0; i < count; i++) CreateAxe(f, hero, axe, fixed::TWO_PI / count * i);
    return {};
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isReallyNear; }

  void onSpawn(Frame& f, EntityRef character, const RuntimePlayer& player, int maxHp, int) const override {
    int percent = GetPerkBoost(player.perks, GoroPerks::OverHeal).floor();
    if (percent == 0) return;
    f.add<OverHeal>(character, {.percent = uint8_t(percent),
                                .removeLive = uint8_t((overhealRemoveFract * maxHp / 100).floor()),
                                .resetFramesToCheck = uint8_t(f.frames(overhealRemoveTime))});
  }
  Fixed restPercent(const Frame&, EntityRef, const HeroPerks& perks) const override {
    return GetPerkBoost(perks, GoroPerks::FasterAutoheal);
  }

  void onHurt(Strike& s) const override {
    int level = s.victim->perks.HavePerk(GoroPerks::WoundedArmor);
    if (s.live.hp * Fixed(100) <= s.live.maxHP * GetPerkBoostForLevel(GoroPerks::WoundedArmor, level))
      s.takePercent(Fixed(forLevel(woundedArmor, level)));
  }

 private:
  static void CreateAxe(Frame& f, const Hero& hero, const RotatingAxe& axe, Fixed addRotation) {
    EntityRef entity = f.create();
    f.add<PooledAsset>(entity, {PooledItem::RotatingAxe});
    f.add<Transform2D>(entity, {hero.transform.Position, hero.transform.Rotation + addRotation});
    f.add<TransformVertical>(entity, {hero.vertical.Middle(), 0.1_fp});
    f.add<RotatingAxe>(entity, axe);
  }
};
