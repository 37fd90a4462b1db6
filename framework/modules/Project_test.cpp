/*
 * Runs the project, its modules and scenes in a real engine, from templates and scene files
 * written to a test folder. Small modules and services add what happens to them to `history` and a
 * letter per frame to `ticks`, and most tests compare these texts with the expected order. Both
 * texts are shared by all tests, so the fixture starts by emptying the history.
 */
#include "framework/modules/Project.h"

#include <doctest/doctest.h>

#include <stdexcept>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/modules/CoreManager.h"
#include "framework/modules/Scene.h"
#include "framework/modules/SceneEvents.h"
#include "framework/modules/SceneLoader.h"

using namespace Corvane::Core;

namespace {
std::string history, ticks;
std::string since() { return std::exchange(history, ""); }

struct ClockConfig : engine::Component {
  std::string zone;
  FIELDS(zone)
};

class Alpha : public BaseModule {
 public:
  // Runs at injection, so it is noted within start(); Init follows in the first frame.
  void Construct(ClockConfig& config) { history += "Alpha in " + config.zone + ", "; }
  void Init(ModuleManager& manager) override {
    BaseModule::Init(manager);
    OnEvent<SceneInitializedEvent>()
        .Subscribe(this, [](auto& event) { history += event.sceneName + " is ready, "; })
        .addTo(disposables);
    history += "Alpha starts, ";
  }
  void DoUpdate() override { ticks += "A"; }
  void OnQuit() override { history += "Alpha quits, "; }
  void Dispose() override {
    BaseModule::Dispose();
    history += "Alpha ends, ";
  }
};
// Leaves out BaseModule::Init and subscribes to nothing, yet is expected to tick and quit like the
// others.
class Careless : public Alpha {
 public:
  void Init(ModuleManager&) override { history += "Careless starts, "; }
};
class Broken : public Alpha {
 public:
  void Init(ModuleManager&) override { throw std::runtime_error("broken module"); }
};

// Notes its life under its object's name. InitAsync notes the loading before its first wait and
// fails only after the delay, so a failure can come while other services are still loading.
struct Service : GameManager {
  void Construct(Alpha&, Service& first) { isFirst = &first == this; }
  engine::Task<> InitAsync() override {
    history += name() + " loads, ";
    co_await engine::seconds(delay);
    if (fails) throw std::runtime_error(name() + " failed");
  }
  void DoUpdate() override { ticks += name()[0]; }
  void OnQuit() override { history += name() + " quits, "; }
  void Dispose() override { history += name() + " ends, "; }
  const std::string& name() const { return object().name(); }
  bool isFirst = false, fails = false;
  float delay = 0;
  FIELDS(delay, fails)
};
struct OtherService : Service {};
struct Guest : engine::Component {
  // A pointer parameter makes the service optional: it is null where no container in reach has
  // one.
  void Construct(Service* host) { history += object().name() + (host ? " is served, " : " is alone, "); }
};
COMPONENT(Guest)
COMPONENT(ClockConfig)
COMPONENT(Alpha)
COMPONENT(Careless)
COMPONENT(Broken)
COMPONENT(Service)
COMPONENT(OtherService)

struct Fixture {
  HeardLog log;
  TestFolder folder;
  std::optional<engine::Engine> engine{std::in_place};
  Fixture() { since(); }
  void start(const std::string& modules) {
    folder.write("Project.template", "Project off + CoreManager + ModuleManager\n  Modules\n" + modules +
                                         "  Configs\n    Clock ClockConfig zone=Utc\n");
    Project::start();
  }
  // Each frame lasts 0.05 seconds, so a service with delay=0.3 needs about six of them.
  void run(int frames) {
    for (int i = 0; i < frames; i++) {
      ticks.clear();  // only the last frame's are of interest
      engine->step(0.05);
    }
  }
  SceneLoader& loader() { return Project::current().container().get<SceneLoader>(); }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "modules and scenes start, tick, change, quit and end in their order") {
  folder.write("Menu.scene", "Menu Scene + SceneInstaller\n  shop Service delay=0.3\n  friends OtherService\n");
  folder.write("Match.scene", "Match Scene + SceneInstaller\n  guns Service\n");
  start("    One Alpha\n    Two Careless\n");
  CHECK(since() == "Alpha in Utc, Alpha in Utc, ");
  run(1);
  CHECK(since() == "Alpha starts, Careless starts, ");
  CHECK(ticks == "AA");

  loader().LoadScenes({"Menu", "Match"});
  run(10);
  // Match is ready before Menu, because shop still waits its 0.3 seconds; the ten frames cover
  // 0.5. Careless isn't subscribed, so each event is noted once.
  CHECK(since() == "shop loads, friends loads, guns loads, Match is ready, Menu is ready, ");
  CHECK(ticks == "AAsfg");

  (void)loader().SwitchScenes({"Match"}, {});
  // No frame is needed, as SwitchScenes unloads the first scene before its first wait.
  CHECK(since() == "guns ends, ");
  engine->quit();
  CHECK(since() == "shop quits, friends quits, Alpha quits, Alpha quits, ");
  engine.reset();
  // "Alpha ends" comes once for two modules: Careless never ran BaseModule::Init.
  CHECK(since() == "Alpha ends, shop ends, friends ends, ");
  CHECK(log.problems.empty());
}

TEST_CASE_FIXTURE(Fixture,
                  "services of a serving scene are found by all scenes that come later, as long as it is there") {
  folder.write("Main.scene", "Main Scene + SceneInstaller servesLaterScenes=yes\n  wallet Service\n");
  folder.write("Shop.scene", "Shop Scene + SceneInstaller\n  buyer Guest\n");
  folder.write("Bare.scene", "walker Guest\n");
  start("");
  // Shop is loaded before Main can serve it, so buyer finds no service. The switch below loads
  // Shop anew under Main's container, where buyer finds wallet.
  loader().LoadScenes({"Shop", "Main"});
  run(5);
  (void)loader().SwitchScenes({"Shop"}, {"Shop", "Bare"});
  run(10);
  CHECK(since() == "buyer is alone, wallet loads, buyer is served, walker is served, ");
  (void)loader().SwitchScenes({"Main", "Bare"}, {"Bare"});
  run(10);
  // Bare was loaded anew after Main had gone, so its parent is the project's container again,
  // which has no Service.
  CHECK(since() == "wallet ends, walker is alone, ");
}

TEST_CASE_FIXTURE(Fixture,
                  "a module that fails at its start keeps those after it from starting, and nobody from the frames") {
  start("    One Alpha\n    Two Broken\n    Three Alpha\n");
  since();
  run(2);
  CHECK(since() == "Alpha starts, ");
  // The frames reach all three modules, even Broken and Three, which never got through their
  // start.
  CHECK(ticks == "AAA");
  engine.reset();
  CHECK(since() == "Alpha ends, ");
  CHECK(log.has("broken module"));
}

TEST_CASE_FIXTURE(Fixture, "a service that fails at its start leaves the whole scene unticked, but ends with it") {
  folder.write("Menu.scene", "Menu Scene + SceneInstaller\n  shop Service fails=yes\n  friends Service delay=0.1\n");
  start("    One Alpha\n");
  loader().LoadScenes({"Menu"});
  run(5);
  since();
  engine->quit();
  // Only the module quits, since the scene never became initialized. Its services are still
  // disposed when it is destroyed.
  CHECK(since() == "Alpha quits, ");
  (void)loader().DestroySceneAsync("Menu");
  CHECK(since() == "shop ends, friends ends, ");
  CHECK(log.has("shop failed"));
}

TEST_CASE_FIXTURE(Fixture, "a scene complains of a service that is there twice, but not of one in each of two scenes") {
  folder.write("Menu.scene", "Menu Scene + SceneInstaller\n  shop Service\n  friends OtherService\n  stall Service\n");
  folder.write("Match.scene", "Match Scene + SceneInstaller\n  guns Service\n");
  start("    One Alpha\n");
  loader().LoadScenes({"Menu", "Match"});
  run(5);
  // OtherService derives from Service but counts as a type of its own, and guns is in another
  // scene, so just one pair is named.
  CHECK(log.problems == std::vector<std::string>{"a service is there twice: shop and stall"});
}

TEST_CASE_FIXTURE(Fixture, "loading tells of its progress, and of what it needn't or can't do") {
  for (const char* name : {"A.scene", "B.scene", "C.scene"}) folder.write(name, "Root\n");
  start("");
  std::string heard;
  EventAggregator& bus = Project::current().container().get<EventAggregator>();
  const auto note = [&](const SceneEvent& event, const std::string& what) { heard += event.sceneName + what + " "; };
  int all = 0;
  bus.GetEvent<SceneEvent>().Subscribe([&](auto&) { all++; });
  bus.GetEvent<SceneLoadingStartedEvent>().Subscribe(
      [&](auto& event) { note(event, std::to_string(event.loadingSceneCount)); });
  bus.GetEvent<SceneLoadProgressEvent>().Subscribe(
      [&](auto& event) { note(event, std::to_string(int(event.progress * 100 + 0.5f))); });
  bus.GetEvent<SceneLoadedEvent>().Subscribe([&](auto& event) { note(event, event.sceneInstance ? "!" : "?"); });
  bus.GetEvent<SceneDestroyedEvent>().Subscribe([&](auto& event) { note(event, " goes"); });
  // An empty list publishes nothing, so what is heard begins with A3.
  loader().LoadScenes({});
  loader().LoadScenes({"A", "B", "C"});
  run(5);
  // Each of the three scenes has a share of 1/3: B begins at 33 and ends at 67, where C begins.
  // Adding 0.5f rounds 66.7 up.
  CHECK(std::exchange(heard, "") == "A3 A0 A33 A! B33 B67 B! C67 C100 C! ");
  // One start, six steps of progress and three loaded scenes: a subscriber to the base type hears
  // them all.
  CHECK(all == 10);
  loader().LoadScenes({"A"});
  CHECK(log.problems == std::vector<std::string>{"#SceneLoading# Scene A already loaded"});

  heard.clear();
  (void)loader().SwitchScenes({"A", "Nowhere"}, {"A"}, true);
  run(2);
  // The two names take a frame each, and the pauses after them hold back the loading.
  CHECK(heard == "A goes ");
  run(10);
  CHECK(heard == "A goes A1 A0 A100 A! ");
  CHECK(engine->scenes.active().name() == "A");
  CHECK(log.problems[1] == "#SceneLoading# Cannot unload scene Nowhere - not found or not loaded");
}
