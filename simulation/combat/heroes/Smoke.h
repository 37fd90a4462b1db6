/*
 * Lays poison along the hero's way and decides what it does to those who stand in it. DoAbility
 * puts a spawner on the character, which drops clouds at a steady pace until StopAbility takes it
 * off again. onArea then handles each contact with an area, and onGadget gives some gadgets the
 * same poison. Ability and gadgets share GetDamage and GetOneCloudDuration, so perks for strength
 * and duration reach both.
 */
#pragma once
// Smoke leaves clouds of poison behind. He runs faster in his own.

#include "simulation/combat/HeroConfig.h"
#include "simulation/model/AreaComponents.h"

ENUM(SmokePerks, uint8_t, ImprovedGas, BiggerGas, LongerGas, DisorientingGas, PoisonousSpiderlings, PoisonousGrenades,
     PoisonousMines)

class SmokeConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::PoisonCloud;

  Fixed cloudRadius;
  Fixed cloudSingleDuration;  // seconds
  uint16_t baseDamage = 0;    // per second
  Fixed explosionPart;        // radius of the poison that a gadget leaves, as part of the radius of its blast
  std::vector<Fixed> disorientDuration;  // perk DisorientingGas: seconds, by its level
  FIELDS(cloudRadius, cloudSingleDuration, baseDamage, explosionPart, disorientDuration)

  uint16_t GetDamage(const Hero& hero) const {
    return hero.boostDamageTick(GetValueOrDefault(hero.perks(), SmokePerks::ImprovedGas, baseDamage));
  }
  Fixed GetOneCloudDuration(const HeroPerks& perks) const {
    return GetValueOrDefault(perks, SmokePerks::LongerGas, cloudSingleDuration);
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    auto& trail =
        f.add<DamagePathSpawner>(hero.character, {.damageOriginCode = sourceCode::of(ABILITY),
                                                  .damageType = DamageType::Poison,
                                                  .damage = GetDamage(hero),
                                                  .pathDuration = f.frames(GetOneCloudDuration(hero.perks()))});
    // The trail runs by time, not by distance, so Smoke leaves clouds even when he stands still.
    // At 30 frames per second there is one every 6 frames, the first in the frame after the cast.
    trail.modeData.time() = {.spawnEvery = f.updateRate() / 5,
                             .spawnFrame = f.Number + 1,
                             .radius = GetValueOrDefault(hero.perks(), SmokePerks::BiggerGas, cloudRadius)};
    hero.PlaySound(f, CommonSounds::PoisonCloudSpawned);
    return {};
  }

  // Ends the laying of clouds; those already on the ground aren't touched here.
  void StopAbility(Frame& f, Hero& hero) const override { f.remove<DamagePathSpawner>(hero.character); }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isAliveNear; }

  // Smoke's clouds confuse enemies and make Smoke himself faster.
  void onArea(Frame& f, const DamageArea& area, EntityRef who, bool isEnemy,
              const RuntimePlayer& smoke) const override {
    // The hook also gets areas of other damage types, and these must neither confuse nor speed up.
    if (area.damageType != DamageType::Poison) return;
    if (int level = smoke.perks.HavePerk(SmokePerks::DisorientingGas); isEnemy && level > 0)
      AimDisrupted::Add(f, who, GetPerkBoostForLevel(SmokePerks::DisorientingGas, level),
                        f.frames(forLevel(disorientDuration, level)), area.owner);
    // From here on only those with the same owner as the area go on, so friends of Smoke gain no
    // speed from his clouds.
    if (f.need<LiveData>(who).myOwner != area.owner) return;
    // A factor of 1.25 gives 125 - 100 = 25 percent.
    int percent = (smoke.passiveAbilityBoost * 100).floor() - 100;  // passiveAbilityBoost is a factor
    // Lasts just 3 frames, so the speed fades soon after he leaves the cloud; while he stays
    // inside, further calls have to renew it.
    SpeedUp::AddSpeedup(f, who, uint8_t(percent), 3, SpeedUpSource::PoisonCloud);
  }

  // Some of his gadgets leave poison.
  void onGadget(Frame& f, const Hero& hero, GadgetType type, EntityRef gadget) const override {
    SmokePerks perk;
    switch (type) {
      case GadgetType::Grenade: perk = SmokePerks::PoisonousGrenades; break;
      case GadgetType::Mine: perk = SmokePerks::PoisonousMines; break;
      case GadgetType::Spiderling: perk = SmokePerks::PoisonousSpiderlings; break;
      // Other gadgets leave before the roll, so perk has a value whenever it is read below.
      default: return;
    }
    // With a perk value of 30, rolls from 0 to 29 leave poison and higher ones don't. Without the
    // perk the value is 0 and no roll gets through, yet the rng still advances.
    if (hero.rng.nextInt(0, 100) >= GetPerkBoost(hero.perks(), perk)) return;
    f.add<ElementExplosion>(gadget, {.damageOriginCode = sourceCode::POISONOUS_GADGET,
                                     .damageType = DamageType::Poison,
                                     .damage = GetDamage(hero),
                                     .duration = GetOneCloudDuration(hero.perks()),
                                     .radisuPart = explosionPart});
  }
};
