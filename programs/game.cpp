// The game: home, battles against bots, and home again
// rooms: engine framework game outside/gameserver simulation lockstep
#include "engine/window/Program.h"
#include "framework/core/Project.h"
#include "framework/server/ServerModule.h"
#include "outside/gameserver/GameServer.h"

using namespace Corvane::Core;

int main(int argc, char** argv) {
  std::unique_ptr<GameServer> server;
  const bool isScript = std::find(argv, argv + argc, std::string_view("--script")) != argv + argc;
  return engine::runProgram(argc, argv, {.title = "Game"}, [&](engine::Engine& engine) {
    server = GameServer::unlessSet(Project::start().container().get<ServerEnviroment>(), true);
    // A script goes on as fast as it can, but not past a reply of the server.
    ServerModule& requests = Project::current().container().get<ServerModule>();
    if (isScript)
      engine.at(engine::Stage::Input).add(&requests, [&requests] {
        if (requests.isProcessing()) engine::Engine::waitForPosted(engine::Time::unscaledDelta());
      });
    (void)engine.scenes.load("Start", engine::Scenes::Load::Alone);
  });
}
