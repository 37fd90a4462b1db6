// Brings the designers' online spreadsheets into content/Configurations
// CMake links: framework/spreadsheets framework/content framework/server framework/modules engine/core
#include <unistd.h>

#include <filesystem>

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "framework/content/config/JsonRecord.h"
#include "framework/spreadsheets/SheetImport.h"
#include "tools/options/Options.h"

using namespace Corvane::Core;

namespace Corvane::Core {
JSON_RECORD(GoogleCloudAppClientInfo)
}

struct Wish {
  std::string what, id, range;
};

template <class T> static T await(engine::Engine& engine, engine::Task<T> task) {
  for (; !task.isDone(); usleep(10000)) {
    engine.step(0.01);
    engine::Time::setDate(double(std::time(nullptr)));
  }
  return task.result();
}

static int import(const Spreadsheet& from) {
  const SheetImport done = importSheets(from, "content/Configurations");
  for (const std::string& name : done.ignored) std::printf("%s is no table, and was left out.\n", name.c_str());
  for (const std::string& mistake : done.mistakes) std::printf("%s\n", mistake.c_str());
  if (!done.mistakes.empty()) {
    std::printf("Nothing was changed.\n");
    return 1;
  }
  for (const std::string& name : done.written) std::printf("%s is new.\n", name.c_str());
  return 0;
}

static int run(const Wish& wish, const std::string& folder) {
  const auto& [what, id, range] = wish;
  if (id.empty() && what != "sign-in" && what != "list")
    throw std::runtime_error(what + " needs the ID of a spreadsheet");
  if (range.empty() && what == "show") throw std::runtime_error("show needs a range, such as Heroes!A1:C9");
  engine::Engine engine;
  engine::Time::setDate(double(std::time(nullptr)));
  GoogleCloudAppClientInfo client;
  if (auto text = engine::Content::read(folder + "/client.json")) readJsonText(*text, client);
  GoogleSpreadsheetsService service(client, folder + "/tokens.json");
  if (what == "sign-in") {
    if (client.clientId.empty())
      throw std::runtime_error(
          "register the tool with the identity provider, and write {\"clientId\": ..., \"clientSecret\": ...} into " +
          folder + "/client.json");
    await(engine, service.signIn([](const std::string& address) { std::printf("Open %s\n", address.c_str()); }, {}));
    std::printf("You are signed in.\n");
  } else if (what == "list") {
    for (const auto& file : await(engine, service.GetSpreadsheets(id))) std::printf("%s\n", file.ToString().c_str());
  } else if (what == "tabs") {
    for (const auto& tab : await(engine, service.GetSpreadsheetInfo(id))) std::printf("%s\n", tab.ToString().c_str());
  } else if (what == "show") {
    for (const auto& line : await(engine, service.GetSheetData(id, range))) {
      for (const std::string& cell : line) std::printf("%s\t", cell.c_str());
      std::printf("\n");
    }
  } else {
    return import(await(engine, service.DownloadSpreadsheet(id)));
  }
  return 0;
}

int main(int argc, char** argv) {
  const std::string folder = engine::Device::get().dataFolder + "/spreadsheets";
  Wish wish;
  readOptions(
      argc, argv,
      {{"WHAT",
        wish.what,
        {"sign-in", "list", "tabs", "show", "import"},
        "allows the tool to read your sheets, lists them, the tabs of one, some cells, or replaces the tables that "
        "its tabs are named after, if all are in order"},
       {"[ID]", wish.id, "of a spreadsheet; after `list`, a filter such as \"and name contains 'Heroes'\""},
       {"[RANGE]", wish.range, "after `show`, such as Heroes!A1:C9"}});
  try {
    return run(wish, folder);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "import-sheets: %s\n", error.what());
    return 1;
  }
}
