#pragma once
// The configuration of a match. The match client fills it, every participant reads the same bytes, and nothing changes
// it afterwards. Durations are seconds, percentages whole numbers, unless a comment says otherwise.

#include "simulation/enums/GameType.h"
#include "simulation/model/ModeSettings.h"
#include "simulation/model/RuntimePlayer.h"

class Frame;
struct LiveData;
struct PlayerHolder;
enum class BattleEffect : uint8_t;

struct RuntimeConfig {
  static constexpr size_t MAX_BYTES = 8192;

  int32_t Seed = 0;
  AssetRef Map;
  AssetRef SimulationConfig;

  // Hiding and rounds
  Fixed toHideTime;         // how long a hidden character can be aimed at after it moved or shot
  Fixed prespawnInterval;   // time in which players pick a place to spawn
  Fixed spawnWaitInterval;  // time after that, in which they may ask for the spawn; at its end they spawn unasked
  Fixed afterRoundInterval;
  Fixed betweenRoundInterval;

  // Crates
  int32_t bigCrateItems = 0;  // below 0: no such crates
  Fixed crateSpawnIntervalMin;
  Fixed crateSpawnIntervalMax;
  Fixed cratePrepareTimer;
  Fixed crateOpenDuration;
  int32_t smallCrateItems = 0;  // below 0: no such crates
  Fixed smallCrateOpenDuration;

  // Items
  std::vector<uint32_t> commonItemSpawnLimits;  // by CommonItemType
  ItemDropChances itemSpawnProbabilities;       // at spawn points
  ItemDropChances fullSpawnProbabilities;       // at random positions on the map
  ItemDropChances bigCrateProbabilities;
  ItemDropChances playerDropProbabilities;
  ItemDropChances smallCrateProbabilities;
  ItemDropChances heroBossDrops;
  ItemDropGroup zombieDrops;
  ItemDropGroup mercenaryDrops;
  int32_t commonItemLiveTime = 0;  // 0 or less: items stay for good
  int32_t gadgetBaseLiveTime = 0;
  int32_t gadgetSpecialLiveTime = 0;  // of medkits and kevlar
  Fixed overspawnItemEvery;
  Fixed betterItemEvery;
  std::vector<uint8_t> betterItemChances;  // weight of each quality plus those of all before it
  Fixed itemSpawnEverySecond;
  uint8_t prespawnedFullArea = 0;
  Fixed fullAreaSpawnEverySecond;
  Fixed craftingCooldown;
  uint8_t craftingScraps = 0;
  int8_t maxGadgetQuality = 0;

  // Gadgets and abilities
  Fixed commonAbilityCooldown;
  Fixed grenadeExplodeAfter;
  Fixed grenadeAimRadius;
  Fixed grenadeCommonExplode;
  uint16_t grenadeCommonDamage = 0;
  Fixed invisibleDenyAfterShootTime;
  Fixed invisibleRangeMult;
  Fixed abilityShieldSphereRadius;
  uint16_t spiderlingCommonDamage = 0;
  Fixed spiderlingCommonLive;
  Fixed spiderlingCommonSpeed;
  uint16_t spiderlingCommonStartTime = 0;  // milliseconds
  Fixed spiderlingExplodeRange;
  Fixed spiderlingExplodeRadius;
  Fixed turretRange;
  Fixed turretTimeToShoot;
  uint16_t turretDamage = 0;
  Fixed turretCommonLive;
  uint16_t mineDamage = 0;
  Fixed mineExplosionRadius;
  uint16_t mineStartTime = 0;  // milliseconds
  uint16_t electryTrapDamage = 0;
  uint16_t electryTrapStartTime = 0;  // milliseconds
  uint16_t healingPoleHpUp = 0;
  Fixed healingPoleHealEvery;
  Fixed healingPoleMaxDuration;
  Fixed healingPoleRadius;
  Fixed invisibilityPoleBaseDuration;
  Fixed invisibilityPoleAddDuration;
  Fixed invisibilityPoleRadius;

  // Life
  Fixed reviveTime;
  uint8_t maxDamageReduction = 0;  // percent, for new players
  Fixed autoHealAfter;
  int32_t autohealTimes = 0;  // number of heals in autohealPer seconds; 0: one in each frame
  int32_t autohealPer = 0;
  uint8_t autohealPercent = 0;
  uint8_t playerAutohealLimit = 0;
  uint8_t playerRevivedHpPercent = 0;
  uint16_t turretMaxHp = 0;
  uint16_t spiderlingMaxHp = 0;
  uint16_t crateHp = 0;
  uint16_t barrelHp = 0;
  uint16_t stationsHp = 0;
  uint16_t medkitAddHp = 0;
  uint16_t kevlarAddKevlar = 0;

