/*
 * Replaces the usual fire with a rain of bullets while the ability runs, and adds passive bonuses
 * to shots and speed. Starting the ability sets the shooter's delay, and from then on isRain tells
 * by the weapon index whether a shot belongs to the rain. Range, pellet count and slowing change
 * for the rain weapon and leave other weapons as they are.
 */
#pragma once
// Jenn lets it rain: a few volleys of many bullets. Her ability's duration counts volleys, not seconds.

#include "simulation/combat/HeroConfig.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/FixedAsset.h"

ENUM(JennPerks, uint8_t, LethalBarrage, FarReach, RapidFire, BulletStorm, CripplingBullets, AdrenalineRush)

class JennConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::MakeItRain;

  uint8_t defaultNumOfVolleys = 0;
  uint8_t defaultNumOfBullets = 0;                     // in a volley
  std::vector<Fixed> slowDurationByPerkLevel;          // perk CripplingBullets: seconds
  std::vector<uint8_t> missingHpToSpeedUpByPerkLevel;  // perk AdrenalineRush: percent of missing health per step
  FIELDS(defaultNumOfVolleys, defaultNumOfBullets, slowDurationByPerkLevel, missingHpToSpeedUpByPerkLevel)

  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    return int(GetValueOrDefault(perks, JennPerks::RapidFire, defaultNumOfVolleys));
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    // The first volley waits for the rain weapon's own delay, not for what was left from the
    // previous weapon. A character without a Shooter still starts the ability.
    if (auto* shooter = f.get<Shooter>(hero.character))
      shooter->ToFire = assetOf<WeaponDefinition>(f).GetAbilityMakeItRainWeapon().toFirstShoot;
    return HeroConfigBase::DoAbility(f, hero);
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isReallyNear; }

  // After a pause, Jenn's next shot or burst has one bullet more.
  void onTrigger(const Frame& f, EntityRef jenn, const RuntimePlayer& player, const WeaponAttack& weapon,
                 Shooter& shooter) const override {
    auto* aimHelper = f.get<AimHelper>(jenn);
    int pause = (player.passiveAbilityBoost * f.updateRate()).round();
    // With a boost of 2 at 60 updates per second the pause is 120 frames. After a shot in frame
    // 100, the extra bullet is there from frame 221 on.
    if (aimHelper && pause + aimHelper->lastShootFrame < f.Number)
      shooter.batchBullets = std::max<uint8_t>(weapon.bulletsInBatch, 1) + 1;
  }

  void tuneRange(const WeaponAttack& weapon, const HeroPerks& perks, Fixed& units, Fixed&) const override {
    // The perk's value replaces the range and isn't added to it.
    if (Fixed far = GetPerkBoost(perks, JennPerks::FarReach); far > 0 && isRain(weapon)) units = far;
  }
  int pellets(const WeaponAttack& weapon, const HeroPerks& perks, int usual) const override {
    return isRain(weapon) ? uint8_t(GetValueOrDefault(perks, JennPerks::BulletStorm, defaultNumOfBullets)) : usual;
  }
  void onShot(const Frame& f, const WeaponAttack& weapon, Shot& shot) const override {
    const HeroPerks& perks = shot.player->perks;
    int level = perks.HavePerk(JennPerks::CripplingBullets);
    // The perk's boost sets how strong the slowing is, while its level picks how long it lasts.
    if (level > 0 && isRain(weapon))
      shot.effects.SlowDown(f, GetPerkBoost(perks, JennPerks::CripplingBullets),
                            forLevel(slowDurationByPerkLevel, level));
  }
  // The more she is hurt, the faster she runs.
  Fixed speedFactor(const Frame&, const Hero& hero, bool) const override {
    int step = forLevel(missingHpToSpeedUpByPerkLevel, hero.perks().HavePerk(JennPerks::AdrenalineRush));
    // The division below needs a step other than 0. Health above the maximum must leave here too,
    // or the missing part would be negative and slow her down.
    if (step == 0 || hero.live.hp >= hero.live.maxHP) return 1;
    // With 70 of 100 health, a step of 10 and a boost of 5, three steps are missing, which gives 1
    // + 3 * 5 / 100 = 1.15.
    return 1 + (100 - hero.live.hp * 100 / hero.live.maxHP) / step *
                   GetPerkBoost(hero.perks(), JennPerks::AdrenalineRush) / 100;
  }
  void onDash(Hero& hero) const override {  // a dash ends the rain of bullets
    // The check keeps a dash from cutting short some other ability that is active.
    if (hero.manager.HaveActive(ABILITY)) hero.manager.playerAbilityRemainingDuration = -1;
  }

 private:
  static bool isRain(const WeaponAttack& weapon) {
    return weapon.weaponIndex == WeaponDefinition::MAKEITRAIN_ABILITY_REPLACE_INDEX;
  }
};
