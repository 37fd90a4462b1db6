/*
 * Checks which design tables a client uses after downloads, restarts, lost or damaged files and a
 * change of variant. Most cases run a client and a server together through the fixture Tables; two
 * need no client and work on TableVariant directly. In the fixture, levels() tells by its number
 * of rows whether the server's large table is in use. guiText() tells the variant and version that
 * the client holds, with "base:0" as long as it has nothing saved from the server.
 */
#include <doctest/doctest.h>

#include "framework/content/tables/ShopTables.h"
#include "framework/content/tables/WeaponTables.h"
#include "framework/tables/TablesModule.h"
#include "game/requests/PlayerDataRequest.h"
#include "servers/gameserver/TableVariants.h"
#include "servers/gameserver/TestClient.h"

using namespace Corvane::Core;

namespace {
// A client whose build has one table, of one row; the server's has more rows.
struct Tables : TestClient {
  // Looked up at each call, because startClient() starts a new project and a reference kept from
  // before would belong to the old one.
  TablesModule& module() { return Project::current().container().get<TablesModule>(); }
  size_t levels() { return module().tables().GetConfig<WeaponLevels>("WeaponLevels")->rows.size(); }

  // FinishInitialization() loads the tables at once; otherwise that takes some frames. The login
  // comes last, as the new run needs a token from the server.
  void restart() {
    startClient();
    module().FinishInitialization();
    login();
  }
  // Returns whether the request succeeded. The handler cancels the error event, so a failure ends
  // up in the result. Without a variant, none is set and the client stays with the one it has.
  bool download(const std::string& variant = "") {
    Project::current().container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
        [](const ServerError& error) { error.Cancel(); });
    auto action = std::make_shared<QV::Meta::GetQuasarVolleyDataServerAction>(
        module(), Project::current().container().get<LocalizationModule>());
    if (!variant.empty()) action->setConfigsVariant(variant);
    return send(action)->isSuccess();
  }
};

// Builds the text that guiText() must show once the client has the newest tables of the variant,
// such as "base:" followed by the version.
std::string latest(const char* variant) {
  return std::string(variant) + ":" + std::to_string(TableVariant::find(variant)->version());
}

struct BuyCrate : ServerActionOf<DatabaseResultObject> {
  // The price is the text of the table's cell, so the server is told exactly what the player saw.
  explicit BuyCrate(const std::string& price) : ServerActionOf("purchaseCrate") {
    postData.set("slot", "CrateWood").set("count", 1).set("cost", price);
  }
};
}  // namespace

TEST_CASE_FIXTURE(Tables, "newer tables of the server are used at once, and by the next runs") {
  login();
  CHECK(levels() == 1);
  CHECK(download());
  size_t newer = levels();
  CHECK(newer > 1);
  CHECK(log.has("#Server# Received sheets: WeaponLevels: "));

  restart();
  CHECK(levels() == newer);
  CHECK(module().guiText() == latest("base"));
  CHECK(log.has("Loaded configs from cache: WeaponLevels"));
  // Forgets the lines of the first download, so that the check after the next one proves that the
  // sheet wasn't sent again.
  log.lines.clear();
  CHECK(download());
  CHECK_FALSE(log.has("WeaponLevels"));

  // A damaged file: the client uses its build's tables until the server has sent them again.
  for (auto& file : std::filesystem::directory_iterator(folder.path / "data/Configurations"))
    std::filesystem::resize_file(file, 9);
  restart();
  CHECK(levels() == 1);
  CHECK(download());
  CHECK(levels() == newer);

  // With another server, the client doesn't use the tables that the first one sent.
  std::string project = folder.read("Project.template");
  // Replaces just the five letters of "Local" in the line of the ServerEnviroment, which gives the
  // client's environment another name.
  folder.write("Project.template", project.replace(project.find("Local Server"), 5, "Other"));
  restart();
  CHECK(levels() == 1);
  CHECK(module().guiText() == "base:0");
  CHECK(download());
  CHECK(levels() == newer);
}

