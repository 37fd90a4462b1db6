// The game: home, battles against bots, and home again
// rooms: engine framework game outside/gameserver simulation lockstep
#include <chrono>
#include <thread>

#include "engine/core/Time.h"
#include "engine/window/Program.h"
#include "framework/core/Project.h"
#include "framework/realtime/RelayAddress.h"
#include "framework/server/ServerModule.h"
#include "outside/gameserver/GameServer.h"

using namespace Corvane::Core;

int main(int argc, char** argv) {
  std::unique_ptr<GameServer> server;
  std::string relay;  // "--relay HOST:PORT": where others are met
  for (int i = 1; i + 1 < argc; i++)
    if (std::string_view(argv[i]) == "--relay") {
      relay = argv[i + 1];
      std::copy(argv + i + 2, argv + argc, argv + i);
      argc -= 2;
    }
  const bool isScript = std::find(argv, argv + argc, std::string_view("--script")) != argv + argc;
  return engine::runProgram(argc, argv, {.title = "Game"}, [&](engine::Engine& engine) {
    server = GameServer::unlessSet(Project::start().container().get<ServerEnviroment>(), true);
    Project::current().container().get<RelayAddress>().address = relay;
    // A script goes on as fast as it can, but not past a reply of the server.
    ServerModule& requests = Project::current().container().get<ServerModule>();
    if (isScript)
      engine.at(engine::Stage::Input).add(&requests, [&requests] {
        if (requests.isProcessing()) engine::Engine::waitForPosted(engine::Time::unscaledDelta());
      });
    // Others don't wait for a script.
    if (isScript && !relay.empty())
      engine.at(engine::Stage::Input).add(&requests, [next = std::chrono::steady_clock::now()]() mutable {
        next += std::chrono::microseconds(int64_t(engine::Time::unscaledDelta() * 1e6));
        std::this_thread::sleep_until(next);
      });
    (void)engine.scenes.load("Start", engine::Scenes::Load::Alone);
  });
}
