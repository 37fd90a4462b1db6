/*
 * Declares seven tables that map a name to a single value, in two styles. Four come with an enum
 * of their row names, so code picks a row by a constant that the compiler checks; the last three
 * have no enum and are keyed by the text in Variable. Where a table mixes types, Value stays text
 * and the caller chooses the type; elsewhere the column itself has a fixed type.
 */
#pragma once
// Single values by name. The code that reads a value states its type:
//   constants.value<uint16_t>(GameplayConstants::Ids::CrateHp)

#include "framework/content/config/ConfigurationBase.h"

// Shared by the tables for match rules and vehicles. Both fields are text, so the compiler can't
// tell whether the type named at a read suits the row.
struct ConstantRow {
  COLUMN(std::string, ID);
  // Kept as text because one table mixes whole numbers, fractions and other kinds of value in this
  // single column.
  COLUMN(std::string, Value);
};

// Rules of the match.
ENUM(GameplayConstantsIds, uint8_t, CrateSpawnAfter, CrateSpawnDuration, CrateHp, BarrelHp, BarrelDamage,
     SpawnExplosion, ScrapsToCraft, MedkitAdd, KevlarAdd, AutohealStartDuration, AutohealBase, AutohealPercent,
     AutohealTicks, PlayerReviveHpPercent, SpiderlingSpeed, SpiderlingDamage, SpiderlingLiveTime, SpiderlingExplodeNear,
     SpiderlingExplosionRadius, SpiderlingHP, SpiderlingDetectBase, SpiderlingDetectMax, SpiderlingSeeBase,
     SpiderlingSeeLimit, SpiderlingStartDelay, TurretDamage, TurretLiveTime, TurretShootRange, TurretTimeToShoot,
     TurretBulletSpeed, TurretOvershoot, TurretHP, GrenadeAimDistance, GrenadeExplodeRadius, GrenadeDamage,
     GrenadeExplodeTime, ForceVisibleAfterShoot, InvisibilityRangeMult, MineDamage, MineExplosionRadius, MineStartDelay,
     ElectryTrapDamage, ElectryTrapStartDelay, DroneDetectBase, DroneDetectMax, MaxDamageReductionFTUE, StationsHP,
     HealingPoleHeal, HealingPoleDuration, HealingPoleRadius, InvisibilityPoleDuration, InvisibilityPoleRadius,
     HookCooldown, JumppadsUsage, StormDamage, ShootingMethod, PrefireFract, DashMethod, PlunderingDropCoinsPlayerOver,
     PlunderingDropCoinsSmallCrate, PlunderingDropCoinsBigCrate, PlunderingBigCoinLimitMin, PlunderingBigCoinLimitMax,
     PlunderingRespawnCoinInterval, WeaponXpKillZombie, WeaponXpKillNPC, WeaponXpKillPlayer, WeaponAutopickUpgrade,
     TakeItemBaseTime, TakeDisassemble, TakeInstantModifier, TakeSameGadget, CoinTakeRadiusMult, DashFastSpeed,
     DashFastDuration, DashSlowDuration, DashSlowDownPart, DashCooldown, BulletSize, RocketSize, RocketExplosion,
     GrenadeProjectileSize, GrenadeProjectileExplosion, PunchFistProjectile, MercLevelBadges, ZombieLevelBadges,
     ModifiersDifficultyLimits, CollisionIgnoreHeroFriendlyHero, CollisionIgnoreHeroFriendlyOther,
     CollisionIgnoreHeroEnemyHero, CollisionIgnoreHeroEnemyOther, CollisionIgnoreHeroNPC, CollisionIgnoreHeroEnv,
     CollisionIgnoreNpcNpc, CollisionIgnoreNpcEnv, itemCommonLiveRaid, gadgetBaseLiveRaid, gadgetSpecialLiveRaid,
     itemCommonLivePlunder, gadgetBaseLivePlunder, gadgetSpecialLivePlunder, itemCommonLiveBattleRoyal,
     gadgetBaseLiveBattleRoyal, gadgetSpecialLiveBattleRoyal, itemCommonLiveTournament, gadgetBaseLiveTournament,
     gadgetSpecialLiveTournament, itemCommonLiveFirstRaid, gadgetBaseLiveFirstRaid, gadgetSpecialLiveFirstRaid,
     itemCommonLiveSecondRaid, gadgetBaseLiveSecondRaid, gadgetSpecialLiveSecondRaid, LowHealthThreshold,
     CriticalDamageRatio, GearSkillSpawnCooldown, GearSkillQualityCooldown, GearQualityChance,
     HideIngameWeaponLevelBattles)