TEST_CASE_FIXTURE(Tables, "a client that asks for a variant gets its tables, pays their prices, and finds back") {
  // Puts CrateShop into the client's build in place of WeaponLevels, with the same file that the
  // server uses. So the client knows the price of the base tables before it downloads anything.
  folder.write(
      "Configurations/ConfigurationsData.json",
      R"({"configurationList": [{"name": "CrateShop", "timestamp": 1}], "includedConfigs": {"version": "1.0.0", "timestamp": 1, "environment": "Local"}})");
  std::filesystem::copy("content/Configurations/CrateShop.json", folder.path / "Configurations/CrateShop.json");
  restart();
  // The player sees this price, and the server takes it.
  auto priceIs = [&](int gold) {
    // Must match the cell to the letter, blanks included, because the comparison is one of text.
    const std::string price = R"({"c": 0, "a": )" + std::to_string(gold) + "}";
    CHECK(module().tables().GetConfig<CrateShop>("CrateShop")->GetRow("CrateWood")->MainCost.text == price);
    return send<BuyCrate>(price)->isSuccess();
  };
  CHECK(priceIs(60));
  CHECK(download("B"));
  CHECK(priceIs(50));
  restart();
  log.lines.clear();
  // An unknown name changes nothing: the client stays with B, and no sheet is sent, as it already
  // has the newest.
  CHECK(download("no such variant"));
  CHECK(module().guiText() == latest("B"));
  CHECK_FALSE(log.has("CrateShop"));
  CHECK(priceIs(50));
  // To leave a variant, "base" has to be asked for by name. The restart shows that this choice was
  // saved too.
  CHECK(download("base"));
  restart();
  CHECK(priceIs(60));
}

TEST_CASE("a sheet that was changed by hand has another version, until it is as it was") {
  TableVariant changed("");
  std::string error;
  const Sheet former = *readSheet(changed.tables.pathOf("CrateShop"), error);
  // The version of the one sheet and that of all sheets together, as both must change and both
  // must come back.
  const auto version = [&] {
    return std::pair(changed.versionOf(*changed.tables.GetConfigurationsData().find("CrateShop")), changed.version());
  };
  const auto before = version();
  Sheet dearer = former;
  // The third cell of the last row gets another price. A single cell is enough to change the
  // checksum.
  dearer.back()[2] = R"({"c": 3, "a": 250})";
  changed.tables.UpdateConfiguration("CrateShop", dearer);
  CHECK(version().first != before.first);
  CHECK(version().second != before.second);
  // The number comes from the content alone, so the former content brings back the former number
  // and not a third one.
  changed.tables.UpdateConfiguration("CrateShop", former);
  CHECK(version() == before);
}

TEST_CASE("players of a variant hear of newer tables, though those of the variant are the same") {
  const TestFolder folder;
  std::filesystem::copy("content/Configurations", folder.path);
  auto list = nlohmann::json::parse(folder.read("ConfigurationsData.json"));
  // Only the number of the whole import changes. The sheets themselves are the same as before.
  list["includedConfigs"]["timestamp"] = 1000;
  folder.write("ConfigurationsData.json", list.dump());
  TableVariant variant("content/variants/B");
  const int64_t before = variant.version();
  std::string error;
  // New tables come without the variant's own sheet, so it is put over them again. pathOf() still
  // leads to the variant's folder, because the names of its own sheets are kept apart from the
  // tables.
  variant.tables = ConfigurationsModule(folder.path);
  variant.tables.UpdateConfiguration("CrateShop", *readSheet(variant.pathOf("CrateShop"), error));
  CHECK(variant.version() != before);
}

