/*
 * Plays the first start of the game on a device where nothing has been agreed to, and counts the
 * requests that reach the test server meanwhile. NewDevice makes the device a German one, and its
 * connect puts a counter into the server's faults, so that a case can demand zero requests until
 * the terms are agreed to. LameForm takes the place of the normal consent form when a changed
 * scene file is added to the content. A case may call start again, either as a second start on the
 * same device or to bring in other content, and must reset run first, because it refers to the old
 * engine.
 */
#include <doctest/doctest.h>
#include <sys/resource.h>

#include <atomic>
#include <csignal>

#include "engine/core/ComponentClass.h"
#include "engine/core/ScriptedRun.h"
#include "framework/texts/LocalizationModule.h"
#include "game/consent/LocalConsentForm.h"
#include "servers/gameserver/TestClient.h"

using namespace Corvane::Core;

namespace {
struct LameForm : QV::LocalConsentForm {
  engine::Task<Status> Load() override {
    // failures is compared before it is counted down, so with 4 the first four loads throw and the
    // fifth reaches the real form.
    if (failures-- > 0) throw std::runtime_error("no connection");
    co_return co_await LocalConsentForm::Load();
  }
  int failures = 4;
};
COMPONENT(LameForm)

// A new device, on which nobody has agreed to anything.
struct NewDevice : TestClient {
  NewDevice() {
    engine::Device::get().language = "de";
    engine::Device::get().country = "DE";
    start();
  }
  ~NewDevice() {
    engine::Device::get().language = "en";
    engine::Device::get().country = "US";
    engine.reset();
  }
  void start(const std::string& otherContent = "") {
    engine::Content::setFolder("content");
    if (!otherContent.empty()) engine::Content::addFolder(otherContent);
    startClient();
    module->headers.clear();
    run.emplace(*engine);
    (void)engine->scenes.load("Start", engine::Scenes::Load::Alone);
  }
  void connect() override {
    // A second start in the same case meets the same server.
    if (!own) own = GameServer::unlessSet(*module->enviroment, {.veterans = true});
    module->enviroment->url = own->url();
    module->enviroment->wsUrl = own->wsUrl();
    own->setFaults([this](const std::string&) {
      requests++;
      return Fault{};
    });
  }
  bool waitToSee(std::string_view path) {
    return waitFor(
        [&] {
          run->wait(0.1);
          return run->until(path, 0);
        },
        600);
  }
  std::unique_ptr<GameServer> own;
  std::atomic<int> requests = 0;
  std::optional<engine::ScriptedRun> run;
};
}  // namespace

TEST_CASE_FIXTURE(NewDevice, "a new player reads in his language what he agrees to, and nothing is sent before") {
  REQUIRE(waitToSee("TermsDialog/Window/Agree"));
  run->wait(3);
  auto& texts = Project::current().container().get<LocalizationModule>();
  CHECK(texts.Localize("ID_TermsAgree") == "Zustimmen");
  CHECK(requests == 0);
  run->key(engine::Key::Back);
  run->wait(1);
  CHECK(run->until("TermsDialog", 0));
  CHECK(requests == 0);

  run->tap("TermsDialog/Window/Agree");
  REQUIRE(waitToSee("PickHeroScreen/Choice/Left/Pick"));
  CHECK(requests > 0);
  CHECK(texts.Localize("ID_Continue") == "Weiter");  // the rest of his language has come

  run.reset();
  start();
  REQUIRE(waitToSee("PickHeroScreen/Choice/Left/Pick"));  // he isn't asked again
}

TEST_CASE_FIXTURE(NewDevice, "a form that can't be had is told, and still nothing is sent") {
  run.reset();
  std::string services = engine::Content::read("content/game/scenes/MainScene.scene").value();
  // 16 is the length of the name that is replaced. The changed scene is written into a folder of
  // its own, so the normal content stays as it is.
  services.replace(services.find("LocalConsentForm"), 16, "LameForm");
  const auto other = folder.path / "lame";
  std::filesystem::create_directories(other / "game/scenes");
  std::ofstream(other / "game/scenes/MainScene.scene") << services;
  start(other);

  REQUIRE(waitToSee("GenericDialog/Window/Main"));
  CHECK(requests == 0);
  run->wait(0.5);
  run->tap("GenericDialog/Window/Main");
  CHECK(waitToSee("TermsDialog/Window/Agree"));
  CHECK(requests == 0);
}

TEST_CASE_FIXTURE(NewDevice, "whoever starts on a full disk is told that nothing will be kept") {
  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  // A write beyond the limit raises SIGXFSZ, which ends a process by default; ignored, it lets the
  // write fail as on a full disk.
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  const rlimit none{0, usual.rlim_max};  // empty files can be made, as on a full disk
  setrlimit(RLIMIT_FSIZE, &none);
  // The result is kept and required later, because limit and signal handler belong to the whole
  // process and have to be restored even if the case ends here.
  const bool isTold = waitToSee("GenericDialog/Window/Main") && waitToSee("TermsDialog/Window/Agree");
  setrlimit(RLIMIT_FSIZE, &usual);
  std::signal(SIGXFSZ, handler);
  REQUIRE(isTold);
  own->setFaults([](const std::string&) { return Fault{Fault::BadGateway}; });  // so that the game stays busy loading
  run->wait(0.5);
  run->tap("TermsDialog/Window/Agree");
  run->wait(1);
  CHECK(run->until("LoadingOverlay", 0));
  run->tap("GenericDialog/Window/Main");
  CHECK(run->gone("GenericDialog", 1));
}
