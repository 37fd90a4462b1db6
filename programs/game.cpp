// The game: home, battles against bots, and home again. --faults "delay=200 502=10" tries a bad connection
// rooms: engine framework game outside/gameserver simulation lockstep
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
  std::string address;     // "--server HOST:PORT": where players are kept, so that friends find each other
  std::string relay;       // "--relay HOST:PORT": where others are met
  std::string faults;      // "--faults TEXT"
  bool isVeteran = false;  // "--veteran": new players have their first steps behind them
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
    server = GameServer::unlessSet(enviroment, {.veterans = isVeteran, .neighbours = true});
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
