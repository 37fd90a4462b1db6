#pragma once
// Game modes, battle effects and boosters.

#include "framework/content/config/ConfigurationBase.h"

struct GameModesRow {
  COLUMN(std::string, Name);
  COLUMN(int32_t, Teams);
  COLUMN(int32_t, TeamSize);
  COLUMN(std::string, ParentMode);
  COLUMN(std::string, Role);
  COLUMN(int32_t, Offline);  // how many of a player's first battles in this mode are against bots alone
  COLUMN(std::vector<std::string>, Modifiers);
  COLUMN(std::vector<int32_t>, WinLosePlace);  // two places: the last that wins, the first that loses
  COLUMN(std::vector<std::string>, Maps);      // the server picks one for each day; the first is the default
  COLUMN(std::string, RewardSheet);
  COLUMN(JsonText, SpawnData);  // JSON: which zombies and mercenaries appear at which time
  COLUMN(bool, ShootPlayers);
  COLUMN(bool, ShowEnemyHp);
  COLUMN(Fixeds<2>, PlayerSpawnTimer);  // seconds to pick a place, seconds until heroes appear
  COLUMN(int32_t, BigCrate);            // items in a crate; below 0: the mode has no big crates
  COLUMN(int32_t, SmallCrate);
  COLUMN(Fixed, TakeItemTimeReduction);
  // Seconds between items at spawn points; seconds between items anywhere else; number of items anywhere else at the
  // start.
  COLUMN(Fixeds<3>, ItemSpawning);
  COLUMN(std::string, ItemChanceSuffix);
  COLUMN(std::string, BaseMode);
  COLUMN(JsonText, HeroBossSpawn);
  COLUMN(JsonText, SpecificData);
  COLUMN(std::string, NameLoc);
  COLUMN(std::string, TextureName);
  COLUMN(std::string, GuiColor);
  COLUMN(JsonText, HowToPlayData);
  // Bots that join while players gather. Count: how many join at once; Time: seconds until the next ones join. Each is
  // a range, from least to most.
  COLUMN(std::vector<int32_t>, BotInTeamSlowCount);
  COLUMN(std::vector<float>, BotInTeamSlowTime);
  COLUMN(std::vector<int32_t>, BotInTeamFastCount);
  COLUMN(std::vector<float>, BotInTeamFastTime);
  COLUMN(std::vector<int32_t>, EnemySlowCount);
  COLUMN(std::vector<float>, EnemySlowTime);
  COLUMN(std::vector<int32_t>, EnemyFastCount);
  COLUMN(std::vector<float>, EnemyFastTime);
};
struct GameModes : ConfigurationTable<GameModesRow> {};

struct BattleModifiersRow {
  COLUMN(std::string, ModifierId);  // name of a BattleEffect
  COLUMN(ValueList, Value);
  COLUMN(int32_t, Difficulty);
  COLUMN(std::string, Color);
};
struct BattleModifiers : ConfigurationTable<BattleModifiersRow> {};

struct BoostersRow {
  COLUMN(std::string, BoosterId);  // a BoosterType; StartWithWeaponUpgrade has one row for each upgrade
  COLUMN(int32_t, Type);           // 0: offensive; else defensive
  COLUMN(int32_t, Rarity);
  COLUMN(ValueList, Tier1);
  COLUMN(ValueList, Tier2);
  COLUMN(ValueList, Tier3);
  COLUMN(ValueList, Tier4);
  COLUMN(ValueList, Tier5);
  COLUMN(std::vector<std::string>, Heroes);  // heroes that can have the booster; empty: none
};
struct Boosters : ConfigurationTable<BoostersRow> {};

// One row for each rarity.
struct BoosterRarityConstantsRow {
  COLUMN(int32_t, Rarity);
  COLUMN(int32_t, AtomsScrappedCard);
  COLUMN(std::vector<int32_t>, AtomsToConvert);
  COLUMN(std::string, BuckForTier);
  COLUMN(std::string, AtomsForTier);
};
struct BoosterRarityConstants : ConfigurationTable<BoosterRarityConstantsRow> {};
