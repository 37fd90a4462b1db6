#pragma once
// Levels and what they give, and the items that turn up in a match.

#include "framework/content/config/ConfigurationBase.h"

struct PlayerLevelsRow {
  COLUMN(int32_t, Level);
  COLUMN(int64_t, Xp);  // total experience at which the player leaves the level
  COLUMN(JsonText, Reward);
};
struct PlayerLevels : ConfigurationTable<PlayerLevelsRow> {};

// Settings for each hero level.
struct LevelSettingsRow {
  COLUMN(int32_t, Level);
  COLUMN(int32_t, NPCBonus);  // percent by which zombies, mercenaries and others who aren't players are stronger
  COLUMN(int32_t, MaxAttachmentLevel);
};
struct LevelSettings : ConfigurationTable<LevelSettingsRow> {};

// The server stores the Numbers of the steps that a player has claimed. So a step never changes its Number, even when a
// new step is put between others.
struct TrophyRoadRow {
  COLUMN(int32_t, Trophies);
  COLUMN(Json, Reward);
  COLUMN(bool, Highlight);
  COLUMN(int32_t, Number);  // a new step takes the next free number
};
struct TrophyRoad : ConfigurationTable<TrophyRoadRow> {
  std::string_view numberColumn() const override { return "Number"; }
  int32_t GetModeUnlockTrophies(std::string_view unlockGroup) const;  // -1: no step unlocks it
};

std::vector<std::string> namesIn(std::string_view list);  // the names in a text such as "Deathmatch, Plunder"

struct ModeSlotsRow {
  COLUMN(int32_t, SlotID);
  COLUMN(std::string, UnlockGroup);  // "Default" is always open
  COLUMN(int32_t, RefreshDelay);
  COLUMN(std::string, Modes);
  std::vector<std::string> modes() const;
};
struct ModeSlots : ConfigurationTable<ModeSlotsRow> {
  static constexpr int AGAINST_THE_GAME = 1, AGAINST_PLAYERS = 2;  // ids of the slots between which newcomers choose
};

// Which items are dropped. A row is named by what drops them and by the mode, such as SmallCrateRaid; its numbers are
// weights.
struct ItemSpawnsRow {
  COLUMN(std::string, SpawnType);
  COLUMN(int32_t, Scrap);
  COLUMN(int32_t, Grenade);
  COLUMN(int32_t, Spiderling);
  COLUMN(int32_t, Turret);
  COLUMN(int32_t, ElectryTrap);
  COLUMN(int32_t, Mine);
  COLUMN(int32_t, HealingPole);
  COLUMN(int32_t, Shield);
  COLUMN(int32_t, InvisibilityPole);
  COLUMN(int32_t, Medkit);
  COLUMN(int32_t, Kevlar);
  COLUMN(int32_t, Nothing);
};
struct ItemSpawns : ConfigurationTable<ItemSpawnsRow> {};

// Tokens of the scavenger hunt. Three rows are settings: MaxOnMap, Prespawn and SpawnEvery (seconds). All other rows
// are chances out of 255 that a token is dropped; they are named after what drops it and the mode.
struct ScavengeSpawnChancesRow {
  COLUMN(std::string, FullId);
  COLUMN(int32_t, Chance);
};
struct ScavengeSpawnChances : ConfigurationTable<ScavengeSpawnChancesRow> {
  std::string_view neededRows() const override { return "MaxOnMap, Prespawn, SpawnEvery"; }
};
