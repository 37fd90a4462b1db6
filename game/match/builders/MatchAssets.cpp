/*
 * Turns rows of the content tables into the assets that a match reads. Each make function creates
 * its asset through newAsset, fills it from one or more tables and hands it to the caller. Weapons
 * come from the catalogue, which has already joined each table row with its weapon type. Bots are
 * gathered one kind at a time by BotKinds::Add, which keeps an engine record and a difficulty
 * record under the same index. Several lists are addressed by position, so the order in which they
 * are filled matters.
 */
#include "game/match/builders/MatchAssets.h"

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/HeroStatTables.h"
#include "framework/content/tables/ModeTables.h"
#include "game/heroes/roster/BoosterCatalogue.h"
#include "simulation/enums/BattleEffect.h"

// Gives the asset the constant ID of its type and its path, so that the make functions only have
// to fill in the content.
template <class T> static std::unique_ptr<T> newAsset(const char* path) {
  auto asset = std::make_unique<T>();
  asset->Id = T::ID;
  asset->path = path;
  return asset;
}

// Joins two sources: numbers for balance come from the table row, while the batch size, shoot
// height and offsets come from the weapon type. createAttack chooses the object by weapon type,
// and only fields that all attacks share are set here.
static std::unique_ptr<WeaponAttack> makeAttack(const WeaponConcreteTier& weapon) {
  const WeaponsDefinitionRow& row = weapon.configRow;
  auto attack = WeaponDefinition::createAttack(weapon.type.weaponType);
  attack->weaponIndex = weapon.configIndex;
  attack->weaponType = weapon.type.weaponType;
  attack->bulletsInBatch = weapon.type.batchSize;
  // The casts in this block don't check the range. The table has to stay within the target types:
  // 0 to 255 for DamageUpgrade, for example.
  attack->baseDamage = uint16_t(row.Damage);
  attack->damageUpgradePercent = uint8_t(row.DamageUpgrade);
  attack->baseMagazineSize = int16_t(row.MagazineSize);
  attack->ammoAddPerUpgrade = uint16_t(row.MagazineExpand);
  attack->reloadTime = row.ReloadTime;
  attack->reloadTimeUpgrade = uint8_t(row.ReloadingUpgrade);
  attack->shootRange = row.ShootRange;
  attack->bulletSpeed = row.BulletSpeed;
  attack->overshoot = row.Overshoot;
  attack->runSpeedFactor = row.RunSpeed;
  attack->moveAndAimSpeedFactor = row.RunAndShootSpeed;
  attack->toFirstShoot = row.FirstShootTime;
  attack->timeToShoot = row.ShootTime;
  attack->rateOfFireBoost = uint8_t(row.ShootTimeUpgrade);
  attack->missAngleNoUpgraded = row.MissAngle.min;
  attack->missAngleFullUpgraded = row.MissAngle.max;
  attack->shootHeight = weapon.type.shootH;
  attack->bulletOffset = weapon.type.bulletOffset;
  attack->secondaryBulletOffset = weapon.type.secondaryBulletOffset;
  attack->aimAngleOffset = weapon.type.angleOffset;
  // Stops at the end of the shorter list. Surplus numbers in the row are ignored, and slots
  // without a number keep their initial value.
  for (size_t i = 0; i < attack->maxUpgrades.size() && i < row.MaxUpgrades.size(); i++)
    attack->maxUpgrades[i] = int8_t(row.MaxUpgrades[i]);
  return attack;
}

std::unique_ptr<WeaponDefinition> makeWeaponDefinition(ConfigurationsModule& tables, const WeaponCatalogue& weapons) {
  auto definition = newAsset<WeaponDefinition>("weaponConfigs");
  definition->bulletData = weapons.bulletData;
  definition->rocketData = weapons.rocketData;
  definition->grenadeData = weapons.grenadeData;
  definition->punchFist = weapons.punchFist;
  // The attacks are later looked up by the weapon's configIndex, so they must be added in the
  // order of the catalogue, with none left out.
  for (const WeaponConcreteTier& weapon : weapons.allWeapons) definition->weaponAttacks.push_back(makeAttack(weapon));

  const auto& sarah = tables.need<HeroSarah>();
  const auto& tommy = tables.need<HeroTommy>();
  const auto& constants = tables.need<GameplayConstants>();
  // Each entry is a bullet speed and an overshoot, and here only the position tells whose: Sarah's
  // drone, Tommy's turret, then the turret of the gameplay constants.
  definition->specialAttackShoot = {
      {sarah.value<Fixed>(HeroSarah::Ids::DroneBulletSpeed), sarah.value<Fixed>(HeroSarah::Ids::DroneOvershoot)},
      {tommy.value<Fixed>(HeroTommy::Ids::TurretBulletSpeed), tommy.value<Fixed>(HeroTommy::Ids::TurretOvershoot)},
      {constants.value<Fixed>(GameplayConstants::Ids::TurretBulletSpeed),
       constants.value<Fixed>(GameplayConstants::Ids::TurretOvershoot)}};
  return definition;
}

