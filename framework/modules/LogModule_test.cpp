/*
 * Writes log lines on the main thread and a second one, then parses the files in the data folder
 * as JSON. The first test follows one run until its engine is gone. The second begins with the log
 * of a run that was cut off, and calls StaticInit() for each restart.
 */
#include "framework/modules/LogModule.h"

#include <doctest/doctest.h>

#include <thread>

#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/modules/Project.h"
#include "tools/json/json.h"

using namespace Corvane::Core;
using nlohmann::json;

TEST_CASE("every line is copied into a file, and the first and last ones into a smaller one") {
  HeardLog heard;
  TestFolder folder;
  std::optional<engine::Engine> engine{std::in_place};
  folder.write("Project.template",
               "Project off + CoreManager + ModuleManager\n  Modules\n    Log LogModule maxLogEntryCount=4\n");
  LogModule& log = *Project::start().object().below<LogModule>();
  LogModule::StaticInit();  // begins a new log.txt, without what Project::start() has logged
  (void)log.CreateLogFile();
  CHECK(json::parse(folder.read("data/currentLogs.json")) == json::array());

  engine->step(0.5);
  // The byte ff is never valid in UTF-8, so the JSON writer replaces it with U+FFFD, which is ef
  // bf bd below.
  engine::logWarning("first \xff");
  std::thread([] { LogModule::Log("elsewhere"); }).join();
  for (int i = 3; i <= 9; i++) engine::logInfo(std::to_string(i));
  (void)log.CreateLogFile();
  json some = json::parse(folder.read("data/currentLogs.json"));
  REQUIRE(some.size() == 4);
  CHECK(some[0] == json{{"type", "Warning"},
                        {"message", "first \xef\xbf\xbd"},
                        {"stackTrace", ""},
                        {"frameCount", 1},
                        {"timestamp", some[0]["timestamp"]}});
  CHECK(some[1]["message"] == "7");
  CHECK(some[3]["message"] == "9");

  engine::logInfo("the last words");
  engine.reset();
  json all = json::parse(folder.read("data/log.txt"));
  // The other thread's entry got the frame that the main thread noted last.
  CHECK(all[1]["frameCount"] == 1);
  CHECK(all.back()["message"] == "the last words");
  CHECK(all.size() == 10);
}

TEST_CASE("the last words of a run that crashed are sent once, when somebody asks for help") {
  HeardLog heard;
  TestFolder folder;
  engine::Engine engine;
  folder.write("Project.template", "Project off + CoreManager + ModuleManager\n  Modules\n    Log LogModule\n");
  // The missing last bracket marks this run as crashed. The half entry at the end isn't valid
  // JSON, so lastWords() leaves it out.
  folder.write("data/log.txt", "[{\"message\":\"hello\"}\n,{\"message\":\"the last one\"}\n,{\"mess");
  LogModule& log = *Project::start().object().below<LogModule>();
  const auto sent = [&] {
    (void)log.CreateLogFile();
    std::string all;
    for (const json& entry : json::parse(folder.read("data/currentLogs.json")))
      all += entry["message"].get<std::string>() + "; ";
    return all;
  };
  const std::string before = "hello; the last one; #LOG# Here the run before ended, without a word; ";
  LogModule::StaticInit();
  CHECK(sent() == before);  // nothing was logged in this run yet
  engine::logInfo("again");
  CHECK(sent() == before + "again; ");
  LogModule::StaticInit();  // as in a restart without a crash: this run's log is dropped, the crashed run's is kept
  engine::logInfo("once more");
  CHECK(sent() == before + "once more; ");  // `before` is repeated until formerIsSent() is called
  // This appends the bracket, so the old log counts as closed: its lines aren't copied any more,
  // and the next StaticInit() may replace it.
  LogModule::formerIsSent();
  CHECK(sent() == "once more; ");
  LogModule::StaticInit();
  CHECK(json::parse(folder.read("data/log-before.txt"))[0]["message"] == "once more");
}
