#pragma once
// For tests: the game from its first scene on, with slim scenes in place of the windows, and the real game server.

#include <doctest/doctest.h>

#include "framework/realtime/RelayAddress.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "playtests/journey/RealClient.h"

using namespace Corvane::Core;
using namespace QV;

inline constexpr const char* MATCH_SCENE =  // a match that shows nothing
    "Root Scene + GameSceneInstaller toInstall=[Match]\n  Match MatchRunner + LocalInput\n  Control SimGameControl\n";

struct SlimGame : RealClient {
  explicit SlimGame(const char* variant = "base") {  // a variant of the tables
    std::filesystem::copy("content", folder.path,
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
    for (const char* scene : {"game/scenes/MainSystemMenu", "game/scenes/MainMenu", "match/GameScene1"})
      folder.write(std::string(scene) + ".scene", "Root Scene + SceneInstaller\n");
    for (const auto& map : std::filesystem::directory_iterator(folder.path / "maps"))
      if (map.path().extension() == ".scene")
        folder.write("maps/" + map.path().filename().string(), "Root Scene + SceneInstaller\n");
    leaveOut("MenuSoundsManager", "game/scenes/game-services.template");
    leaveOut("MenuTutorialsManager", "game/scenes/game-services.template");
    leaveOut("TutorialSetter", "game/scenes/MainScene.scene");
    std::filesystem::remove(folder.path / "game/scenes/FtueScene.scene");
    std::string project = folder.read("Project.template") + "    Relay RelayAddress\n";
    project.insert(project.find("  Configs"),
                   "    Purse LocalStore\n    Reports AnalyticsSites\n    Payments IAPModule\n    Notices "
                   "DesktopNotificationService\n    Log LogModule\n "
                   "   Counters FPSModule\n      Data\n        "
                   "Frames FPSCounter\n");
    folder.write("Project.template", project);
    own.reset();
    next = {.variant = variant, .veterans = true};
    open();
  }
  // If the game is open already, the phone closes it first, and nobody hears a word of it.
  void open(const std::string& relay = "") {
    startClient();
    container().get<RelayAddress>().address = relay;
    module->headers.resize(module->headers.size() - 2);  // removes the test's headers, as the game adds its own
    // TestClient's project gives each request 1 second: too little for the first download of the player's data on a
    // busy machine.
    module->enviroment->timeOuts = ServerEnviroment().timeOuts;
    bus().GetEvent<Events::AppStarted>().Subscribe(module, [this](auto&) { opened++; });
    listen();
    (void)engine->scenes.load("Start", engine::Scenes::Load::Alone);
    REQUIRE(waitFor([&, before = opened] { return opened > before; }));
  }
  virtual void listen() {}  // to the bus of the game that is being opened
  void leaveOut(const std::string& service, const std::string& file) {
    std::string text = folder.read(file);
    folder.write(file, text.erase(text.find(service), service.size()));
  }
  EventAggregator& bus() { return container().get<EventAggregator>(); }
  template <class T> T& service() { return *engine->scenes.find("MainScene")->all<T>().front(); }
  GameFlowManager& flow() { return service<GameFlowManager>(); }
  std::string scenes() {
    std::string names;
    for (engine::Scene* scene : engine->scenes.all())
      if (!scene->name().empty()) names += scene->name() + " ";
    return names;
  }
  bool isHome() { return !flow().isInGameState() && engine->scenes.find("MainMenu"); }

  int opened = 0;
};
