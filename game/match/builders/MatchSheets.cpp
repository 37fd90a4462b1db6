#include "game/match/builders/MatchSheets.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

#include "lockstep/streams/Crc64.h"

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

uint64_t checksumOfMatchFiles(const std::string& content) {
  namespace fs = std::filesystem;
  std::vector<fs::path> files;
  for (const char* folder : {"maps", "behaviours", "Definitions"})
    for (const auto& file : fs::directory_iterator(fs::path(content) / folder))
      // A map's scene is left out: it is only what the map looks like.
      if (file.is_regular_file() && file.path().extension() != ".scene") files.push_back(file.path());
  std::ranges::sort(files);
  uint64_t sum = 0;
  for (const fs::path& path : files) {
    std::ifstream file(path, std::ios::binary);
    const std::string name = path.filename().string(), text(std::istreambuf_iterator<char>(file), {});
    sum = crc64(crc64(sum, name.data(), name.size()), text.data(), text.size());
  }
  return sum;
}
