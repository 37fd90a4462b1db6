/*
 * Gives each of the 21 heroes a table type of his own, with an enum of the names of his rows. The
 * types differ only in that enum: they share one row layout, which lets code handle the table of
 * any hero in the same way. Code that knows the hero uses his own Ids and gets a compile error for
 * a stat that he doesn't have. To add a stat, put its name in his list and a row in his table; a
 * boss table of the same type needs thought as well, since it is read with the same names.
 */
#pragma once
// A table for each hero: his stats, his ability and his perks. The same table under the name Boss<Hero> describes him
// as the hero boss of a match.

#include "framework/content/config/ConfigurationBase.h"

// One stat, ability setting or perk. ID and Value are laid out as in ConstantRow of
// ConstantTables.h; the extra column is what calls for a separate type.
struct HeroRow {
  // The name of the stat. It is unique only within one hero: Hp, for example, is in all the
  // tables, so a name means nothing without the table it comes from.
  COLUMN(std::string, ID);
  // Text, because health, durations, counts and perk settings share this column. As with the
  // gameplay constants, the code that reads a value has to state a type that suits it.
  COLUMN(std::string, Value);
  // Not meant as input for the game's rules, so numbers written here don't replace those in Value.
  COLUMN(std::string, PerkData);  // a note for people
};
using HeroTable = ConfigurationTable<HeroRow>;  // the table of any hero