struct GameplayConstants : ValueTable<ConstantRow, GameplayConstantsIds> {};

// The uint8_t leaves room for 256 different names, far more than this list has. Code refers to
// these names, so a changed spelling has to be changed at each use too.
ENUM(VehicleConstantsIds, uint8_t, vehicleHp, vehicleCollisionDamage, vehicleExplodeDamage, vehicleMaxSpeed,
     vehicleAcceleration, vehicleNitroDuration, vehicleNitroCooldown, vehicleNitraMaxSpeed, vehicleDeathScraps,
     vehicleAutoDestroyTimer, vehicleDestroyedExplosiveRadius, vehicleSelfDestroyedExplosiveRadius,
     vehicleSmallFireHpLimit, vehicleBigFireHpLimit)
struct VehicleConstants : ValueTable<ConstantRow, VehicleConstantsIds> {};

// Unlike ConstantRow, it has a typed Value, so a caller doesn't state a type.
struct MatchmakingConstantsRow {
  COLUMN(std::string, ID);
  // Whole numbers only; a setting with a fraction needs a table of another type, such as
  // DecimalNumbers.
  COLUMN(int32_t, Value);
};
// Limits that come as a pair have separate names ending in Min and Max, and graded ones end in 1,
// 2 and 3. Nothing in the declaration ties such rows together or keeps a Min below its Max.
ENUM(MatchmakingConstantsIds, uint8_t, pingLimit, maxRegionsToCheck, heroLevelDiff1, heroLevelDiff2, heroLevelDiff3,
     matchmakingDifficultyDiff1, matchmakingDifficultyDiff2, matchmakingDifficultyDiff3, OfflineBattlesBotsOnStartMin,
     OfflineBattlesBotsOnStartMax, OnlineBattlesBotsOnStartMin, OnlineBattlesBotsOnStartMax, BattlesToApplyHeroLevelUp,
     BattlesToApplyAttachmentUpgrade, BattlesBotNonbaseHero, LostsToTeamOffline, TeamOfflineBoost, TeamOfflineMalus)
struct MatchmakingConstants : IdTable<MatchmakingConstantsRow, MatchmakingConstantsIds> {};

// Days that a message stays in the inbox; 0 or less: for good.
struct MessagesConfigRow {
  COLUMN(std::string, Id);
  // With 7, a message stays for a week; with 0 or -1 it doesn't expire. Parts of a day can't be
  // written.
  COLUMN(int32_t, Value);
};
ENUM(MessagesConfigIds, uint8_t, unclaimedRewardsExpiration, claimedRewardsExpiration, messageExpiration)
struct MessagesConfig : IdTable<MessagesConfigRow, MessagesConfigIds> {};

// Numbers that tune the game outside of matches.
struct GeneralNumbersRow {
  // No enum lists these names, so a misspelt one in code still compiles.
  COLUMN(std::string, Variable);
  COLUMN(int32_t, Value);
};
struct GeneralNumbers : ConfigurationTable<GeneralNumbersRow> {};

struct DecimalNumbersRow {
  COLUMN(std::string, Variable);
  // A float keeps about seven significant digits: 0.1 is stored rounded, so compare results with a
  // tolerance.
  COLUMN(float, Value);
};
struct DecimalNumbers : ConfigurationTable<DecimalNumbersRow> {
  // Names the rows that the table can't do without, as one string with a comma and a space between
  // names. The view must point to text that outlives the call, as a literal does; a string built
  // inside the function would be gone on return.
  std::string_view neededRows() const override {
    return "GoldCoefficient, GoldExpCoefficient, HeroOfTheWeekXpMultiplier, BucksFromBattlesVipBonus";
  }
};

struct StringConstantsRow {
  COLUMN(std::string, Variable);
  // Plain text here, for values that aren't numbers.
  COLUMN(std::string, Value);
};
struct StringConstants : ConfigurationTable<StringConstantsRow> {};
