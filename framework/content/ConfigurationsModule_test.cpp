/*
 * Writes small sheets to a temporary folder, loads them through a ConfigurationsModule or
 * readSheet, and checks the rows, the returned mistakes and the error texts. Folder supplies the
 * files. Errors collects what contentlog reports while it lives, so the place where a test
 * declares it decides which reports the test sees. One case fills a table directly, without a
 * file. The last case works on the game's real sheets by a relative path, so the tests must run
 * from the directory that holds content/.
 */
#include "framework/content/ConfigurationsModule.h"

#include <doctest/doctest.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/HeroStatTables.h"
#include "framework/content/tables/WeaponTables.h"

namespace {
// The process id keeps apart test programs that run at the same time. The tests of one process
// share the path, so the destructor must clear it before the next test; it does so even when a
// REQUIRE ends a test early.
struct Folder {
  std::string path = std::filesystem::temp_directory_path() / ("tables" + std::to_string(getpid()));
  Folder() { std::filesystem::create_directories(path); }
  ~Folder() { std::filesystem::remove_all(path); }
  void write(const char* name, const char* text) { std::ofstream(path + "/" + name + ".json") << text; }
};

struct Errors {
  // Stands before `listener`, so that it exists before the first report can arrive and outlives
  // the listener. The lambda keeps `this`, so an Errors must stay where it was made.
  std::vector<std::string> all;
  contentlog::Listener listener{[this](const std::string& text) { all.push_back(text); }};
};
}  // namespace

TEST_CASE("A sheet becomes a table; a newer one replaces its rows only when all of them read") {
  Folder folder;
  folder.write(
      "ConfigurationsData",
      R"({"configurationList": [{"name": "WeaponLevels", "timestamp": 7}, {"name": "Absent", "class": "WeaponLevels"}],
                                         "includedConfigs": {"version": "1.2", "timestamp": 9}})");
  folder.write("WeaponLevels", R"([["Level","Xp"],["int","int"],["1","100"],["2"],["3","300"]])");
  Errors errors;
  ConfigurationsModule module(folder.path);
  // The JSON above gives no configs: the module fills them in from the timestamps of
  // configurationList.
  CHECK(module.GetConfigurationsData().includedConfigs.configs.at("WeaponLevels") == 7);

  auto* levels = module.GetConfig<WeaponLevels>("WeaponLevels");
  REQUIRE(levels);
  // The same address shows that the second request doesn't make another table. The next line asks
  // for a class that the table doesn't have, and the dynamic_cast gives null.
  CHECK(module.GetConfig<WeaponLevels>("WeaponLevels") == levels);
  CHECK(module.GetConfig<WeaponUpgrades>("WeaponLevels") == nullptr);
  REQUIRE(levels->rows.size() == 3);
  CHECK(levels->rows[1].Xp == 100);  // a line that ends early takes the missing cells from the line before
  CHECK(errors.all.empty());

  CHECK(module.GetConfig<WeaponLevels>("Absent") == nullptr);
  CHECK(module.GetConfig<WeaponLevels>("Unlisted") == nullptr);
  // The two lookups add one report between them: a sheet that is listed without a file and one
  // that isn't listed are not treated alike.
  CHECK(errors.all.size() == 1);

  // Two mistakes: "many" is no number, and the last line has three cells for two columns. The line
  // for level 1 is fine by itself, yet its Xp stays 100 and doesn't become 5.
  auto mistakes =
      module.UpdateConfiguration("WeaponLevels", {{"Level", "Xp"}, {}, {"1", "5"}, {"2", "many"}, {"3", "4", "5"}});
  CHECK(mistakes.size() == 2);
  CHECK(levels->rows[0].Xp == 100);
  // An unknown column alone doesn't refuse the sheet. Three rows shrink to one, and `levels` still
  // points to the table, since the rows are replaced within it.
  module.UpdateConfiguration("WeaponLevels", {{"Level", "Unknown"}, {}, {"8", "5"}});
  REQUIRE(levels->rows.size() == 1);
  CHECK(levels->rows[0].Level == 8);
  CHECK(levels->rows[0].Xp == 100);  // the new sheet lacks the column, so the old value stays
}

TEST_CASE("A missing table is reported and empty, a hero's too") {
  Folder folder;
  folder.write("ConfigurationsData", R"({"configurationList": [], "includedConfigs": {}})");
  ConfigurationsModule module(folder.path);
  // Made after the module, so only what the two calls of need() report is collected.
  Errors errors;
  CHECK(module.need<WeaponLevels>().rows.empty());
  CHECK(module.need<HeroTable>("HeroNobody").rows.empty());
  CHECK(errors.all == std::vector<std::string>{"#Configs# there is no table WeaponLevels of the wanted class",
                                               "#Configs# there is no table HeroNobody of the wanted class"});
}

TEST_CASE("A file that is no sheet says where it isn't") {
  Folder folder;
  // Each case fails one level deeper: the document, a line, a cell. The last two name the line,
  // counted from 1.
  const struct {
    const char *text, *mistake;
  } CASES[] = {{R"({"rows": []})", "isn't an array of lines"},
               {R"([["Level"], ["int"], {"Level": "1"}])", "line 3 isn't an array of texts"},
               {R"([["Level", "Xp"], ["int", "int"], ["1", 100]])", "line 3: 100 needs quotes"}};
  for (const auto& [text, mistake] : CASES) {
    folder.write("Levels", text);
    std::string error;
    const std::string path = folder.path + "/Levels.json";
    CHECK_FALSE(readSheet(path, error));
    CHECK(error == path + ": " + mistake);
  }
}