// Makes two declarations from one list. HERO_TABLE(HeroJenn, Hp, Kevlar) would become
// ENUM(HeroJennIds, uint8_t, Hp, Kevlar) and struct HeroJenn : ValueTable<HeroRow, HeroJennIds>
// {}. The enum has to come first, since the struct names it as a template argument. The struct's
// semicolon is part of the macro, so the uses below need none. Each line but the last ends in a
// backslash, with nothing after it, or the macro would be cut short.
#define HERO_TABLE(Table, ...)           \
  ENUM(Table##Ids, uint8_t, __VA_ARGS__) \
  struct Table : ValueTable<HeroRow, Table##Ids> {};

// Each list begins with Hp and Kevlar, and has PassiveBoost directly followed by HeroPath; the
// rest is up to the hero. The same name can stand at different places: AbilityCooldown is third
// here but fourth for HeroMurphy, and HeroAres and HeroLeon have none, as they work with MaxRage
// and RagePerHit. So never carry an id from one hero's enum over to another's table as a number;
// go by the name.
HERO_TABLE(HeroBigBob, Hp, Kevlar, AbilityCooldown, GrenadeCount, GrenadeDamage, ExplosionRadius, PassiveBoost,
           HeroPath, DamageImprove, SmokeGrenades, MoreGrenades, BiggerExplosions, GadgetGrenadeFaster,
           GadgetGrenadeBigger, GadgetMineBigger)
HERO_TABLE(HeroAkira, Hp, Kevlar, AbilityCooldown, AbilityDuration, PassiveBoost, HeroPath, IncreaseDuration, Illusion,
           cloneHp, InvisibleResistence, BoostedShot, LongerDash, SlowingEnemies, SlowDuration, SlowRadius,
           DashNoCooldown, DashPickItems)
HERO_TABLE(HeroDolph, Hp, Kevlar, AbilityCooldown, SpiderlingLivetime, SpiderlingCount, SpiderlingSpeed,
           SpiderlingDamage, PassiveBoost, HeroPath, DamageBoost, DurableSpiderlings, FasterSpiders, MoreSpiders,
           BonusSpiders, HealingSpiders, SpidersLonger, FirstShot)
HERO_TABLE(HeroLily, Hp, Kevlar, AbilityCooldown, CloneDuration, CloneHp, CloneCount, PassiveBoost, HeroPath,
           MoreClones, ShootingClones, VampireClones, DurableClones, ProlongedClones, GadgetFaster, BetterGadgets)
HERO_TABLE(HeroFitz, Hp, Kevlar, AbilityCooldown, AbilityDuration, BushSpeedMult, PassiveDamagePercent, PassiveBoost,
           HeroPath, ReducedSlowDown, DurationProlong, FasterAutoheal, UnmaskExplosion, ExplosionRadius,
           BurningGrenades, BurningDamage, BurningArea, BushClone, TransformDamageBoost)
HERO_TABLE(HeroSarah, Hp, Kevlar, AbilityCooldown, DroneLiveTime, DroneHp, DroneSpeed, DroneDamage, DroneTimeToShoot,
           DroneRange, DroneBulletSpeed, DroneOvershoot, PassiveBoost, HeroPath, DroneLonger, DurableDrone, Area,
           HealingDrone, KevlaringDrone, HideingDrone, DamageImproveDrone, BetterGadgets, DurationProlongGadgets)
HERO_TABLE(HeroMurphy, Hp, Kevlar, AbilityDuration, AbilityCooldown, SphereRadius, PassiveBoost, HeroPath, KevlarShield,
           ExtendedShield, MovingShield, DangerousShield, KnockBackBullets, KnockBackChance, CollectSpeedUp,
           SpeedUpValue, AimedDamage, BoostAimed, BoostMax)
HERO_TABLE(HeroGoro, Hp, Kevlar, AbilityCooldown, AxeDamage, AxeSize, AxeRotateSpeed, AxeRadiusStart, AxeRadiusEnd,
           AxeRadiusSpeed, AxeCount, AxeHitCount, PassiveBoost, HeroPath, SharpedAxes, DeepWounds, BleedingDuration,
           BleedingDamage, GiantAxes, MoreAxes, OverHeal, OverHealRemoveHp, OverHealRemoveTime, FasterAutoheal,
           WoundedArmor, WoundedProtection)
HERO_TABLE(HeroJackO, Hp, Kevlar, AbilityCooldown, ExplodeTime, ExplosionRadius, ExplosionDamage, InjuredLimit,
           PassiveBoost, HeroPath, DamageIncrease, TriggeredExplosion, BurningDamage, BurningDuration, BurnArea,
           LandingGrenade, SpeedByExplosion, SpeedByDuration, ExplosionArmor, ExplosionSpawn, ExplosionSpawnDamage)
HERO_TABLE(HeroTommy, Hp, Kevlar, AbilityCooldown, TurretLivetime, TurretHp, TurretDamage, TurretRange,
           TurretTimeToShoot, TurretBulletSpeed, TurretOvershoot, PassiveBoost, HeroPath, FastShootTurret,
           VampiricTurret, FasterCollectingGadget, ExplosionProtection, DurableTurret, DamageImprovedTurret,
           MultiRocketTurret, MultiRocketArea, MultiRocketDamage, MultiRocketMiss, BurningRocketTurret, BurnDamage,
           BurnArea)
HERO_TABLE(HeroDutch, Hp, Kevlar, AbilityCooldown, AbilityDuration, CanAutoaim, PassiveBoost, HeroPath, MinigunDamage,
           DamageBoost, DamageBoostLimit, FastMinigun, HitIncreasDuration, MaxIncreasedDuration, SlowingMinigun,
           SlowDuration, ImprovedMinigun, Healing, KevlarArmor)
HERO_TABLE(HeroSmoke, Hp, Kevlar, AbilityDuration, AbilityCooldown, PoisonCloudRadius, GasBaseDamage, GasCloudTime,
           PassiveBoost, HeroPath, ImprovedGas, BiggerGas, LongerGas, DisorientingGas, DisorientingDuration,
           PoisonousSpiderlings, PoisonousGrenades, PoisonousMines, PoisonousRadiusFract)
HERO_TABLE(HeroLockheart, Hp, Kevlar, AbilityCooldown, AbilityDuration, SpeedMult, PassiveBoost, HeroPath,
           ExtendedCollecting, KillProlong, MaxAbilityDuration, Tracking, TrackingDuration, ShootingIgnoreBullets,
           KillDropItem, ShootingSpeedUp)
HERO_TABLE(HeroAres, Hp, Kevlar, MaxRage, RagePerHit, HammerDamage, DamageArea, RageDecreaseSpeed, PassiveBoost,
           HeroPath, DamageIncrease, AreaExpand, SlowingHammer, SlowDuration, RageRemain, RageByHurt, BurningGround,
           BurningDamage)
HERO_TABLE(HeroJenn, Hp, Kevlar, AbilityCooldown, VolleyCount, VolleyBullets, PassiveBoost, HeroPath, LethalBarrage,
           FarReach, RapidFire, BulletStorm, CripplingBullets, CripplingDuration, AdrenalineRush, AdrenalinMissingHp)
HERO_TABLE(HeroMaverick, Hp, Kevlar, AbilityDuration, AbilityCooldown, TauntBaseHealth, TauntActiveRadius, PassiveBoost,
           HeroPath, DurableTaunt, TauntStabilizer, TauntAmplifier, RicochetProtocol, RicochetReflectDamage,
           SlowingNexus, ElectroSprint, ElectroSprintDuration, BoomTaunt, BoomTauntRange)
HERO_TABLE(HeroRiko, Hp, Kevlar, AbilityCooldown, DefaultAbilityDuration, DefaultNumOfBounces,
           DefaultBounceDamageReduction, BounceRange, ChainBulletSpeed, PassiveBoost, HeroPath, PowerSurge,
           ChainReaction, VoltageDecay, ExtendedCircuit, Electrofreeze, ElectrofreezeSlowing, ShockReserves,
           ExtendedTraps)
HERO_TABLE(HeroZoe, Hp, Kevlar, AbilityDuration, AbilityCooldown, ExplosionRadius, ExplosionDamage, DroneHealth,
           DroneSpeed, ExplosionTimer, RocketBarrageShootTime, PassiveBoost, HeroPath, EnhancedDetonators,
           ReinforcedHull, MicroBarrage, MicroBarrageRocketsCount, BlazingTrail, TickingDoom, ShrapnelStorm,
           SpectralBarrier, SpectralBarrierDuration)
HERO_TABLE(HeroLeon, Hp, Kevlar, MaxRage, RagePerHit, RageDecreaseSpeed, AbilityDuration, MaxSpeed, Acceleration,
           HitDamage, MinHitDamageFract, PassiveBoost, HeroPath, CrushingImpact, AdrenalineRush,
           AdrenalineRushEfficency, AerialLockdown, BattleHardened, BlitzFormation, BlitzFormationMeters,
           BlitzFormationMaxBonusMovementSpeed, SelfDefence, SelfDefenceRage)
HERO_TABLE(HeroBreach, Hp, Kevlar, AbilityCooldown, RocketCount, RocketDamage, ExplosionRadius, AimRadius, LaunchDelay,
           RocketFlyTime, PassiveSpeedTime, PassiveSpeedStacks, PassiveBoost, HeroPath, HeavyPayload, FullSalvo,
           ScorchedEarth, ScorchedEarthDamage, ScorchedEarthRadius, BlastRadius, DoubleTap, DoubleTapDamage,
           MomentumArmor, KevlarKickstart, KevlarKickstartTimer)
HERO_TABLE(HeroApex, Hp, Kevlar, AbilityCooldown, FieldHeal, FieldDamage, FieldRadius, FieldSwitchCooldown,
           FieldChargeMaxTime, PassiveChargeTime, PassiveMaxTime, PassiveBoost, HeroPath, VitalSurge, HarmonicBurn,
           ExtendedField, QuickShift, FieldChargeHeal, FieldChargeDamage, ShieldPulse, FieldSync, AmplifiedCircuits)
