// The game: home, battles against bots or others, and home again
// rooms: engine framework game outside/gameserver simulation lockstep
//
// --veteran             new players have their first steps behind them
// --relay HOST:PORT     others are met there (./run relay)
// --server HOST:PORT    players are kept there, so that friends find each other (./run gameserver)
// --faults "delay=200 502=10"   a bad connection
#include <chrono>
#include <thread>

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/window/Program.h"
#include "framework/core/Project.h"
#include "framework/realtime/RelayAddress.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "outside/gameserver/GameServer.h"

using namespace Corvane::Core;

int main(int argc, char** argv) {
  std::unique_ptr<GameServer> server;
  std::vector<char*> others;
  std::string address, relay, faults;
  bool isVeteran = false;
  for (int i = 0; i < argc; i++) {
    const std::string_view option = argv[i];
    if (option == "--server" && i + 1 < argc) address = argv[++i];
    else if (option == "--relay" && i + 1 < argc) relay = argv[++i];
    else if (option == "--faults" && i + 1 < argc) faults = argv[++i];
    else if (option == "--veteran") isVeteran = true;
    else others.push_back(argv[i]);
  }
  const bool isScript = std::find(argv, argv + argc, std::string_view("--script")) != argv + argc;
  return engine::runProgram(int(others.size()), others.data(), {.title = "Game"}, [&](engine::Engine& engine) {
    auto& enviroment = Project::start().container().get<ServerEnviroment>();
    if (!address.empty()) {
      enviroment.url = "http://" + address;
      enviroment.wsUrl = "ws://" + address;
    }
    try {
      server = GameServer::unlessSet(enviroment, {.veterans = isVeteran, .neighbours = true});
    } catch (const std::exception& error) {  // as on a full disk, of which the game tells the player
      engine::logError(error.what());
      enviroment.url = "http://127.0.0.1:1";  // nobody is there
    }
    Project::current().container().get<RelayAddress>().address = relay;
    if (server && !faults.empty()) server->setFaults(faultsFrom(faults));
    if (!server && (isVeteran || !faults.empty()))
      engine::logWarning("--veteran and --faults are the server's: give them to ./run gameserver");
    if (isScript) holdScripts(engine);
    // Others don't wait for a script.
    if (isScript && !relay.empty())
      engine.at(engine::Stage::Input).add(&Project::current(), [next = std::chrono::steady_clock::now()]() mutable {
        next += std::chrono::microseconds(int64_t(engine::Time::unscaledDelta() * 1e6));
        std::this_thread::sleep_until(next);
      });
    (void)engine.scenes.load("Start", engine::Scenes::Load::Alone);
  });
}
