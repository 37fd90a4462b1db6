#include "game/match/builders/MatchSheets.h"

#include <algorithm>

bool isMatchSheet(std::string_view sheet) {
  static constexpr std::string_view FAMILIES[] = {"Boss", "Bots", "Hero", "Weapon", "wa"};
  static constexpr std::string_view OTHERS[] = {"AmbushZombies",
                                                "Assaulter",
                                                "BattleModifiers",
                                                "Boosters",
                                                "BotGroups",
                                                "GameModes",
                                                "GameplayConstants",
                                                "Grenadier",
                                                "ItemSpawns",
                                                "LevelSettings",
                                                "MatchmakingConstants",
                                                "Mortar",
                                                "ScavengeSpawnChances",
                                                "Sniper",
                                                "VehicleConstants",
                                                "WinStreak",
                                                "Zombies"};
  return std::ranges::any_of(FAMILIES, [&](std::string_view family) { return sheet.starts_with(family); }) ||
         std::ranges::find(OTHERS, sheet) != std::end(OTHERS);
}
