/*
 * Runs the check and the raising of versions on a small folder of sheets, through a first raise, a
 * change by hand, a second raise and a third with nothing to do. The steps build on each other, so
 * their order matters.
 */
#include "framework/content/SheetVersions.h"

#include <doctest/doctest.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include <iterator>

TEST_CASE("a sheet that was changed by hand is named until it has a new version, and so are those that are like it") {
  // The process id in the name keeps test runs that go on at the same time out of each other's
  // folders.
  const std::string folder = std::filesystem::temp_directory_path() / ("versions" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  // The stream is a temporary that closes at the end of the statement, so the text is on disk
  // before the next step reads it.
  const auto write = [&](const char* name, const char* text) { std::ofstream(folder + "/" + name + ".json") << text; };
  const auto list = [&] {
    std::ifstream file(folder + "/ConfigurationsData.json");
    return std::string(std::istreambuf_iterator<char>(file), {});
  };
  // No sheet has a checksum here, so the first raise gives all three version 7, one more than the
  // build's 6.
  write("ConfigurationsData", R"({"configurationList": [{"name": "WeaponLevels", "timestamp": 4},
      {"name": "FastLevels", "timestamp": 2, "class": "WeaponLevels"}, {"name": "WeaponUpgrades"}],
      "includedConfigs": {"timestamp": 6}})");
  write("WeaponLevels", R"([["Level", "Xp"], ["int", "int"], ["1", "7"]])");
  write("FastLevels", R"([["like WeaponLevels"]])");
  write("WeaponUpgrades", R"([["UpgradeType"], ["string"]])");
  raiseVersions(folder);
  CHECK(checkVersions(folder).empty());

  write("WeaponLevels", R"([["Level", "Xp"], ["int", "int"], ["1", "8"]])");
  // FastLevels is named along with WeaponLevels although its own file is the same, because its
  // cells come from WeaponLevels.
  CHECK(checkVersions(folder).size() == 2);
  raiseVersions(folder);
  CHECK(checkVersions(folder).empty());
  const ConfigurationsData data = ConfigurationsModule(folder).GetConfigurationsData();
  CHECK(data.includedConfigs.timestamp == 8);
  // The second raise moves the build from 7 to 8 and takes the two changed sheets along;
  // WeaponUpgrades stays at 7.
  CHECK(data.includedConfigs.configs ==
        std::map<std::string, int64_t>{{"WeaponLevels", 8}, {"FastLevels", 8}, {"WeaponUpgrades", 7}});

  const std::string before = list();
  raiseVersions(folder);
  CHECK(list() == before);
  std::filesystem::remove_all(folder);
}