TEST_CASE_FIXTURE(Tables, "whoever has tables of a state that the server doesn't know gets all of them") {
  login();
  CHECK(download());
  const std::string known = module().guiText();
  const Sheet former{{"Level", "Xp"}, {"int", "int"}, {"1", "8"}};
  // The server knows neither version. Versions from 1'000'000'000 on belong to tables changed by hand, lower ones to
  // imported tables.
  for (const int64_t other : {1'987'654'321, 987'654'321}) {
    module().Update({{{.sheetId = "WeaponLevels", .data = former, .timestamp = other}}},
                    DatabaseConfiguration{
                        .variant = "base", .clientVersion = engine::Device::get().appVersion, .timestamp = other});
    // The single row is now the one from the made-up update, which has replaced the server's
    // table.
    CHECK(levels() == 1);
    CHECK(download());
    CHECK(levels() > 1);
    CHECK(module().guiText() == known);
  }
}

TEST_CASE_FIXTURE(Tables, "tables that can't be written are sent again") {
  // A plain file takes the place where the folder should be, so nothing can be saved in it.
  std::ofstream(folder.path / "data/Configurations") << "no folder";
  login();
  CHECK(download());
  CHECK(levels() > 1);
  // The tables are in use, but the client claims no version it couldn't save. That is why the
  // server sends them again.
  CHECK(module().guiText() == "base:0");
  log.lines.clear();
  CHECK(download());
  CHECK(log.has("#Server# Received sheets: WeaponLevels: "));
}

TEST_CASE_FIXTURE(Tables, "a sheet that can't be read keeps its old version, and the server sends it again") {
  // "many" is no int, so the sheet as a whole is refused.
  const Sheet odd{{"Level", "Xp"}, {"int", "int"}, {"1", "many"}};
  module().Update(
      {{{.sheetId = "WeaponLevels", .data = odd, .timestamp = 5}}},
      DatabaseConfiguration{.variant = "base", .clientVersion = engine::Device::get().appVersion, .timestamp = 5});
  CHECK(levels() == 1);
  CHECK(module().guiText() == "base:0");
  // Still the 0 of the build and not the 5 of the update. With a 5 noted, the client would claim a
  // sheet it doesn't have.
  CHECK(module().loaded().configs.at("WeaponLevels") == 0);
}

TEST_CASE_FIXTURE(Tables, "a download asks for tables that were lost, also right after the start") {
  const Sheet sheet{{"Level", "Xp"}, {"int", "int"}, {"1", "8"}};
  std::string list;
  // Eight tables, A to H, all of the same class, so that loading them stretches over several
  // frames.
  for (char name = 'A'; name <= 'H'; name++) {
    list += std::string(list.empty() ? "" : ", ") + R"({"name": ")" + name + R"(", "class": "WeaponLevels"})";
    folder.write(std::string("Configurations/") + name + ".json", R"([["Level", "Xp"], ["int", "int"], ["1", "7"]])");
  }
  folder.write("Configurations/ConfigurationsData.json",
               R"({"configurationList": [)" + list +
                   R"(], "includedConfigs": {"version": "1.0.0", "environment": "Local", "timestamp": 3}})");
  startClient();
  std::filesystem::path fileOfH;  // the only file in the folder after the first update, which is that of H
  // Goes backwards so that H is saved first. At that moment its file is the only one, which tells
  // its path without knowing how files are named.
  for (char name = 'H'; name >= 'A'; name--) {
    module().Update(
        {{{.sheetId = std::string(1, name), .data = sheet, .timestamp = 5}}},
        DatabaseConfiguration{.variant = "base", .clientVersion = engine::Device::get().appVersion, .timestamp = 5});
    if (fileOfH.empty()) fileOfH = std::filesystem::directory_iterator(folder.path / "data/Configurations")->path();
  }
  startClient();
  // With all files in place, a start finds the saved version. This shows that the 0 at the end
  // comes from the missing file.
  CHECK(module().guiText() == "base:5");
  std::filesystem::remove(fileOfH);
  startClient();
  // Table H is loaded last, some frames after the start. The request comes earlier, and must still notice that H's file
  // is gone.
  QV::Meta::GetQuasarVolleyDataServerAction download(module(),
                                                     Project::current().container().get<LocalizationModule>());
  CHECK(module().guiText() == "base:0");
}

TEST_CASE_FIXTURE(Tables, "the log names tables that should be others") {
  // The answers are handed to the action directly, so no server takes part here.
  QV::Meta::GetQuasarVolleyDataServerAction action(module(), Project::current().container().get<LocalizationModule>());
  const char* line = "Config WeaponLevels has saved in local data or in build 0 but expected is 7";
  // The client has 0 as well, so there is nothing to complain about, and a sheet it doesn't know
  // is passed over.
  action.OnResponse(R"({"id": 1, "configuration": {"sheetVersions": {"WeaponLevels": "0-test", "Unknown": "4"}}})");
  CHECK(log.has("#Server# Received sheets: null"));
  CHECK_FALSE(log.has(line));
  action.OnResponse(R"({"id": 1, "configuration": {"sheetVersions": {"WeaponLevels": "7-test"}}})");
  CHECK(log.has(line));
}

TEST_CASE_FIXTURE(Tables, "a client without any table can't use what it downloads") {
  // An empty list: the build brings no table at all, and the download then fails as a whole.
  folder.write("Configurations/ConfigurationsData.json", R"({"configurationList": [], "includedConfigs": {}})");
  restart();
  CHECK_FALSE(download());
}