  // Taking items
  Fixed takeItemBaseTime;
  Fixed takeSameGadget;  // this and the next three are factors of the speed
  Fixed takeItemInstant;
  Fixed takeItemGameMode;
  Fixed takeDisassemble;
  Fixed coinTakeRadiusMult;  // a factor of the radius

  // The world's damage
  uint16_t barrelDamage = 0;
  uint16_t spawnExplosionDamage = 0;
  std::vector<uint16_t> stormDamage;  // damage in each second spent outside the zone; the last value repeats
  uint16_t npcBoost = 0;              // in thousandths: factor of the health and damage of NPCs, cars, crates, barrels

  // Moving
  Fixed dashMainDuration;
  Fixed dashSlowDownDuration;
  Fixed dashSpeed;
  Fixed dashSlowDown;
  Fixed dashCooldown;
  Fixed jumpDuration;
  Fixed jumpMoveSpeed;
  Fixed jumpFallSpeed;
  uint8_t jumppadUsages = 0;
  Fixed hookGoUp;
  Fixed hookRemainSpeed;
  Fixed hookCooldown;

  // Cars
  Fixed leaveCarCatapultDuration;
  Fixed leaveCarCatapultFallSpeed;
  Fixed vehicleRorationSpeed;
  Fixed vehicleMoveBackTreshold;
  Fixed vehicleMoveBackTresholdStay;
  Fixed vehicleSpeed;
  Fixed vehicleSpeedUp;
  Fixed vehicleBreaking;
  uint8_t vehicleDeathScraps = 0;
  Fixed vehicleAutodestructionTimer;
  Fixed vehicleNitroDuration;
  Fixed vehicleNitroColldown;
  Fixed vehicleNitroSpeed;
  Fixed vehicleDestroyedExplosiveRadius;
  Fixed vehicleSelfDestroyedExplosiveRadius;
  uint16_t vehicleBaseHP = 0;
  uint16_t vehicleCollisionDamage = 0;
  uint16_t vehicleExplodeDamage = 0;

  // Limits for the sums of several effects, and who passes through whom
  uint8_t maxSpeedup = 0;
  uint8_t maxSlowDown = 0;
  bool ignoreHeroFriendlyHero = false;
  bool ignoreHeroFriendlyOther = false;
  bool ignoreHeroEnemyHero = false;
  bool ignoreHeroEnemyOther = false;
  bool ignoreHeroNPC = false;
  bool ignoreHeroEnv = false;
  bool ignoreNpcNpc = false;
  bool ignoreNpcEnv = false;
  uint8_t maxCars = 0;

  // The match
  MapSettings mapSettings;
  GameType gameType{};
  BattleEffect effect1 = BattleEffect(255);  // 255: none
  BattleEffect effect2 = BattleEffect(255);
  BaseGameModeData modeData;
  bool canShootOtherPlayers = false;
  Fixed prefireMultiplier;  // how far auto-aim aims ahead of a moving target; 1: at where it will be
  uint8_t botStartIndex = 0;
  std::vector<BotPreset> bots;  // by slot; in a human's slot, the bot plays only if he doesn't come
  RuntimePlayer heroBossData;
  HeroBossSettings heroBossSettings;
  AssetRef botHFSM;
  std::vector<IngameEvent> ingameEvents;

