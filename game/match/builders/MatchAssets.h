#pragma once
// What a match reads and never changes, built from the tables: weapons, their upgrades, boosters, effects and bots.
// Mistakes in the tables are reported, and the build goes on with zeros.

#include "framework/content/tables/BotTables.h"
#include "game/heroes/roster/BotForGame.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/WeaponUpgradeDefinition.h"
#include "simulation/model/BotDifficulties.h"
#include "simulation/model/SimulationConfig.h"

std::unique_ptr<WeaponDefinition> makeWeaponDefinition(ConfigurationsModule& tables, const WeaponCatalogue& weapons);
std::unique_ptr<WeaponUpgradeDefinition> makeWeaponUpgrades(ConfigurationsModule& tables);
std::unique_ptr<BoosterConfigs> makeBoosterConfigs(ConfigurationsModule& tables);
std::unique_ptr<BattleEffectsConfig> makeBattleEffects(ConfigurationsModule& tables);

// The kinds of bots that a match may have. Both lists have the same order.
struct BotKinds {
  std::vector<BotDifficultyEngine> engineDatas;
  std::vector<BotDifficultyDefinition> difficultities;

  // If the lists have this kind already, only its weight is set.
  void Add(const BotsRow& row, int32_t probability, bool isPrimary);
};
