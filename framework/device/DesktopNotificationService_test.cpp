#include "framework/device/DesktopNotificationService.h"

#include <doctest/doctest.h>

#include <fstream>
#include <thread>

#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/modules/Project.h"

using Corvane::Core::DesktopNotificationService;

namespace {
struct Fixture {
  HeardLog log;
  TestFolder folder;
  std::optional<engine::Engine> engine;
  DesktopNotificationService* service = nullptr;
  Fixture() {
    folder.write("Project.template",
                 "Project off + CoreManager + ModuleManager\n  Modules\n    Store PersistenceModule\n    Notices "
                 "DesktopNotificationService\n");
    start();
  }
  void start() {
    engine.reset();
    engine.emplace();
    service = &Corvane::Core::Project::start().container().get<DesktopNotificationService>();
    engine->step(0.1);
  }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "whoever clicks a notification is led to what it is about, and whoever closes it isn't") {
  const std::string path = getenv("PATH");
  setenv("PATH", (folder.path.string() + ":" + path).c_str(), 1);
  std::vector<std::string> clicked;
  service->OnClickedNotification.add([&](const auto& data) { clicked.push_back(data.at("screen")); });
  for (const char* answer : {"echo default", "exit 0"}) {
    const auto program = folder.path / "notify-send";  // replaces the desktop's own program
    std::ofstream(program) << "#!/bin/sh\necho \"$3\" >> " << folder.path.string() << "/shown\n" << answer << "\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    service->ScheduleNotification({0, "New offers", "--now", "", {{"screen", "shop"}}});
    for (int i = 0; i < 50; i++) {
      engine->step(0.1);
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
  }
  setenv("PATH", path.c_str(), 1);
  CHECK(clicked == std::vector<std::string>{"shop"});
  CHECK(folder.read("shown") == "New offers\nNew offers\n");
}

TEST_CASE_FIXTURE(Fixture, "a device keeps its token, and tells nobody before it may") {
  const auto token = [&] { return service->GetDeviceTokenAsync().result(); };
  CHECK(!token());
  std::string heard;
  service->OnDeviceTokenReceived.add([&](const auto& received) { heard = received.Token; });
  (void)service->InitializeAsync({});
  CHECK(heard.size() > 20);
  start();
  (void)service->InitializeAsync({});
  CHECK(token()->Token == heard);
}
