/*
 * Copies the numbers of the hero tables into the config objects that a match reads.
 * makeHeroConfigs creates the set and runs prepare for each hero in EACH_HERO. prepare goes over
 * the hero's own table and then that of his boss variant: first the rows that heroes share, then
 * the perks, and last the fill overload for this hero. Both variants go through the same code, so
 * a row that is read for a hero is also read from his boss sheet. Some values change their unit on
 * the way, such as angles, which go from degrees to radians.
 */
#include "game/match/builders/HeroConfigsIngame.h"

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/HeroStatTables.h"
#include "framework/content/tables/HeroTables.h"
#include "game/heroes/roster/HeroPath.h"
#include "simulation/combat/heroes/AllHeroes.h"

// The tables have degrees. All devices must use this same factor, or their matches differ.
static Fixed radians(Fixed degrees) { return Fixed::fromRaw(degrees.raw * 1143 >> Fixed::FRACTION_BITS); }

// The compiler picks the fill for a hero by the table and config types that prepare passes, so a
// new hero needs an overload with exactly his pair. When fill runs, health, kevlar, passive boost
// and perks are already in the config, and it adds the rest. The id on the left names the row of
// the sheet, and the field on the right receives its value.
static void fill(const HeroBigBob& t, BigBobConfig& c) {
  using I = HeroBigBob::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::GrenadeCount, c.grenadeCount);
  t.read(I::GrenadeDamage, c.grenadeDamage);
  t.read(I::ExplosionRadius, c.explosionRadius);
}

static void fill(const HeroAkira& t, AkiraConfig& c) {
  using I = HeroAkira::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::AbilityDuration, c.abilityDuration);
  // This id begins with a small letter, unlike CloneHp in Lily's table. Each table has its own
  // Ids, so the two don't clash.
  t.read(I::cloneHp, c.cloneHp);
  t.read(I::SlowDuration, c.slowDuration);
  t.read(I::SlowRadius, c.slowRadius);
}

static void fill(const HeroDolph& t, DolphConfig& c) {
  using I = HeroDolph::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  // The time that the spiderlings live serves as the duration of the ability, so it goes into the
  // field where other heroes keep their AbilityDuration.
  t.read(I::SpiderlingLivetime, c.abilityDuration);
  t.read(I::SpiderlingSpeed, c.spiderlingSpeed);
  t.read(I::SpiderlingCount, c.spiderlingCount);
  t.read(I::SpiderlingDamage, c.spiderlingDamage);
  t.read(I::BonusSpiders, c.bonusSpiders);
}

static void fill(const HeroLily& t, LilyConfig& c) {
  using I = HeroLily::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  // As with Dolph, the lifetime of what the ability creates is stored as the duration of the
  // ability.
  t.read(I::CloneDuration, c.abilityDuration);
  t.read(I::CloneHp, c.cloneHp);
  t.read(I::CloneCount, c.clonesCount);
}

static void fill(const HeroFitz& t, FitzConfig& c) {
  using I = HeroFitz::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::AbilityDuration, c.abilityDuration);
  // Ids and fields differ in name here: BushSpeedMult ends up in activeAbilitySpeedMult, and
  // BurningArea in burningRadiusFract. These lines are the link between the two, so if two rows of
  // the same type are swapped, the code still compiles and just the numbers in the match are
  // wrong.
  t.read(I::BushSpeedMult, c.activeAbilitySpeedMult);
  t.read(I::BurningDamage, c.burningDamage);
  t.read(I::BurningArea, c.burningRadiusFract);
  t.read(I::ExplosionRadius, c.endExplosionRadius);
  t.read(I::PassiveDamagePercent, c.passiveDamagePercent);
}

static void fill(const HeroSarah& t, SarahConfig& c) {
  using I = HeroSarah::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  // The drone's lifetime is the duration of the ability. The speed and overshoot of its bullets
  // aren't read here: makeWeaponDefinition takes them from Sarah's table into the weapon
  // definition.
  t.read(I::DroneLiveTime, c.abilityDuration);
  t.read(I::Area, c.effectArea);
  t.read(I::DroneSpeed, c.droneSpeed);
  t.read(I::DroneRange, c.droneRange);
  t.read(I::DroneTimeToShoot, c.droneTimeToShoot);
  t.read(I::DroneHp, c.droneHP);
  t.read(I::DroneDamage, c.droneDamage);
}

