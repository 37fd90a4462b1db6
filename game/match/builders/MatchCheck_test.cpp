#include "game/match/builders/MatchCheck.h"

#include <doctest/doctest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

TEST_CASE("The game's own content makes matches of every mode") {
  CHECK(checkMatches("content") == std::vector<std::string>{});
}

TEST_CASE("A name that one table takes from another must be there") {
  const struct {
    const char *sheet, *name, *misspelt, *mistake;
  } CASES[] = {
      {"BotGroups", "30:Fighter", "30:Fightr", "BotGroups, difficulty 3: "},
      {"BotGroups", "25:Legend", "25:Legnd", "BotGroups, difficulty 9: "},
      {"BotGroups", "40:Casual", "Casual", "BotGroups, difficulty 1: 'Casual' must be a chance"},
      {"Heroes", "{\\\"c\\\": 0, \\\"a\\\": 400}", "400", "PremiumWeapons: Mule needs a price"},
      {"ItemSpawns", "ZombieBossPlunder", "ZombieBosPlunder", "ItemSpawns: there is no row ZombieBossPlunder"},
      {"ItemSpawns", "BigCrateTournament", "BigCratTournament", "ItemSpawns: there is no row BigCrateTournament"},
      {"ModeSlots", "Group1", "Grup1", "ModeSlots, slot 3: no step of TrophyRoad unlocks Grup1"},
      {"Boosters", "Akira", "Akra", "Boosters, row MedkitBoost: there is no hero Akra"},
      {"Heroes", "GadgetSlowEnemy", "GadgetSlowEnmy", "FtueBooster: there is no booster GadgetSlowEnmy"},
      {"BossZoe", "DoubleDamage", "DobleDamage", "BossZoe, row Boosters: there is no booster DobleDamage"},
      {"WeaponUpgrades", "\"mag", "\"magg", "WeaponUpgrades: weapons have no magg"},
      {"StringConstants", "\"Deathmatch", "\"Deathmach", "FTUEBattlesPvP: there is no mode 'Deathmach'"},
      {"GameModes", "runners", "runers", "AmbushZombies has no wave with the tag runers"}};
  const fs::path folder = fs::temp_directory_path() / ("matches" + std::to_string(getpid()));
  fs::create_directories(folder);
  fs::copy("content/Configurations", folder / "Configurations", fs::copy_options::recursive);
  for (const char* other : {"Definitions", "maps"})
    fs::create_directory_symlink(fs::absolute("content") / other, folder / other);
  for (const auto& [sheet, name, misspelt, mistake] : CASES) {
    const fs::path file = folder / "Configurations" / (std::string(sheet) + ".json");
    std::string text(fs::file_size(file), ' ');
    std::ifstream(file).read(text.data(), std::streamsize(text.size()));
    text.replace(text.find(name), std::string_view(name).size(), misspelt);
    std::ofstream(file) << text;
  }
  const std::vector<std::string> mistakes = checkMatches(folder);
  fs::remove_all(folder);
  for (const auto& [sheet, name, misspelt, mistake] : CASES) {
    CAPTURE(std::string(mistake));
    CHECK(std::ranges::any_of(mistakes, [&](const std::string& told) { return told.find(mistake) != told.npos; }));
  }
}
