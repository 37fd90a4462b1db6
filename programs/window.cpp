// Opens one window of the game, or checks all of them
// CMake links: engine framework game servers/gameserver playtests/windows/check
#include <filesystem>

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/ScriptedRun.h"
#include "engine/window/Program.h"
#include "framework/modules/Project.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "framework/texts/LocalizationModule.h"
#include "framework/texts/TestLanguages.h"
#include "game/flow/events/FlowEvents.h"
#include "game/gui/lessons/MenuTutorialsManager.h"
#include "game/requests/Rewards.h"
#include "playtests/windows/check/Before.h"
#include "playtests/windows/check/Openings.h"
#include "playtests/windows/check/PressCheck.h"
#include "playtests/windows/check/RunningGame.h"
#include "playtests/windows/check/SightCheck.h"
#include "servers/gameserver/FaultsOption.h"
#include "servers/gameserver/GameServer.h"

using namespace Corvane::Core;

static std::vector<std::string> names() {
  const engine::Engine engine;
  std::vector<std::string> all = everyOpening();
  all.insert(all.begin(), {"all", "press"});
  return all;
}

static engine::Task<> open(std::string name, std::string offer, Before before, GameServer* server, bool isForPicture) {
  const bool hasFought = before.battles > 0;
  co_await enterMenu(std::move(before), server);
  if (name == "OfferDialog") (void)openOffer(offer);
  else openWindow(name);
  // The event below opens the windows that follow a battle. For a picture, only this window may be open.
  if (!hasFought || isForPicture) co_return;
  service<QV::Meta::MenuTutorialsManager>().object().setActive(true);
  publish(QV::Events::GameFlowEnterMenu{.isAfterFinishedBattle = true});
}

static bool takePicture(engine::Engine& engine, const std::string& name, const std::string& file) {
  // `until` waits up to 60 seconds, as the battles of the option --battles are played before the window opens. `wait`
  // lets the window move into its place.
  const std::string window = name == "Veteran" ? "PlayerProfileDialog" : name;
  const std::string script = "until " + window + " 60\nwait 1.5\npicture \"" + file + "\"";
  const int failures = engine::ScriptedRun(engine).run(script, name);
  engine.quit();
  return failures == 0;
}

int main(int argc, char** argv) {
  std::string name, offer = "StarterPack", faults, picture, pictures, language;
  Before before;
  const auto addGift = [&](const std::string& gift) {
    const std::string type = gift.substr(0, gift.find(','));
    if (type != "Trophies" && nameOf(QV::Server::RewardDataRaw::RewardTypeFromString(type)) != type)
      throw std::runtime_error("there is no type '" + type + "'");
    before.gifts.push_back(gift);
  };
  const engine::ProgramOptions options(
      argc, argv,
      {{"NAME", name, names,
        "of a window; `all` opens each one and names its mistakes, `press` presses their buttons while the server "
        "fails"},
       {"--picture FILE", picture, Path::New, "draws it"},
       {"--pictures FOLDER", pictures, Path::Folder, "with `all`, one of each"},
       {"--give TYPE,N,WHAT", addGift,
        "before it opens, the player gets this, such as HeroCard,50,Zoe; as often as one likes"},
       {"--offer PACK,WHAT", offer, "which one OfferDialog shows, such as StarterPack or HeroBundle,Zoe"},
       {"--battles N", before.battles, 0, 100, "and has won so many"},
       {"--ahead DAYS", before.daysAhead, 0, 3650, "and comes back after so long; `all` and `press` begin then"},
       {"--language NAME", language, languageNames, "what the game speaks"},
       faultsOption(faults)});
  if (name == "all") return SightCheck(options, before.daysAhead, pictures).run();
  if (name == "press") return PressCheck(options, before.daysAhead).run();
  if (options.data.empty()) {  // a folder of its own, so that the player of ./run game stays unchanged
    engine::Device::get().dataFolder += "/window";
    std::filesystem::create_directories(engine::Device::get().dataFolder);
  }
  std::unique_ptr<GameServer> server;
  const engine::Window::Options window{.title = name, .isHidden = !picture.empty()};
  bool isFine = true;
  const int result = engine::runProgram(options, window, [&](engine::Engine& engine) {
    server = GameServer::unlessSet(Project::start().container().get<ServerEnviroment>(), {.neighbours = true});
    // Players download these files from the server; this program reads them directly, to show changes at once.
    engine::Content::addFolder("downloads");
    holdScripts(engine);
    if (!language.empty()) (void)speak(project().get<LocalizationModule>(), language);
    if (server && !faults.empty()) server->setFaults(faultsFrom(faults));
    (void)open(name, offer, before, server.get(), !picture.empty());
    if (!picture.empty()) isFine = takePicture(engine, name, picture);
  });
  return isFine ? result : 1;
}
