/*
 * Brings a freshly started game into a chosen state by the same services and events that the game
 * itself uses. enterMenu runs the steps strictly one after another: scenes and hero first, then
 * gifts, battles and skipped days, and the connection last. Gifts and progress are debug requests
 * to the server, after which the player's local data is either extended with the answer or fetched
 * again. Battles are never fought: playBattle publishes the events of one and waits for the
 * result.
 */
#include "playtests/windows/check/Before.h"

#include <chrono>
#include <sstream>

#include "framework/accounts/Authentication.h"
#include "framework/modules/SceneLoader.h"
#include "framework/server/ServerModule.h"
#include "framework/texts/LocalizationModule.h"
#include "game/assignments/AssignmentManager.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/requests/DebugRequests.h"
#include "game/social/chat/ConnectionManager.h"
#include "playtests/windows/check/RunningGame.h"
#include "servers/gameserver/GameServer.h"

using namespace Corvane::Core;

// Each wait is needed by the next step: the texts are ready before the scenes load, and the
// player's data is there before anyone asks whether he has a hero.
static engine::Task<> openScenes() {
  co_await project().get<LocalizationModule>().waitForInit.task();
  std::vector<std::string> scenes{"Services", "Windows"};
  co_await project().get<SceneLoader>().LoadScenesAsync(scenes);
  co_await service<QV::Meta::PlayerManager>().untilPlayerData();
  auto& heroes = service<QV::Meta::LegendsManager>();  // nobody sees a menu without a hero
  if (!heroes.havePickedStartHero()) (void)co_await heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"));
}

// Skips days only after the player's accounts are linked, as the login proof for linking expires within minutes.
static engine::Task<> skipDays(GameServer& server, double days) {
  const auto& accounts = project().get<Authentication>();
  co_await engine::until([&] { return !accounts.isBusy(); });
  // The server counts in seconds, so half a day is 43200. The refresh afterwards lets the client
  // see what has changed with the new day.
  server.skipTime(int64_t(days * 86400));
  co_await refreshPlayer();
}

engine::Task<> enterMenu(Before before, GameServer* server) {
  co_await openScenes();
  co_await give(std::move(before.gifts));
  for (int i = 0; i < before.battles; i++) co_await playBattle();
  if (server && before.daysAhead > 0) co_await skipDays(*server, before.daysAhead);
  service<QV::ConnectionManager>().Connect();
}

namespace {
// Turns one line of text into a request: "HeroCard,50,Zoe" gives the type HeroCard as its number,
// the amount "50" as text and the parameter "Zoe".
struct Gift : QV::Server::DataChangeServerAction<QV::Server::RewardResponseObject> {
  explicit Gift(std::istringstream text) : DataChangeServerAction("debugAddReward") {
    std::string type, amount, parameter;
    std::getline(text, type, ',');
    std::getline(text, amount, ',');
    // Reads to the end of the line, so a parameter may contain commas. If there is none, as in
    // "ClanFeature,1", it stays empty.
    std::getline(text, parameter);
    postData.set("type", int(QV::Server::RewardDataRaw::RewardTypeFromString(type)));
    postData.set("amount", amount).set("params", parameter);
  }
};
}  // namespace

engine::Task<> give(std::vector<std::string> gifts) {
  for (const std::string& text : gifts) {
    if (text.starts_with("Trophies,")) {  // trophies are no type of reward
      // For "Trophies,200" the comma is at 8, so the number is read from position 9 on. A text
      // that is no number counts as 0.
      auto add = std::make_shared<QV::Server::DebugAddTrophiesAction>(std::atoi(text.c_str() + text.find(',') + 1));
      co_await project().get<ServerModule>().LoadRequest(add);
      co_await refreshPlayer();
      continue;
    }
    auto gift = std::make_shared<Gift>(std::istringstream(text));
    co_await project().get<ServerModule>().LoadRequest(gift);
    // A gift that the server refuses is passed over, and the remaining ones are still given.
    if (!gift->isSuccess()) continue;
    // The rewards in the answer are added to the local data directly, so this way needs no
    // refresh, unlike the trophies above.
    for (const QV::Server::RewardDataRaw& reward : gift->serverResult->rewards)
      service<QV::Meta::PlayerManager>().data.AddReward(reward, false);
  }
}

engine::Task<> refreshPlayer() { co_await service<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync(); }

// Needs a selected hero, which openScenes provides. The events must come in the order of a real
// battle: connected, started, ended.
engine::Task<> playBattle() {
  const auto& result = service<QV::Game::GameResultHolder>();
  const auto time = std::chrono::system_clock::now().time_since_epoch();  // so that each run's battles have new ids
  publish(QV::Events::ConnectedToBattle{.battleId = "window " + std::to_string(time.count())});
  const QV::Meta::PlayerLegend& hero = *service<QV::Meta::LegendsManager>().selected;
  publish(QV::Events::GameStart{service<QV::Meta::ModeSlotsManager>().GetSelectedGameMode(), &hero});
  QV::Events::BattleEndForMeEvent end;
  end.playerPosition = 1;
  end.playerKills = 5;
  end.playerAssists = 2;
  end.legendLink.ability = hero.ability();
  publish(QV::Events::BattleEndedForMe{end});
  // Returns only when the result has left the waiting state, so callers can show it at once. There
  // is no time limit.
  co_await engine::until([&] { return result.dataState() != QV::Game::GameResultHolder::DataState::WaitingForServer; });
}

engine::Task<> earnRewards() {
  using namespace QV::Server;
  auto& server = project().get<ServerModule>();
  // Each group needs an entry at 1, as its target is the progress that is sent; at() throws if
  // there is none.
  for (const auto* group : service<QV::Meta::AssignmentManager>().groups) {
    const std::string DONE = "1";
    co_await server.LoadRequest(std::make_shared<DebugSetAssignmentProgressServerAction>(
        group->groupCode, DONE, group->assignments.at(1)->target));
    co_await server.LoadRequest(std::make_shared<DebugSetAssignmentsMilestoneServerAction>(group->groupCode, 3));
  }
  co_await server.LoadRequest(std::make_shared<DebugSetSeasonPassTierAction>(5));
  co_await server.LoadRequest(std::make_shared<DebugSetMasteryPathProgressServerAction>(2));
  co_await server.LoadRequest(std::make_shared<DebugAddTrophiesAction>(200));
  // One refresh is enough for all the requests above, since they change the data on the server.
  co_await refreshPlayer();
}
