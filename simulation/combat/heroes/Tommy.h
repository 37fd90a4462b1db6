/*
 * Sets up a turret for the ability and changes gadgets and incoming hits by perks. DoAbility works
 * out damage, health and rate of fire, has AbilityController spawn the turret, and then hands the
 * entity to improve, which adds what the perks grant as components. The perk for healing from
 * damage serves both this turret and turrets placed as gadgets, told apart by their HealType. The
 * perk against damage is read in onHurt and doesn't depend on a turret.
 */
#pragma once
// Tommy builds a turret that shoots rockets.

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/Strike.h"
#include "simulation/combat/Summons.h"
#include "simulation/combat/WeaponDefinition.h"

ENUM(TommyPerks, uint8_t, FastShootTurret, VampiricTurret, DurableTurret, DamageImprovedTurret, MultiRocketTurret,
     BurningRocketTurret, FasterCollectingGadget, ExplosionProtection)

class TommyConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::RocketTurret;

  uint16_t turretHp = 0;
  uint16_t turretDamage = 0;
  Fixed turretRange;
  Fixed timeToShoot;    // seconds between rockets
  Fixed minBlingAngle;  // perk MultiRocketTurret: least angle between rockets, radians
  Fixed maxBlindAngle;
  // Perk MultiRocketTurret, by its level: blast radius of the additional rockets in percent, and their damage.
  std::vector<uint8_t> blindRadiusFract;
  std::vector<uint16_t> blidnDamage;
  Fixed setToFirePart;               // perk BurningRocketTurret: radius of the fire, as part of the blast's radius
  std::vector<uint16_t> burnDamage;  // perk BurningRocketTurret, by its level
  FIELDS(turretHp, turretDamage, turretRange, timeToShoot, minBlingAngle, maxBlindAngle, blindRadiusFract, blidnDamage,
         setToFirePart, burnDamage)

  Fixed GetTimeToShoot(const HeroPerks& perks) const {
    // The perk's value replaces the pause between rockets, so a smaller number means faster fire:
    // 1 in place of 1.5 gives 60 rockets a minute instead of 40.
    return GetValueOrDefault(perks, TommyPerks::FastShootTurret, timeToShoot);
  }
  uint16_t GetRocketTurretHp(const HeroPerks& perks) const {
    return GetValueOrDefault(perks, TommyPerks::DurableTurret, turretHp);
  }
  uint16_t GetRocketTurretDamage(const HeroPerks& perks) const {
    return GetValueOrDefault(perks, TommyPerks::DamageImprovedTurret, turretDamage);
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    const HeroPerks& perks = hero.perks();
    // The damage is boosted in two steps: by team here, as an explosion of a turret, and by the
    // hero's own boost when the turret is described below. Dropping either changes every rocket.
    uint16_t damage = hero.boostByTeam(f, GetRocketTurretDamage(perks), DamageType::Explosion, EntityTypes::Turret);
    InterestItem turret = AbilityController::SpawnTurret(f, hero,
                                                         {.attack = "Resources/DB/GameItems/turretRocket-attack",
                                                          .damage = hero.boostDamage(damage),
                                                          .shootRange = turretRange,
                                                          .timeToShoot = GetTimeToShoot(perks),
                                                          .hp = hero.boostHp(GetRocketTurretHp(perks)),
                                                          .pool = PooledItem::IngameRocketTurret,
                                                          .dieFrame = Summons::endOfAbility(f, hero),
                                                          .originType = sourceCode::of(ABILITY),
                                                          .weaponIndex = WeaponDefinition::ROCKETTURRET_ABILITY_INDEX});
    // Links the turret to the character who built it, as an item of his ability.
    f.add<PlayerAbilityItem>(turret.entity, {hero.character});
    hero.manager.playerAbilityCustomCounter = 1;
    // Comes after the spawn because the perks are attached to the finished entity.
    improve(f, hero, turret.entity);
    return turret;
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isTargetableNear; }

  Fixed gadgetTakeSpeed(const HeroPerks& perks) const override {
    // Hands out the perk's plain value; how it acts on the time for taking a gadget is up to the
    // caller.
    return GetPerkBoost(perks, TommyPerks::FasterCollectingGadget);
  }
  void onGadget(Frame& f, const Hero& hero, GadgetType type, EntityRef turret) const override {
    // The hook runs for gadgets of other types as well, and the entity is a turret only if the
    // type says so.
    if (type == GadgetType::Turret)
      Summons::healFromDamage(f, hero, turret, GetPerkBoost(hero.perks(), TommyPerks::VampiricTurret).floor(),
                              HealType::PerkVampiricGadgets);
  }
  void onHurt(Strike& s) const override {  // despite its name, the perk protects from all damage
    // Reads the perks of the victim: Tommy is the one being hit here, not the one who shoots.
    s.takePercent(GetPerkBoost(s.victim->perks, TommyPerks::ExplosionProtection));
  }

 private:
  void improve(Frame& f, const Hero& hero, EntityRef turret) const {
    const HeroPerks& perks = hero.perks();
    // Called without a test of the level, unlike the perks below; the value is floored to a whole
    // number, so 7.5 becomes 7.
    Summons::healFromDamage(f, hero, turret, GetPerkBoost(perks, TommyPerks::VampiricTurret).floor(),
                            HealType::PerkVampiricTurret);
    // The perk's value is the number of rockets, while their blast and damage come from tables by
    // level. That damage is separate from turretDamage, so DamageImprovedTurret doesn't raise it.
    if (int level = perks.HavePerk(TommyPerks::MultiRocketTurret))
      f.add<MultiShooting>(turret,
                           {.count = uint8_t(GetPerkBoostForLevel(TommyPerks::MultiRocketTurret, level).floor()),
                            .exposionPercent = forLevel(blindRadiusFract, level),
                            .damage = hero.boostDamage(forLevel(blidnDamage, level)),
                            .maxAngle = maxBlindAngle,
                            .minAngle = minBlingAngle});
    // The perk's value is how long the fire burns; its strength comes from burnDamage. The size
    // follows the rocket's blast: with setToFirePart at 0.6, a blast of radius 5 leaves a fire of
    // radius 3.
    if (int level = perks.HavePerk(TommyPerks::BurningRocketTurret))
      f.add<ElementExplosion>(turret, {.damageOriginCode = sourceCode::BURNING_ROCKET,
                                       .damageType = DamageType::Burning,
                                       .damage = hero.boostDamageTick(forLevel(burnDamage, level)),
                                       .duration = GetPerkBoostForLevel(TommyPerks::BurningRocketTurret, level),
                                       .radisuPart = setToFirePart});
  }
};
