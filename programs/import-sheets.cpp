// Brings the designers' online spreadsheets into content/Configurations; --help tells how
// rooms: framework/spreadsheets framework/content framework/server framework/core engine/core
#include <unistd.h>

#include <filesystem>

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "framework/content/config/JsonRecord.h"
#include "framework/spreadsheets/SheetImport.h"

using namespace Corvane::Core;

namespace Corvane::Core {
JSON_RECORD(GoogleCloudAppClientInfo)
}

static const char HELP[] =
    "./run import-sheets sign-in          once: prints an address, at which you allow the tool to read your sheets\n"
    "./run import-sheets list [FILTER]    the spreadsheets that you can read; FILTER: \"and name contains 'Heroes'\"\n"
    "./run import-sheets tabs ID          the tabs of one\n"
    "./run import-sheets show ID RANGE    the cells of a part, such as Heroes!A1:C9\n"
    "./run import-sheets import ID        replaces the tables that its tabs are named after, if all are in order\n"
    "\n"
    "The tool asks as %s says: {\"clientId\": ..., \"clientSecret\": ...}, as the identity provider registered it.\n";

template <class T> static T await(engine::Engine& engine, engine::Task<T> task) {
  for (; !task.isDone(); usleep(10000)) {
    engine.step(0.01);
    engine::Time::setDate(double(std::time(nullptr)));
  }
  return task.operator co_await().await_resume();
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

static int run(const std::vector<std::string>& words, const std::string& folder) {
  engine::Engine engine;
  engine::Time::setDate(double(std::time(nullptr)));
  GoogleCloudAppClientInfo client;
  if (auto text = engine::Content::read(folder + "/client.json")) readJsonText(*text, client);
  GoogleSpreadsheetsService service(client, folder + "/tokens.json");
  const std::string what = words[0], id = words.size() > 1 ? words[1] : "";
  if (what == "sign-in") {
    if (client.clientId.empty())
      throw std::runtime_error(
          "register the tool with the identity provider, and write its clientId and clientSecret into " + folder +
          "/client.json");
    await(engine, service.SignIn([](const std::string& address) { std::printf("Open %s\n", address.c_str()); }, {}));
    std::printf("You are signed in.\n");
  } else if (what == "list") {
    for (const auto& file : await(engine, service.GetSpreadsheets(id))) std::printf("%s\n", file.ToString().c_str());
  } else if (what == "tabs") {
    for (const auto& tab : await(engine, service.GetSpreadsheetInfo(id))) std::printf("%s\n", tab.ToString().c_str());
  } else if (what == "show" && words.size() == 3) {
    for (const auto& line : await(engine, service.GetSheetData(id, words[2]))) {
      for (const std::string& cell : line) std::printf("%s\t", cell.c_str());
      std::printf("\n");
    }
  } else if (what == "import") {
    return import(await(engine, service.DownloadSpreadsheet(id)));
  } else {
    std::printf(HELP, (folder + "/client.json").c_str());
    return 2;
  }
  return 0;
}

int main(int argc, char** argv) {
  const std::string folder = engine::Device::get().dataFolder + "/spreadsheets";
  try {
    return run(argc > 1 ? std::vector<std::string>(argv + 1, argv + argc) : std::vector<std::string>{"--help"}, folder);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "import-sheets: %s\n", error.what());
    return 1;
  }
}