  FIELDS(Seed, Map, SimulationConfig, toHideTime, prespawnInterval, spawnWaitInterval, afterRoundInterval,
         betweenRoundInterval, bigCrateItems, crateSpawnIntervalMin, crateSpawnIntervalMax, cratePrepareTimer,
         crateOpenDuration, smallCrateItems, smallCrateOpenDuration, commonItemSpawnLimits, itemSpawnProbabilities,
         fullSpawnProbabilities, bigCrateProbabilities, playerDropProbabilities, smallCrateProbabilities, heroBossDrops,
         zombieDrops, mercenaryDrops, commonItemLiveTime, gadgetBaseLiveTime, gadgetSpecialLiveTime, overspawnItemEvery,
         betterItemEvery, betterItemChances, itemSpawnEverySecond, prespawnedFullArea, fullAreaSpawnEverySecond,
         craftingCooldown, craftingScraps, maxGadgetQuality, commonAbilityCooldown, grenadeExplodeAfter,
         grenadeAimRadius, grenadeCommonExplode, grenadeCommonDamage, invisibleDenyAfterShootTime, invisibleRangeMult,
         abilityShieldSphereRadius, spiderlingCommonDamage, spiderlingCommonLive, spiderlingCommonSpeed,
         spiderlingCommonStartTime, spiderlingExplodeRange, spiderlingExplodeRadius, turretRange, turretTimeToShoot,
         turretDamage, turretCommonLive, mineDamage, mineExplosionRadius, mineStartTime, electryTrapDamage,
         electryTrapStartTime, healingPoleHpUp, healingPoleHealEvery, healingPoleMaxDuration, healingPoleRadius,
         invisibilityPoleBaseDuration, invisibilityPoleAddDuration, invisibilityPoleRadius, reviveTime,
         maxDamageReduction, autoHealAfter, autohealTimes, autohealPer, autohealPercent, playerAutohealLimit,
         playerRevivedHpPercent, turretMaxHp, spiderlingMaxHp, crateHp, barrelHp, stationsHp, medkitAddHp,
         kevlarAddKevlar, takeItemBaseTime, takeSameGadget, takeItemInstant, takeItemGameMode, takeDisassemble,
         coinTakeRadiusMult, barrelDamage, spawnExplosionDamage, stormDamage, npcBoost, dashMainDuration,
         dashSlowDownDuration, dashSpeed, dashSlowDown, dashCooldown, jumpDuration, jumpMoveSpeed, jumpFallSpeed,
         jumppadUsages, hookGoUp, hookRemainSpeed, hookCooldown, leaveCarCatapultDuration, leaveCarCatapultFallSpeed,
         vehicleRorationSpeed, vehicleMoveBackTreshold, vehicleMoveBackTresholdStay, vehicleSpeed, vehicleSpeedUp,
         vehicleBreaking, vehicleDeathScraps, vehicleAutodestructionTimer, vehicleNitroDuration, vehicleNitroColldown,
         vehicleNitroSpeed, vehicleDestroyedExplosiveRadius, vehicleSelfDestroyedExplosiveRadius, vehicleBaseHP,
         vehicleCollisionDamage, vehicleExplodeDamage, maxSpeedup, maxSlowDown, ignoreHeroFriendlyHero,
         ignoreHeroFriendlyOther, ignoreHeroEnemyHero, ignoreHeroEnemyOther, ignoreHeroNPC, ignoreHeroEnv, ignoreNpcNpc,
         ignoreNpcEnv, maxCars, mapSettings, gameType, effect1, effect2, modeData, canShootOtherPlayers,
         prefireMultiplier, botStartIndex, bots, heroBossData, heroBossSettings, botHFSM, ingameEvents)

  static std::vector<uint8_t> ToByteArray(const RuntimeConfig& config);  // empty when it needs more than MAX_BYTES
  // None when the data is malformed; `error` then says where.
  static std::optional<RuntimeConfig> FromByteArray(std::span<const uint8_t> data, std::string* error = nullptr);

  Fixed abilityShieldSphereRadiusSqr() const { return abilityShieldSphereRadius * abilityShieldSphereRadius; }
  Fixed invisibilityPoleRadiusSqr() const { return invisibilityPoleRadius * invisibilityPoleRadius; }
  const ScavengeHuntEvent* scavengeEvent() const;  // the last one in ingameEvents, or null

  // What the game type allows.
  bool CanCraft() const;
  bool CanHook() const;
  bool CanAssists() const;
  bool CanRevive() const;
  bool AllowRespawn() const;
  bool IsTeamGame() const { return modeData.teamSize > 1; }
  int GetPlayersInTeam() const { return modeData.teamSize; }
  int GetTeamCount(const Frame& f) const;
  bool IsBattleEffectActive(BattleEffect effect) const { return effect == effect1 || effect == effect2; }

  uint8_t GetScrapsToCrafting(const Frame& f, PlayerRef player) const;

  // Deaths, rounds and spawns. IsCleanAllFrame and IsForceSpawnFrame are true in one frame only, so rules must ask them
  // in every frame.
  void SetRespawn(const Frame& f, PlayerHolder& holder, LiveData& liveData) const;
  int32_t GetRespawnFrame(const PlayerHolder& holder) const;
  void SetRoundTimers(Frame& f) const;
  bool IsCleanAllFrame(const Frame& f) const;
  Fixed GetPrespawnInterval(const Frame& f) const;
  // Seconds until the player may ask to spawn; negative once that is allowed.
  Fixed ToPrespawnTime(const Frame& f, const PlayerHolder& holder) const;
  Fixed ToForceSpawn(const Frame& f, const PlayerHolder& holder) const;
  bool IsForceSpawnFrame(const Frame& f, const PlayerHolder& holder) const;

 private:
  int32_t spawnClock(const Frame& f, const PlayerHolder& holder) const;  // frames since the slot could spawn
};