static void fill(const HeroMurphy& t, MurphyConfig& c) {
  using I = HeroMurphy::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::AbilityDuration, c.abilityDuration);
  t.read(I::KnockBackChance, c.knockBackChance);
  // The value goes into a field for percent and no factor is applied here, so the sheet has to
  // give percent too.
  t.read(I::SpeedUpValue, c.speedUpPercent);
  t.read(I::BoostAimed, c.aimedDamageBoost);
  t.read(I::BoostMax, c.aimedDamageMax);
}

static void fill(const HeroGoro& t, GoroConfig& c) {
  using I = HeroGoro::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::AxeSize, c.axeSize);
  t.read(I::AxeDamage, c.axeDamage);
  t.read(I::AxeCount, c.axeCount);
  t.read(I::AxeHitCount, c.axeHits);
  t.read(I::AxeRadiusStart, c.axeStartRadius);
  t.read(I::AxeRadiusEnd, c.axeEndRadius);
  t.read(I::AxeRadiusSpeed, c.axeRadiusSpeed);
  t.read(I::BleedingDamage, c.axeBleedingDamage);
  t.read(I::BleedingDuration, c.axeBleedingTime);
  t.read(I::OverHealRemoveTime, c.overhealRemoveTime);
  t.read(I::OverHealRemoveHp, c.overhealRemoveFract);
  t.read(I::WoundedProtection, c.woundedArmor);
  // The sheet has this speed in degrees, so it is fetched as a value and converted. A plain read
  // into the field, as in the lines above, would leave degrees where the match expects radians.
  c.axeRotateSpeed = radians(t.value<Fixed>(I::AxeRotateSpeed));
}

static void fill(const HeroJackO& t, JackOConfig& c) {
  using I = HeroJackO::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  // Two kinds of damage come from ids that look alike: ExplosionDamage goes to damage, and
  // ExplosionSpawnDamage, further down, to trapDamage.
  t.read(I::ExplosionDamage, c.damage);
  t.read(I::ExplodeTime, c.explodeTime);
  t.read(I::ExplosionRadius, c.explosionRadius);
  t.read(I::BurningDuration, c.burningDuration);
  t.read(I::BurnArea, c.burneExplosionRadiusFract);
  t.read(I::SpeedByDuration, c.speedUpDuration);
  t.read(I::ExplosionSpawnDamage, c.trapDamage);
  t.read(I::InjuredLimit, c.injuredLimit);
}

static void fill(const HeroTommy& t, TommyConfig& c) {
  using I = HeroTommy::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  // The ability lasts as long as the turret lives. The speed and overshoot of the turret's bullets
  // are read by makeWeaponDefinition.
  t.read(I::TurretLivetime, c.abilityDuration);
  t.read(I::TurretDamage, c.turretDamage);
  t.read(I::TurretHp, c.turretHp);
  t.read(I::TurretTimeToShoot, c.timeToShoot);
  t.read(I::TurretRange, c.turretRange);
  t.read(I::BurnArea, c.setToFirePart);
  t.read(I::BurnDamage, c.burnDamage);
  t.read(I::MultiRocketDamage, c.blidnDamage);
  t.read(I::MultiRocketArea, c.blindRadiusFract);
  // One cell holds both ends of the range in degrees, the smaller angle first. A cell of [30, 30]
  // gives raw 30 * 1143 = 34290 for both, about 0.523 radians.
  auto angles = t.value<Fixeds<2>>(I::MultiRocketMiss);
  c.minBlingAngle = radians(angles[0]);
  c.maxBlindAngle = radians(angles[1]);
}

static void fill(const HeroDutch& t, DutchConfig& c) {
  using I = HeroDutch::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::AbilityDuration, c.abilityDuration);
  t.read(I::SlowDuration, c.slowDownDuration);
  t.read(I::DamageBoostLimit, c.damageBoostLimit);
  // The upper limit for a prolonged ability has another id here than in Lockheart's table, where
  // it is MaxAbilityDuration, but both heroes keep it in prolongedDurationLimit.
  t.read(I::MaxIncreasedDuration, c.prolongedDurationLimit);
  c.allowAutoaim = t.isOn(I::CanAutoaim);
}

static void fill(const HeroSmoke& t, SmokeConfig& c) {
  using I = HeroSmoke::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::AbilityDuration, c.abilityDuration);
  t.read(I::GasBaseDamage, c.baseDamage);
  t.read(I::PoisonCloudRadius, c.cloudRadius);
  t.read(I::GasCloudTime, c.cloudSingleDuration);
  t.read(I::DisorientingDuration, c.disorientDuration);
  t.read(I::PoisonousRadiusFract, c.explosionPart);
}

