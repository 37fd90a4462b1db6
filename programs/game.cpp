// The game itself: its menus, and battles against bots or other players
// CMake links: engine framework game servers/gameserver servers/database simulation lockstep
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/ScriptedRun.h"
#include "engine/core/Time.h"
#include "engine/window/Program.h"
#include "framework/basics/GameName.h"
#include "framework/gui/GenericDialog.h"
#include "framework/modules/Project.h"
#include "framework/realtime/RelayAddress.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/events/FlowEvents.h"
#include "servers/database/Database.h"
#include "servers/gameserver/FaultsOption.h"
#include "servers/gameserver/GameServer.h"

using namespace Corvane::Core;

static std::string savedGame() { return engine::Device::get().dataFolder + "/players.db"; }
static bool isLocked(const std::string& file) {  // the file exists, but can't be used: another user made it
  return access(file.c_str(), F_OK) == 0 && access(file.c_str(), R_OK | W_OK) != 0;
}

static engine::Task<> showDamage(engine::Engine& engine) {
  co_await engine::nextFrame();  // a dialog that is opened earlier would lie under the loading cover
  auto& project = Project::current().container();
  auto& texts = project.get<LocalizationModule>();
  project.get<EventAggregator>().Publish(QV::Gui::GenericDialogData::CreateDialog(
      texts.Localize("ID_DamagedRecord"), texts.LocalizeFormat("ID_DamagedRecordDesc", savedGame()),
      texts.Localize("ID_Exit"), [&engine] { engine.quit(); }, true, {}, true));
}

// With a damaged database no server runs, so the game itself tells the player about it.
static void tellOfDamage(engine::Engine& engine) {
  using QV::Events::StartLoading;
  auto& events = Project::current().container().get<EventAggregator>();
  events.GetEvent<StartLoading>().Subscribe([&engine](const StartLoading& event) {
    if (event.type == StartLoading::LoadingType::AppStart) (void)showDamage(engine);
  });
}

int main(int argc, char** argv) {
  std::unique_ptr<GameServer> server;
  std::string address, relay, faults;
  bool isVeteran = false;
  const engine::ProgramOptions options(argc, argv,
                                       {{"--veteran", isVeteran, "new players have their first steps behind them"},
                                        {"--relay HOST:PORT", addressInto(relay), "others are met there (./run relay)"},
                                        {"--server HOST:PORT", addressInto(address),
                                         "players are kept there, so that friends find each other (./run gameserver)"},
                                        faultsOption(faults)});
  const bool isScript = !options.script.empty();
  const bool isToRepeat = isScript || !options.watched.empty() || !options.record.empty();
  return engine::runProgram(options, {.title = GAME_NAME}, [&](engine::Engine& engine) {
    auto& enviroment = Project::start().container().get<ServerEnviroment>();
    if (!address.empty()) {
      enviroment.object().setName(address);
      enviroment.url = "http://" + address;
      enviroment.wsUrl = "ws://" + address;
    }
    try {
      server =
          GameServer::unlessSet(enviroment, {.veterans = isVeteran, .neighbours = true, .seed = isToRepeat ? 1u : 0u});
    } catch (const std::exception& error) {
      engine::logError(error.what());
      enviroment.url = "http://127.0.0.1:1";  // no server listens there
      const bool isDamaged = dynamic_cast<const DamagedDatabase*>(&error) || isLocked(savedGame());
      if (isDamaged) tellOfDamage(engine);  // if the disk is full instead, SystemMenu tells the player
    }
    Project::current().container().get<RelayAddress>().address = relay;
    if (server && !faults.empty()) server->setFaults(faultsFrom(faults));
    if (!server && (isVeteran || !faults.empty()))
      engine::logWarning("--veteran and --faults are the server's: give them to ./run gameserver");
    engine::ScriptedRun::isRepeatable = isToRepeat && server && faults.empty();
    if (isScript || engine::ScriptedRun::isRepeatable) holdScripts(engine);
    // Other players don't wait for a script: with a relay, it runs in real time.
    if (isScript && !relay.empty())
      engine.at(engine::Stage::Input).add(&Project::current(), [next = std::chrono::steady_clock::now()]() mutable {
        next += std::chrono::microseconds(int64_t(engine::Time::unscaledDelta() * 1e6));
        std::this_thread::sleep_until(next);
      });
    (void)engine.scenes.load("Start", engine::Scenes::Load::Alone);
  });
}