TEST_CASE("A sheet that is like another says only what differs") {
  Folder folder;
  folder.write("Bots", R"([["ID", "Aim", "Hp"], ["string", "int", "int"], ["Rookie", "1", "10"], ["Ace", "5", "50"]])");
  folder.write("Duel", R"([["like Bots"], ["ID", "Hp"], ["string", "int"], ["Ace", "70"], ["Boss", "900"]])");
  folder.write("Night", R"([["like Duel"]])");
  std::string error;
  // Ace takes Hp 70 from Duel and keeps Aim 5 from Bots. Boss is new and Duel has no column Aim,
  // so that cell is empty. Night adds nothing to Duel and gets the same sheet in two steps.
  const Sheet whole{
      {"ID", "Aim", "Hp"}, {"string", "int", "int"}, {"Rookie", "1", "10"}, {"Ace", "5", "70"}, {"Boss", "", "900"}};
  for (const char* name : {"Duel", "Night"}) CHECK(readSheet(folder.path + "/" + name + ".json", error) == whole);

  // The message starts with the file at fault, which for "like Nobody" is Nobody.json and not
  // Odd.json. HP and Hp count as different columns.
  const struct {
    const char *text, *mistake;
  } CASES[] = {{R"([["like Odd"]])", "Odd.json: is like itself"},
               {R"([["like Nobody"]])", "Nobody.json: can't be read"},
               {R"([["like Bots"], ["ID", "HP"], ["string", "int"]])", "Odd.json: Bots has no column HP"},
               {R"([["like Bots"], ["Hp"], ["int"], ["70"]])", "Odd.json: the first column must be ID"}};
  for (const auto& [text, mistake] : CASES) {
    folder.write("Odd", text);
    error.clear();
    CHECK_FALSE(readSheet(folder.path + "/Odd.json", error));
    CHECK(error == folder.path + "/" + mistake);
  }
}

TEST_CASE("Rows are found by name and by number, the first one of a name") {
  VehicleConstants table;
  // The reports expected below name the table by this.
  table.sheetId = "VehicleConstants";
  table.Fill({{"ID", "Value"},
              {},
              {"vehicleExplodeDamage", "300"},
              {"vehicleHp", "1"},
              {"vehicleHp", "2"},
              {"own", "x"},
              {"vehicleMaxSpeed", "7"}});
  using Ids = VehicleConstants::Ids;
  CHECK(table.value<uint16_t>(Ids::vehicleHp) == 1);
  CHECK(table.GetRow("VehicleHp") == nullptr);
  CHECK(table.GetRow("own")->Value == "x");
  CHECK(table.GetRow(Ids::vehicleCollisionDamage) == nullptr);
  CHECK(table.value<Fixed>(Ids::vehicleMaxSpeed) == Fixed(7));

  // The column is found as "value" although it is called Value, while the row "VehicleHp" above
  // wasn't found for vehicleHp. The new text goes to the first vehicleHp, the one that value()
  // reads.
  table.OverrideValue("value", "vehicleHp", "5000");
  CHECK(table.value<uint16_t>(Ids::vehicleHp) == 5000);

  Errors errors;
  // An unknown column, an absent row and a text that is no number each give a report and no
  // exception.
  table.OverrideValue("Price", "vehicleHp", "5000");
  CHECK(table.value<uint16_t>(Ids::vehicleCollisionDamage) == 0);
  table.value<int32_t>("own");
  CHECK(errors.all ==
        std::vector<std::string>{"Please check if config VehicleConstants has column Price and row vehicleHp",
                                 "VehicleConstants has no row vehicleCollisionDamage",
                                 "VehicleConstants, row own: 'x' is not a whole number"});
}

TEST_CASE("No sheet that a server sends can harm a table") {
  Errors errors;
  // One module serves all rounds, so each odd sheet meets the state that the one before it left
  // behind.
  ConfigurationsModule tables("content/Configurations");
  for (const auto& config : tables.GetConfigurationsData().configurationList) {
    std::string error;
    Sheet sheet = readSheet(tables.pathOf(config.name), error).value();
    for (size_t column = 0; column < sheet[0].size(); column++)
      for (const char* cell :
           {"", "-1", "99999999999", "2000000000", "x", "[]", "[1,", "{}", "[-5, {}]", "null", ":|", "a:[1"}) {
        Sheet odd = sheet;
        for (size_t line = 2; line < odd.size(); line++)
          if (column < odd[line].size()) odd[line][column] = cell;
        // The returned mistakes don't matter here: the call only has to come back without a crash
        // or an exception.
        tables.UpdateConfiguration(config.name, odd);
      }
    for (const Sheet& none : {Sheet{}, Sheet{sheet[0]}, Sheet{sheet[0], {}}, Sheet{{}, {}, {}}})
      tables.UpdateConfiguration(config.name, none);
    CHECK(tables.GetConfig<ConfigurationBase>(config.name)->rowCount() <= sheet.size());
    // After all odd sheets, the proper one must still read without a mistake.
    CHECK(tables.UpdateConfiguration(config.name, sheet).empty());
  }
}
