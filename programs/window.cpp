// Opens one window of the game: ./run window TrailsDialog [--script FILE]
// rooms: engine framework game outside/gameserver
#include "engine/window/Program.h"
#include "framework/core/Project.h"
#include "framework/core/SceneEvents.h"
#include "framework/core/SceneLoader.h"
#include "framework/gui/GUIMenu.h"
#include "framework/server/ServerModule.h"
#include "outside/gameserver/GameServer.h"

using namespace Corvane::Core;

static engine::Task<> open(std::string name) {
  engine::Container& project = Project::current().container();
  co_await project.get<LocalizationModule>().waitForInit.task();
  std::vector<std::string> scenes{"Windows"};
  co_await project.get<SceneLoader>().LoadScenesAsync(scenes);
  project.get<GUIModule>().menu()->Open(name);
}

int main(int argc, char** argv) {
  if (argc < 2 || argv[1][0] == '-') return std::fprintf(stderr, "./run window NAME\n"), 2;
  std::string name = argv[1];
  std::unique_ptr<GameServer> server;
  return engine::runProgram(argc - 1, argv + 1, {.title = name}, [&](engine::Engine&) {
    server = GameServer::unlessSet(Project::start().container().get<ServerEnviroment>());
    (void)open(name);
  });
}
