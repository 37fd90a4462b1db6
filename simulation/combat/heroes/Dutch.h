#pragma once
// Dutch takes out his minigun. It needs a moment to spin up, and then fires without a pause until the ability ends.

#include "simulation/combat/HeroConfig.h"
#include "simulation/combat/Strike.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/PlayZone.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/FixedAsset.h"

ENUM(DutchPerks, uint8_t, MinigunDamage, DamageBoost, FastMinigun, HitIncreasDuration, ImprovedMinigun, SlowingMinigun,
     Healing, KevlarArmor)

class DutchConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Minigun;

  // Perk DamageBoost works on targets that have at least this percentage of their health, by the perk's level.
  std::vector<uint8_t> damageBoostLimit;
  std::vector<Fixed> prolongedDurationLimit;  // perk HitIncreasDuration: longest duration in seconds, by its level
  Fixed slowDownDuration;                     // perk SlowingMinigun: seconds
  bool allowAutoaim = false;
  FIELDS(damageBoostLimit, prolongedDurationLimit, slowDownDuration, allowAutoaim)

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    hero.manager.playerAbilityCustomCounter = assetOf<WeaponDefinition>(f).GetAbilityMinigunWeapon().toFirstShoot;
    return {EntityTypes::PlayerCharacter, fighterInSight(f, hero.character)};
  }

  // Back to his own gun, with the trigger released.
  void StopAbility(Frame& f, Hero& hero) const override {
    auto* shooter = f.get<Shooter>(hero.character);
    auto* weapon = f.get<Weapon>(hero.character);
    if (shooter && weapon) shooter->Reset(assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon->weaponIndex), false);
  }

  // Dutch is slow and can't dash while the minigun fires. So a bot uses the minigun only if the bot is strong enough,
  // and at least 5 units inside the safe zone, which shrinks.
  bool BotCanAbility(Frame& f, const BotView& bot) const override {
    constexpr Fixed THIRD = Fixed::ratio(1, 3);
    auto* place = f.get<Transform2D>(bot.character);
    return place && fighterInSight(f, bot.character) && bot.live.hp > 0 &&
           bot.strength() > bot.carefulBelow() * THIRD && PlayZone(f).IsInMapCircle(place->Position, 5);
  }

  void onHurt(Strike& s) const override {
    if (s.live.kevlar > 0) s.takePercent(GetPerkBoost(s.victim->perks, DutchPerks::KevlarArmor));
  }

  Fixed abilitySpeedFactor(const Hero& hero) const override {
    const Fixed factor = GetPerkBoost(hero.perks(), DutchPerks::FastMinigun);
    return factor > 0 ? factor : Fixed(1);
  }
  bool aimsAbility() const override { return allowAutoaim; }

  // Only perk ImprovedMinigun makes the minigun reach farther; gear doesn't.
  void tuneRange(const WeaponAttack& weapon, const HeroPerks& perks, Fixed&, Fixed& factor) const override {
    if (weapon.weaponIndex != WeaponDefinition::MINIGUN_ABILITY_REPLACE_INDEX) return;
    const Fixed improved = GetPerkBoost(perks, DutchPerks::ImprovedMinigun);
    factor = improved > 0 ? improved : Fixed(1);
  }

  void onShot(const Frame& f, const WeaponAttack& weapon, Shot& shot) const override {
    if (weapon.weaponType != WeaponType::Minigun ||
        weapon.weaponIndex != WeaponDefinition::MINIGUN_ABILITY_REPLACE_INDEX)
      return;
    const HeroPerks& perks = shot.player->perks;
    if (perks.HavePerk(DutchPerks::SlowingMinigun))
      shot.effects.SlowDown(f, GetPerkBoost(perks, DutchPerks::SlowingMinigun), slowDownDuration);
    if (Fixed percent = GetPerkBoost(perks, DutchPerks::Healing); percent > 0)
      shot.effects.addHP = {
          .damagePercent = uint8_t(percent.floor()), .healType = HealType::PercVampircMinigun, .toHeal = shot.shooter};
    if (int level = perks.HavePerk(DutchPerks::DamageBoost))
      shot.effects.damageIncrease = {.percentIncrease = uint8_t(GetPerkBoost(perks, DutchPerks::DamageBoost).floor()),
                                     .targetLiveLimit = forLevel(damageBoostLimit, level)};
  }

  void onHit(Strike& s, const Bullet& bullet) const override {
    auto* manager = s.f.get<PlayerAbilityManager>(s.source.acting);
    bool byMinigun = bullet.fromWeapon == WeaponType::Minigun &&
                     bullet.weaponSpecific == WeaponDefinition::MINIGUN_ABILITY_REPLACE_INDEX &&
                     bullet.sourceEntityType == EntityTypes::PlayerCharacter;
    int level = s.attacker->perks.HavePerk(DutchPerks::HitIncreasDuration);
    if (level == 0 || !byMinigun || !s.isCharacter || !manager || !manager->HasAbility(ABILITY)) return;
    prolong(*manager, GetPerkBoostForLevel(DutchPerks::HitIncreasDuration, level),
            forLevel(prolongedDurationLimit, level));
  }

 private:
  static EntityRef fighterInSight(const Frame& f, EntityRef character) {
    auto* aim = f.get<AimData>(character);
    bool isFighter =
        aim && (f.has<PlayerCharacter>(aim->aimed) || f.has<SimpleNPC>(aim->aimed) || f.has<Zombie>(aim->aimed));
    return isFighter ? aim->aimed : EntityRef{};
  }
};