static void fill(const HeroLockheart& t, LockheartConfig& c) {
  using I = HeroLockheart::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::AbilityDuration, c.abilityDuration);
  t.read(I::SpeedMult, c.speedMult);
  t.read(I::TrackingDuration, c.trackingPathDuration);
  t.read(I::MaxAbilityDuration, c.prolongedDurationLimit);
}

static void fill(const HeroAres& t, AresConfig& c) {
  using I = HeroAres::Ids;
  // Ares charges his ability with rage instead of time, so the full amount of rage takes the place
  // of the cooldown. Code that reads abilityCooldown has to know which of the two a hero uses.
  t.read(I::MaxRage, c.abilityCooldown);
  t.read(I::HammerDamage, c.damage);
  t.read(I::RageDecreaseSpeed, c.rageDecrease);
  t.read(I::RagePerHit, c.ragePerHit);
  t.read(I::SlowDuration, c.slowDuration);
  t.read(I::BurningDamage, c.burningDamage);
  // The sheet gives the full width and height, while the match works with halves: [4, 6] becomes 2
  // and 3.
  Two area = t.value<Two>(I::DamageArea);
  c.areaWidth = area.first / 2;
  c.areaHeight = area.second / 2;
}

static void fill(const HeroJenn& t, JennConfig& c) {
  using I = HeroJenn::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::VolleyCount, c.defaultNumOfVolleys);
  t.read(I::VolleyBullets, c.defaultNumOfBullets);
  t.read(I::CripplingDuration, c.slowDurationByPerkLevel);
  t.read(I::AdrenalinMissingHp, c.missingHpToSpeedUpByPerkLevel);
}

static void fill(const HeroMaverick& t, MaverickConfig& c) {
  using I = HeroMaverick::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::AbilityDuration, c.abilityDuration);
  t.read(I::TauntActiveRadius, c.tauntActiveRadius);
  t.read(I::TauntBaseHealth, c.tauntBaseHp);
  t.read(I::RicochetReflectDamage, c.ricochetReflectDamageByPerkLevel);
  t.read(I::BoomTauntRange, c.boomTauntRangeByPerkLevel);
  t.read(I::ElectroSprintDuration, c.electroSprintDurationByPerkLevel);
}

static void fill(const HeroRiko& t, RikoConfig& c) {
  using I = HeroRiko::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::DefaultAbilityDuration, c.abilityDuration);
  t.read(I::DefaultNumOfBounces, c.numOfBounces);
  t.read(I::DefaultBounceDamageReduction, c.bounceDamageReduction);
  t.read(I::ElectrofreezeSlowing, c.electrofreezeSlowingByPerkLevel);
  t.read(I::BounceRange, c.bounceRange);
  t.read(I::ChainBulletSpeed, c.chainBulletSpeed);
}

static void fill(const HeroZoe& t, ZoeConfig& c) {
  using I = HeroZoe::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::AbilityDuration, c.abilityDuration);
  t.read(I::ExplosionDamage, c.explosionDamage);
  t.read(I::DroneHealth, c.droneHealth);
  t.read(I::DroneSpeed, c.droneSpeed);
  t.read(I::ExplosionTimer, c.explosionTimer);
  t.read(I::RocketBarrageShootTime, c.rocketBarrageShootTime);
  t.read(I::MicroBarrageRocketsCount, c.microBarrageRocketCountByPerkLevel);
  t.read(I::SpectralBarrierDuration, c.spectralBarrierDurationByPerkLevel);
  // The cell is taken as uint16_t and then widened, so this radius is a whole number from 0 to
  // 65535, whatever type the field has.
  c.explosionRadius = int(t.value<uint16_t>(I::ExplosionRadius));
}

static void fill(const HeroLeon& t, LeonConfig& c) {
  using I = HeroLeon::Ids;
  // As with Ares, the full amount of rage stands where other heroes have their cooldown.
  t.read(I::MaxRage, c.abilityCooldown);
  t.read(I::AbilityDuration, c.abilityDuration);
  t.read(I::RagePerHit, c.ragePerHit);
  t.read(I::RageDecreaseSpeed, c.rageDecreaseSpeed);
  t.read(I::MaxSpeed, c.maxSpeed);
  t.read(I::Acceleration, c.accleration);
  t.read(I::HitDamage, c.hitDamage);
  t.read(I::MinHitDamageFract, c.minHitDamageFrac);
  t.read(I::AdrenalineRushEfficency, c.adrenalineRushEfficiencyByPerkLevel);
  t.read(I::BlitzFormationMeters, c.blitzFormationMetersByPerkLevel);
  t.read(I::SelfDefenceRage, c.selfDefenceRageByPerkLevel);
  t.read(I::BlitzFormationMaxBonusMovementSpeed, c.blitzFormationMaxBonusMovementSpeedByPerkLevel);
}

