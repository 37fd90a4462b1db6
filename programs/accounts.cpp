// Shows who is signed in on this device, and links, switches and unlinks accounts
// CMake links: engine framework game servers/gameserver
#include "engine/window/Program.h"
#include "framework/modules/Project.h"
#include "framework/modules/SceneLoader.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "framework/texts/LocalizationModule.h"
#include "servers/gameserver/FaultsOption.h"
#include "servers/gameserver/GameServer.h"

using namespace Corvane::Core;

static engine::Task<> open() {
  engine::Container& project = Project::current().container();
  co_await project.get<LocalizationModule>().waitForInit.task();
  project.get<SceneLoader>().LoadScenes({"Accounts"});
}

int main(int argc, char** argv) {
  std::string faults;
  const engine::ProgramOptions options(argc, argv, {faultsOption(faults)});
  std::unique_ptr<GameServer> server;
  return engine::runProgram(options, {.title = "Accounts"}, [&](engine::Engine& engine) {
    server = GameServer::unlessSet(Project::start().container().get<ServerEnviroment>());
    holdScripts(engine);
    if (server && !faults.empty()) server->setFaults(faultsFrom(faults));
    (void)open();
  });
}
