#include "game/match/view/PerformanceManager.h"

#include <doctest/doctest.h>

#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/events/EventAggregator.h"
#include "framework/modules/Project.h"
#include "framework/modules/SceneEvents.h"

using namespace QV::Game;
using namespace Corvane::Core;

TEST_CASE("Memory, clock and graphics card tell a weak device") {
  struct Case {
    int memoryMB, processorMHz;
    const char* graphics;
    bool isLowEnd;
  };
  for (const Case& is : {Case{2000, 2800, "Adreno (TM) 740", true}, Case{2001, 1500, "Adreno (TM) 740", true},
                         Case{2001, 1501, "Adreno (TM) 740", false}, Case{4000, 2000, "Adreno (TM) 506", true},
                         Case{4000, 2000, "Adreno (TM) 618", false}, Case{4000, 2000, "Mali-G52 MC2", true},
                         Case{4000, 2000, "PowerVR Rogue GE8320", true}}) {
    CAPTURE(is.graphics);
    CHECK(PerformanceManager::IsLowEndDevice(is.memoryMB, is.processorMHz, is.graphics) == is.isLowEnd);
  }
}

namespace {
struct Phone {
  HeardLog log;
  TestFolder folder;
  engine::Engine engine;
  PerformanceManager* manager = nullptr;

  Phone() {
    engine::Content::setFolder("content");
    engine::Device::get().quality = int(Quality::Full);
    engine::Device::get().memoryMB = 4000;
    engine::Device::get().processorMHz = 2000;
    engine::Screen::get().resize(1080, 1920);
    engine::Device::get().setResolution = [](int width, int height) { engine::Screen::get().resize(width, height); };
    Project::start();
    engine::Object& scene = engine::Object::create("Main");
    services().bind(services().bindNew<Corvane::Core::Scene>(scene));
    // Starts the scene before start() adds the manager. Otherwise the scene would call InitAsync once more.
    engine.step(0);
    start();
  }
  ~Phone() {
    engine::Device::get().setResolution = [](int, int) {};
  }
  std::pair<int, int> resolution() const { return {engine::Screen::get().width, engine::Screen::get().height}; }
  engine::Container& services() { return Project::current().container(); }
  void start() {
    manager = &services().bindNew<PerformanceManager>(engine::Object::create("Performance"));
    (void)manager->InitAsync();
  }
  void fight(double fps) {
    services().get<FPSModule>().GetCounter<FPSCounter>()->SetActive(true);
    for (int picture = 0; picture < int(60 * fps); picture++) engine.step(1 / fps);
    services().get<EventAggregator>().Publish(SceneDestroyedEvent("GameScene1"));
  }
};
}  // namespace

TEST_CASE("Slow battles make pictures cheaper, quick ones dearer, and the player has the last word") {
  Phone phone;
  CHECK(phone.manager->quality() == Quality::Full);
  phone.fight(20);  // after the first battle, quality drops by two steps at once
  CHECK(phone.manager->quality() == Quality::NoShadows);
  CHECK(phone.resolution() == std::pair(864, 1536));
  phone.fight(60);
  CHECK(phone.manager->quality() == Quality::NoShadows);  // one fast battle may be chance
  phone.fight(60);
  CHECK(phone.manager->quality() == Quality::LowRes);

  // The player resizes his window to 1000x500. The screen becomes 900x450, as LowRes draws nine tenths of each side.
  engine::Screen::get().resize(900, 450);
  phone.manager->SetFromUI(3);
  CHECK(phone.resolution() == std::pair(1000, 500));
  phone.fight(10);
  CHECK(phone.manager->quality() == Quality::Full);
  phone.start();  // the program starts again
  CHECK(phone.manager->GetIndexForUI() == 3);
  phone.manager->SetFromUI(4);
  CHECK(phone.manager->quality() == Quality::LowRes);
}

TEST_CASE("Without a graphics card, quick battles bring no shadows, and no start takes pixels away") {
  Phone phone;
  phone.fight(60);  // keeps Full, as with a graphics card
  engine::Device::get().quality = int(Quality::NoShadows);
  for (int start = 0; start < 2; start++) {
    phone.start();
    for (int battle = 0; battle < 2; battle++) phone.fight(60);
    CHECK(phone.manager->quality() == Quality::NoShadows);
    CHECK(phone.resolution() == std::pair(1080, 1920));
  }
}
