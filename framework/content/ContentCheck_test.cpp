/*
 * Runs the checks on a folder of faulty sheets and compares the complete list of messages, then
 * expects none for the game's real sheets and variants. The first case pins down wording, line
 * numbers and order, so a new check or a changed order of checks shows up there. The second reads
 * content/ by a relative path, and fails when a sheet is wrong even if the code is right.
 */
#include "framework/content/ContentCheck.h"

#include <doctest/doctest.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>

TEST_CASE("Mistakes in sheets are named with file, line and column") {
  std::string folder = std::filesystem::temp_directory_path() / ("check" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  auto write = [&](const char* name, const char* text) { std::ofstream(folder + "/" + name + ".json") << text; };
  // No sheet names its class here, so the sheet's own name serves as one. That is why Odd ends in
  // "there is no class Odd".
  write(
      "ConfigurationsData",
      R"({"configurationList": [{"name": "WeaponLevels"}, {"name": "WeaponUpgrades"}, {"name": "MessagesConfig"}, {"name": "TrophyRoad"}, {"name": "ClanWarSettings"}, {"name": "StringConstants"}, {"name": "Odd"}], "includedConfigs": {}})");
  // XP gives two messages, as an unknown column and as the missing Xp.
  write("WeaponLevels", R"([["Level","XP"],["int","int"],["1.5","5"],["2"]])");
  write("WeaponUpgrades",
        R"([["UpgradeType","UpgradeValue","Chance"],["string","int","float"],["aim","1","5"],["aim","1","6"]])");
  // The needed name claimedRewardsExpiration is the tail of unclaimedRewardsExpiration, so this
  // also shows that whole names are compared.
  write("MessagesConfig",
        R"([["Id","Value"],["string","int"],["unclaimedRewardsExpiration","1"],["messageExpiration","1"]])");
  write("TrophyRoad", R"([["Trophies","Reward","Highlight","Number"],["int","json","bool","int"],
      ["-10","{}","False","0"],["15","{}","False","1"],["20","{}","False","1"]])");
  write("ClanWarSettings", R"([["Level","Size","Rewards"],["int","int","string"],["1","6","[]"]])");
  write("StringConstants", R"([["Variable","Value"],["string","string"],
      ["List","[1, 2]"],["Crate","crate-wood"],["Unclosed","[1, 2"],["Unopened","1, 2]"]])");
  // Just one unlisted file, since the order in which a directory is read isn't fixed.
  write("Forgotten", "[]");
  auto mistakes = checkSheets(folder);
  std::filesystem::remove_all(folder);
  // Cuts the folder off the front, as its name changes with each process. In a text without a
  // slash, rfind gives npos, and npos + 1 is 0, so nothing is cut.
  for (std::string& mistake : mistakes) mistake.erase(0, mistake.rfind('/') + 1);
  CHECK(mistakes ==
        std::vector<std::string>{
            "WeaponLevels.json:3: Level: '1.5' is not a whole number",
            "WeaponLevels.json:1: XP: the table has no such column", "WeaponLevels.json:1: Xp: is missing",
            "WeaponLevels.json:4: 1 cells for 2 columns",
            "WeaponUpgrades.json:2: Chance: the column's type is int, not float",
            "WeaponUpgrades.json:4: UpgradeType: a row of that name stands above, and only one of them counts",
            "MessagesConfig.json:1: Id: there is no row claimedRewardsExpiration",
            "TrophyRoad.json:5: Number: a row above has 1, too: 2 is free",
            "TrophyRoad.json:3: Trophies: -10 must be 0 or more",
            "ClanWarSettings.json:1: needs 6 rows, one for each division",
            "StringConstants.json:5: Value: '[1, 2' is not a JSON document",
            "StringConstants.json:6: Value: '1, 2]' is not a JSON document",
            "ConfigurationsData.json: Odd: there is no class Odd",
            "Forgotten.json: ConfigurationsData.json doesn't list it"});
}

TEST_CASE("The game's own sheets have no mistakes") {
  CHECK(checkSheets("content/Configurations") == std::vector<std::string>{});
  CHECK(checkVariants("content/Configurations", "content/variants") == std::vector<std::string>{});
}
