/*
 * Tests three separate things: that stored texts come back after damage to the file, that a
 * component pool reuses its objects in order, and that the device reports usable values. The pool
 * test drives an Engine by hand, since preloading is spread over its steps.
 */
#include "engine/core/SettingsFile.h"

#include <doctest/doctest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/core/ComponentClass.h"
#include "engine/core/ComponentPool.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"

using namespace engine;

TEST_CASE("stored texts survive, also beside a damaged line and a crash while saving") {
  std::string file = std::filesystem::temp_directory_path() / ("settings" + std::to_string(getpid()));
  {
    SettingsFile settings(file);
    settings.set("player\tname", "Ada\nLovelace \\n \xC3\xA9");
    settings.set("gone", "x");
    settings.remove("gone");
    CHECK(settings.save());
  }
  std::ofstream(file, std::ios::app) << "damaged\n";
  // Stands for a save that was cut short: reading must ignore this file.
  std::ofstream(file + ".new") << "half of a";
  // The damaged line and the failing save below both log, so printing is off meanwhile.
  printLog(false);
  SettingsFile settings(file);
  CHECK(settings.get("player\tname") == "Ada\nLovelace \\n \xC3\xA9");
  CHECK_FALSE(settings.has("gone"));
  CHECK_FALSE(SettingsFile("/nowhere/at/all").save());
  printLog(true);
  std::filesystem::remove(file);
  std::filesystem::remove(file + ".new");
}

namespace {
struct Shot : Component {};
COMPONENT(Shot)
struct Shots : ComponentPool {
  int made = 0;
  Component* CreateInstance() override { return &Object::create("Shot " + std::to_string(made++)).add<Shot>(); }
};
}  // namespace

TEST_CASE("a pool hands out first what came back first, and skips what was destroyed") {
  Engine engine;
  Shots shots;
  // Three objects at two a step: two are idle after the first step, and the task is done after the
  // second.
  Task<> preload = shots.PreloadAsync(3, 2);
  engine.step(0.1);
  CHECK(shots.idleCount() == 2);
  engine.step(0.1);
  CHECK(preload.isDone());
  Component* first = shots.Rent();
  CHECK(first->object().name() == "Shot 0");
  CHECK(first->object().isActive());
  // The second root is Shot 1, still idle in the pool. The next Rent() therefore skips to Shot 2,
  // then gives the returned Shot 0, and only then makes Shot 3.
  engine.scenes.active().roots()[1]->destroy();
  shots.Return(first);
  CHECK_FALSE(first->object().isActive());
  CHECK(shots.Rent()->object().name() == "Shot 2");
  CHECK(shots.Rent() == first);
  CHECK(shots.Rent()->object().name() == "Shot 3");
  CHECK_THROWS(shots.Return(nullptr));
}

TEST_CASE("the device is known well enough to choose a quality by") {
  const Device& device = Device::get();
  CHECK_FALSE(device.model.empty());
  CHECK(device.processorMHz > 0);
  CHECK(device.memoryMB > 0);
  CHECK(device.language.size() >= 2);
  CHECK(std::filesystem::is_directory(device.dataFolder));
}