// Scales the chances, sorts the upgrades from likely to unlikely and works out how many points
// make one percent. Chances of 10, 30 and 20 become 3000, 9000 and 6000, in all 18000, so one
// percent is 180 points.
std::unique_ptr<WeaponUpgradeDefinition> makeWeaponUpgrades(ConfigurationsModule& tables) {
  constexpr int32_t WEIGHT_OF_CHANCE = 300;
  auto upgrades = newAsset<WeaponUpgradeDefinition>("weaponUpgrades");
  for (const WeaponLevelsRow& row : tables.need<WeaponLevels>().rows) upgrades->xpToLevelUp.push_back(uint16_t(row.Xp));
  int32_t sum = 0;
  for (const WeaponUpgradesRow& row : tables.need<WeaponUpgrades>().rows) {
    upgrades->possibless.push_back({WeaponUpgrade(WeaponUpgradeFromString(row.UpgradeType)), int8_t(row.UpgradeValue),
                                    row.Chance * WEIGHT_OF_CHANCE});
    sum += row.Chance * WEIGHT_OF_CHANCE;
  }
  // Equally likely upgrades stay in the order of the table: all participants must draw the same.
  std::stable_sort(upgrades->possibless.begin(), upgrades->possibless.end(),
                   [](auto& a, auto& b) { return a.chance > b.chance; });
  // The sum is a multiple of 300, so this division leaves no remainder. An empty table gives 0.
  upgrades->pointsToPercent = sum / 100;

  using Ids = GameplayConstants::Ids;
  const auto& constants = tables.need<GameplayConstants>();
  constants.read(Ids::WeaponXpKillNPC, upgrades->npcXp).read(Ids::WeaponXpKillPlayer, upgrades->playerXp);
  constants.read(Ids::WeaponXpKillZombie, upgrades->zombieXp).read(Ids::WeaponAutopickUpgrade, upgrades->autopickDelay);
  return upgrades;
}

std::unique_ptr<BoosterConfigs> makeBoosterConfigs(ConfigurationsModule& tables) {
  auto configs = newAsset<BoosterConfigs>("boosterConfigs");
  const auto& table = tables.need<Boosters>();
  // Starts at 1, so the member with value 0 gets no data. Counting up to memberCount needs an enum
  // whose values have no gaps.
  for (int type = 1; type < memberCount<BoosterType>(); type++) {
    // Only this booster has a row for each weapon upgrade. The others have a single row, stored as
    // variant 0.
    int variants = BoosterType(type) == BoosterType::StartWithWeaponUpgrade ? memberCount<WeaponUpgrade>() : 1;
    for (int variant = 0; variant < variants; variant++) {
      std::string id = BoosterCatalogue::CreateBoosterFullId(BoosterType(type), uint8_t(variant));
      const BoostersRow* row = table.GetRow(id);
      if (!row) contentlog::error("NULL row for " + id);
      else
        configs->SetData(BoosterType(type), uint8_t(variant),
                         {row->Tier1, row->Tier2, row->Tier3, row->Tier4, row->Tier5});
    }
  }
  return configs;
}

std::unique_ptr<BattleEffectsConfig> makeBattleEffects(ConfigurationsModule& tables) {
  auto effects = newAsset<BattleEffectsConfig>("battleEffectsConfig");
  const auto& table = tables.need<BattleModifiers>();
  for (int effect = 1; effect < memberCount<BattleEffect>(); effect++) {
    std::string name(nameOf(BattleEffect(effect)));
    // The ID of the row must be the name of the enum member. An effect without a row is left
    // unset, with a warning rather than the error that a missing booster causes.
    if (const BattleModifiersRow* row = table.GetRow(name)) effects->SetData(BattleEffect(effect), row->Value);
    else contentlog::warning("#BATTLE_EFFECTS# missing config row for " + name);
  }
  return effects;
}

