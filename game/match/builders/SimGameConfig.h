#pragma once
// The numbers of a match: a RuntimeConfig filled from the tables. What no table knows stands in
// content/Definitions/SimGameConfig.json, under the names of the fields.

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/ProgressTables.h"
#include "game/heroes/roster/HeroPath.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"

class GameModeSetting;
class NpcsAssetCreator;

// How strong the match's players are: NPCs and the hero boss get stronger with them.
struct MatchStrength {
  int slotLevel = 0;  // of their gear, on average
  int slotQuality = 0;
  int heroLevel = 1;
  int playedBattles = 0;
  bool isFirstBattle = false;
};

class SimGameConfig {
 public:
  explicit SimGameConfig(const std::string& definitions);

  // What drops items, besides NPCs: the beginning of its rows in ItemSpawns, and where a match has its chances.
  static constexpr std::pair<const char*, ItemDropChances RuntimeConfig::*> DROPS[] = {
      {"BigCrate", &RuntimeConfig::bigCrateProbabilities},
      {"SmallCrate", &RuntimeConfig::smallCrateProbabilities},
      {"AutospawnMap", &RuntimeConfig::fullSpawnProbabilities},
      {"AutospawnPoints", &RuntimeConfig::itemSpawnProbabilities},
      {"PlayerDie", &RuntimeConfig::playerDropProbabilities},
      {"HeroBoss", &RuntimeConfig::heroBossDrops}};

  RuntimeConfig runtimeConfig;
  std::unique_ptr<SimulationConfig> simulationConfig;  // null once the match has taken it

  void SetFromConfigs(const GameModeSetting& mode, const NpcsAssetCreator& npcs, ConfigurationsModule& tables,
                      const MatchStrength& strength, RandomSession& random);

  // Returns what can drop, from the table's row prefix + suffix, such as "PlayerDie" + "Raid" for players who die in
  // raids. The likelier an item is, the more often it is listed. Empty: the table has no such row.
  ItemDropChances ParseSpawnConfig(const ItemSpawns& table, std::string_view prefix, std::string_view suffix) const;
  uint16_t GetBaseValueForgadgetUpgrade(ConfigurationsModule& tables, GadgetUpgrades upgrade) const;

 private:
  void setDrops(const GameModeSetting& mode, const NpcsAssetCreator& npcs, ConfigurationsModule& tables);
  void setNpcs(ConfigurationsModule& tables, const MatchStrength& strength);
  void setCars(const GameModeSetting& mode, ConfigurationsModule& tables);
  void setRules(const GameModeSetting& mode, ConfigurationsModule& tables, const MatchStrength& strength);
  void setItems(const GameModeSetting& mode, ConfigurationsModule& tables);
  void setGadgets(ConfigurationsModule& tables);
};
