// Shows who is signed in on this device, and links, switches and parts accounts; --faults "502=40" tries a bad server
// rooms: engine framework game outside/gameserver
#include "engine/window/Program.h"
#include "framework/core/LocalizationModule.h"
#include "framework/core/Project.h"
#include "framework/core/SceneLoader.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "outside/gameserver/GameServer.h"

using namespace Corvane::Core;

static engine::Task<> open() {
  engine::Container& project = Project::current().container();
  co_await project.get<LocalizationModule>().waitForInit.task();
  project.get<SceneLoader>().LoadScenes({"Accounts"});
}

int main(int argc, char** argv) {
  std::string faults;
  std::vector<char*> others;
  for (int i = 0; i < argc; i++) {
    if (std::string_view(argv[i]) == "--faults" && i + 1 < argc) faults = argv[++i];
    else others.push_back(argv[i]);
  }
  std::unique_ptr<GameServer> server;
  return engine::runProgram(int(others.size()), others.data(), {.title = "Accounts"}, [&](engine::Engine& engine) {
    server = GameServer::unlessSet(Project::start().container().get<ServerEnviroment>());
    holdScripts(engine);
    if (server && !faults.empty()) server->setFaults(faultsFrom(faults));
    (void)open();
  });
}