static void fill(const HeroBreach& t, BreachConfig& c) {
  using I = HeroBreach::Ids;
  t.read(I::AbilityCooldown, c.abilityCooldown);
  t.read(I::RocketCount, c.rocketCount);
  t.read(I::RocketDamage, c.rocketDamage);
  t.read(I::RocketFlyTime, c.rocketFlyTime);
  t.read(I::ExplosionRadius, c.explosionRadius);
  t.read(I::AimRadius, c.aimRadius);
  t.read(I::LaunchDelay, c.launchDelay);
  t.read(I::PassiveSpeedTime, c.passiveSpeedTime);
  t.read(I::PassiveSpeedStacks, c.passiveSpeedStacks);
  t.read(I::DoubleTapDamage, c.doubleTapDamageByPerkLevel);
  t.read(I::ScorchedEarthDamage, c.scorchedEarthDamageByPerkLevel);
  t.read(I::ScorchedEarthRadius, c.scorchedEarthRadiusByPerkLevel);
  t.read(I::KevlarKickstartTimer, c.kevlarKickstartTimerByPerkLevel);
}

// Apex's ability has no cooldown: it always runs.
static void fill(const HeroApex& t, ApexConfig& c) {
  using I = HeroApex::Ids;
  c.abilityCooldown = 0;
  t.read(I::FieldChargeMaxTime, c.maxFieldChargeTime);
  t.read(I::FieldChargeDamage, c.fieldChargeDamage);
  t.read(I::FieldHeal, c.fieldHeal);
  t.read(I::FieldDamage, c.fieldDamage);
  t.read(I::FieldRadius, c.fieldRadius);
  t.read(I::FieldSwitchCooldown, c.fieldSwitchCooldown);
  t.read(I::PassiveChargeTime, c.passiveChargeTime);
  t.read(I::PassiveMaxTime, c.passiveMaxTime);
}

// Fills in what all heroes have, then what only this one has.
template <class Table, class Config> static void prepare(ConfigurationsModule& tables, HeroConfigs& heroes) {
  // nameOf gives "?" for a value without a name. Stopping the build here keeps the code below from
  // asking for a sheet called "Hero?".
  static_assert(nameOf(HeroName(Config::ABILITY)) != "?", "a hero needs his name in HeroTables.h");
  std::string hero(nameOf(HeroName(Config::ABILITY)));
  for (bool boss : {false, true}) {
    // The two sheets of a hero differ only in the prefix: for Tommy they are "HeroTommy" and
    // "BossTommy". Both are read with the same Table type, so they share their row ids.
    const Table& table = tables.need<Table>((boss ? "Boss" : "Hero") + hero);
    // The cast isn't checked at run time. In both lists, the slot with the number of this ability
    // must already hold an object of type Config before prepare runs.
    auto& config = static_cast<Config&>(*(boss ? heroes.bossConfigs : heroes.allConfigs)[size_t(Config::ABILITY)]);
    table.read(Table::Ids::Hp, config.baseHp)
        .read(Table::Ids::Kevlar, config.baseKevlar)
        .read(Table::Ids::PassiveBoost, config.passiveBoost);
    auto perks = perkNames(Config::ABILITY);
    // The place of a perk in perkNames is also the number under which its levels are stored, so a
    // changed order there changes which perk gets which data. A perk without a row is reported and
    // skipped, and the others keep their numbers.
    for (size_t perk = 0; perk < perks.size(); perk++) {
      if (!table.GetRow(perks[perk]))
        contentlog::error("#PERKS# NO config for " + std::string(perks[perk]) + " in " + table.sheetId);
      else config.SetLevelData(table.template value<std::vector<Fixed>>(perks[perk]), perk);
    }
    fill(table, config);
  }
}

// Builds both type names from one word: Tommy becomes prepare<HeroTommy, TommyConfig>. It uses
// tables and heroes from the place where it is expanded, so those names in makeHeroConfigs can't
// change without it.
#define PREPARE(NAME) prepare<Hero##NAME, NAME##Config>(tables, *heroes)
std::unique_ptr<HeroConfigs> makeHeroConfigs(ConfigurationsModule& tables) {
  auto heroes = std::make_unique<HeroConfigs>();
  heroes->Id = HeroConfigs::ID;
  heroes->path = "heroConfigs";
  EACH_HERO(PREPARE);
  return heroes;
}