static BotDifficultyDefinition makeDifficulty(const BotsRow& row) {
  BotDifficultyDefinition d;
  d.shootReactionTimeMin = row.ShootReaction.min;
  d.shootReactionTimeMax = row.ShootReaction.max;
  d.abilityReactionTimeMin = row.AbilityReaction.min;
  d.abilityReactionTimeMax = row.AbilityReaction.max;
  d.reviveReactionTimeMin = row.ReviveCheckTime.min;
  d.reviveReactionTimeMax = row.ReviveCheckTime.max;
  auto [collectMin, collectMax] = TypeExtensions::GetMinmaxString(row.CollectNoNeed);
  // The two bounds are read one by one, so if just one can't be read, just that one falls back to
  // its default. Together the defaults give 1 to 99.
  if (!readCell(collectMin, d.collectNoNeededItemProbabilityMin)) d.collectNoNeededItemProbabilityMin = 1;
  if (!readCell(collectMax, d.collectNoNeededItemProbabilityMax)) d.collectNoNeededItemProbabilityMax = 99;
  d.checkCrateDistance = row.CrateDistance;
  d.hpFractToForceHeal = row.HPToHeal;
  d.aggresiveLiveLimit = row.AggresiveLive;
  d.activeSearchLiveLimit = row.ActiveSearchLive;
  d.itemIgnoringDurationMedian = row.ItemIgnorDuration;
  d.itemCollectingDurationMedian = row.ItemCollectDuration;
  d.lamaProbability = row.LamaStartProbability;
  d.lamaDurationMedian = row.LamaStateDuration;
  d.notLamaDurationMedian = row.NoLamaStateDuration;
  // The table counts 100 as unchanged, the match counts from 0: 120 becomes 20, and 80 becomes
  // -20.
  d.damageMod = row.DamageMod - 100;
  d.hpMod = row.HpMod - 100;
  d.SelfAwarenessHpLimit = row.SelfAwarenessHpLimit;
  d.SelfAwarenessGadgetHpLimit = row.SelfAwarenessGadgetHpLimit;
  d.AwarenessOfNearbyEnemies = row.AwarenessOfNearbyEnemies;
  d.FriendlyGadgetHpUsageLimit = row.FriendlyGadgetHpUsageLimit;
  d.ForceDashOnDangerProbability = row.ForceDashOnDangerProbability;
  d.TeamPlayProbability = row.TeamPlayProbability;
  d.AggressiveChasingProbability = row.AggressiveChasingProbability;
  d.SmartShieldUseProbability = row.SmartShieldUseProbability;
  d.PlayerAwarenessFactor = row.PlayerAwarenessFactor;
  d.NpcAwarenessFactor = row.NpcAwarenessFactor;
  d.ZombieAwarenessFactor = row.ZombieAwarenessFactor;
  d.UseVehicleProbability = row.UseVehicleProbability;
  d.MaxVehicleRidingTime = row.MaxVehicleDrivingSeconds;
  return d;
}

// Called once for each kind and use. The flag picks which of the two weights is set, so a kind can
// get both by two calls in either order. A second call with the same flag replaces the weight and
// doesn't add to it.
void BotKinds::Add(const BotsRow& row, int32_t probability, bool isPrimary) {
  auto weight = isPrimary ? &BotDifficultyEngine::probabilityFract : &BotDifficultyEngine::friendlyProbabilityFract;
  for (BotDifficultyEngine& known : engineDatas) {
    if (known.name != row.BotID) continue;
    known.*weight = probability;
    return;
  }
  BotDifficultyEngine engine;
  engine.name = row.BotID;
  engine.*weight = probability;
  engine.boosterChance = row.BoosterRarityChance;
  engine.boosterCount = row.BoosterRarityMax;
  engine.boosterType = row.BoosterType;
  engine.weaponChances = row.WeaponChance;
  engine.weaponAttachmentLvl = row.AttachmentSlotOffset;
  engine.weaponAttachmentQuality = row.AttachmentQuality;
  // The sum below needs two elements. A shorter list is reported and filled up with zeros, so the
  // bot still gets built.
  if (engine.boosterType.size() < 2) {
    contentlog::error("Bots, row " + row.BotID + ", BoosterType: two weights are needed");
    engine.boosterType.resize(2);
  }
  // Makes the weights cumulative, so that one draw can be compared with both: 30 and 70 become 30
  // and 100.
  engine.boosterType[1] += engine.boosterType[0];
  // Counts and chances are read in pairs, so the shorter list is padded with zeros to the length
  // of the other.
  size_t rarities = std::max(engine.boosterCount.size(), engine.boosterChance.size());
  engine.boosterCount.resize(rarities);
  engine.boosterChance.resize(rarities);
  // A negative count in the table means no limit.
  for (int32_t& count : engine.boosterCount)
    if (count < 0) count = INT32_MAX;
  // Both lists grow together, as an engine record and its difficulty belong together by index
  // alone.
  engineDatas.push_back(std::move(engine));
  difficultities.push_back(makeDifficulty(row));
}
