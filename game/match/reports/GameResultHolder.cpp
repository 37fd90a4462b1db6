/*
 * Reports the start and the end of a battle to the server and brings the answer into the player's
 * record. A result moves the state from NoData to WaitingForServer, and a successful answer moves
 * it on to ServerResponseData; a new battle, a new login or a failure leads back to NoData. The
 * end report is saved on the device before it is sent, and deliver() settles that saved copy, both
 * for a fresh report and for one that sendUnanswered() repeats. Requests are coroutines, so the
 * state and the saved record may have changed by the time an answer comes.
 */
#include "game/match/reports/GameResultHolder.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/accounts/Authentication.h"
#include "framework/modules/PersistenceModule.h"
#include "framework/server/ServerError.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/reports/GameTime.h"
#include "game/match/reports/UnansweredReport.h"
#include "game/progression/XpPoolManager.h"
#include "game/requests/PlayerDataRequest.h"

namespace QV::Game {
using namespace Corvane::Core;
using Analytics::BattleAnalyticsData, engine::logError, engine::logInfo;

COMPONENT(GameResultHolder)

bool GameResultEvent::isValid() const { return dataHolder->hasResult(); }
// Counts from the end of the list, where the latest killer is. With killers A, B, C, m_Hero 0
// gives index 3 - 1 - 0 = 2, which is C, and 1 gives B. Past the first killer, or with an empty
// list, the name is empty.
std::string GameResultEvent::GetEventHero() const {
  const auto& killers = dataHolder->killedBy();
  return m_Hero < killers.size() ? killers[killers.size() - 1 - m_Hero].first : "";
}
// The position moves on even when the answer is false; GetEventHero() then returns an empty name
// until ResetHeroPointer() is called.
bool GameResultEvent::MoveToNextHero() const { return ++m_Hero < dataHolder->killedBy().size(); }
bool FinishBattleEvent::isValid() const { return dataHolder->hasResult(); }
std::string FinishBattleEvent::GetEventHero() const { return dataHolder->heroId(); }

// The player's data reaches this object as an IBattleReport, for modeInReport() and
// sendUnanswered().
void GameResultHolder::Construct() { m_PlayerManager->data.battleReport = this; }

engine::Task<> GameResultHolder::InitAsync() {
  hear<Events::ConnectedToBattle>([this](const Events::ConnectedToBattle& battle) {
    // The new id is stored in either case, and the former one is needed below to tell a restarted
    // program from a mere reconnection.
    const std::string last = std::exchange(m_LastBattleId, battle.battleId);
    // A new battle starts without killers. A reconnection keeps those of the battle so far.
    if (!battle.reconnect) return m_KilledBy.clear();
    // No battle was known: the program was restarted during this one. GameStart, which sets the mode, won't come again.
    if (last.empty()) m_StartedGame = m_GameFlow->StartedGameMode();
    else if (last != battle.battleId) logError("reconnect to different battle");
  });
  hear<Events::GameStart>([this](const Events::GameStart& game) {
    // Without this, report() would refuse the result of the next battle, because the state would
    // still be that of the last one.
    m_State = DataState::NoData;
    m_StartedGame = game.gameDefinition;
    (void)SendBattleStartToServer();
  });
  hear<Events::KilledMe>([this](const Events::KilledMe& killed) {
    if (killed.by) RegisterKillMe(*killed.by);
  });
  hear<Events::BattleEndedForMe>([this](auto& end) { SimpleGameEnd(end.result); });
  // An answer still under way belongs to the former session. With this state
  // SendBattleResultToServer() drops it.
  hear<Server::RelogEvent>([this](auto&) { m_State = DataState::NoData; });
  co_return;
}

std::string GameResultHolder::modeInReport() const {
  // report() enters WaitingForServer only with a started game, so the pointer is set here.
  return m_State == DataState::WaitingForServer ? m_StartedGame->analyticName() : "";
}
void GameResultHolder::ClearData() {
  m_State = DataState::NoData;
  m_KilledBy.clear();
  m_ServerResponce = {};
}

std::string GameResultHolder::heroOf(const Meta::LegendLink& link) const {
  return m_LegendsManager->GetPlayerLegend(link.ability).definitionName();
}

void GameResultHolder::RegisterKillMe(const Meta::LegendLink& killer) {
  std::string id = heroOf(killer);
  auto known = std::find_if(m_KilledBy.begin(), m_KilledBy.end(), [&](auto& entry) { return entry.first == id; });
  if (known == m_KilledBy.end()) m_KilledBy.emplace_back(id, 1);
  else {
    known->second++;
    // Moves the killer to the end and keeps the order of the others: if A kills again, A1 B1 C1
    // becomes B1 C1 A2. GetEventHero() relies on this order.
    std::rotate(known, known + 1, m_KilledBy.end());
  }
}

// ---- The reports

engine::Task<> GameResultHolder::SendBattleStartToServer() {
  const Meta::PlayerLegend& hero = *m_LegendsManager->selected;
  const Server::Pings pings = m_RealtimeConnection ? m_RealtimeConnection->pingCache.pings : Server::Pings();
  auto start = std::make_shared<Server::BattleStartServerAction>(
      m_LastBattleId, m_StartedGame->analyticName(), hero.definitionName(), hero.selectedVariantIndex(), pings);
  // A failed start report is only logged. Unlike the end report, it isn't kept for another try.
  co_await m_ServerModule->LoadRequest(start);
  if (start->isSuccess()) logInfo("#battle-result# battle start - report to server success");
  else logError("#battle-result# battle start - report to server failed");
}

// BattleEndedForMe may come twice for one battle: when the player has died for the last time, and when he reconnects
// after that. Only the first one is reported.
void GameResultHolder::report(const Result& result) {
  if (m_State != DataState::NoData || !m_StartedGame) return;
  // Set before the coroutine starts, so that a second result finds the state changed and is turned
  // away.
  m_State = DataState::WaitingForServer;
  // A copy, because the sending goes on in a later frame, when the event's own result may be gone.
  m_Result = result;
  m_HeroId = heroOf(result.legendLink);
  (void)SendBattleResultToServer();
}

engine::Task<> GameResultHolder::SendBattleResultToServer() {
  co_await engine::nextFrame();
  auto [menuSeconds, battleSeconds] = m_GameTime->takeBattleSeconds();
  Server::BattleEndServerAction::Battle battle{.place = m_Result.playerPosition,
                                               .inTeamPosition = m_Result.inTeamPosition,
                                               .eliminations = m_Result.playerKills,
                                               .assists = m_Result.playerAssists,
                                               .coins = m_Result.playerCoins,
                                               .scavengeTokens = m_Result.scavengeTokens,
                                               .heroTokens = m_Result.hotwTokens,
                                               .battleId = m_LastBattleId,
                                               .analyticsName = m_StartedGame->analyticName(),
                                               .rewardSheet = m_StartedGame->config.RewardSheet,
                                               .heroId = m_HeroId,
                                               .killedBy = m_KilledBy,
                                               .menuSeconds = menuSeconds,
                                               .battleSeconds = battleSeconds};
  auto action = std::make_shared<Server::BattleEndServerAction>(battle);
  if (m_ModeSlotsManager->WasItEventGame(*m_StartedGame)) action->AddEventModeName(m_StartedGame->modeName());
  // Must come before keep(), which copies the form. If listeners added fields after that, the
  // saved form would differ from the sent one, and deliver() would take it for another battle's
  // and never clear it.
  m_EventAggregator->Publish(BattleEndDataCollector{action.get(), &m_Result});
  // Saved before sending, so that the report survives if the program ends before the answer. It
  // replaces a report saved earlier for this server.
  keep(*action);
  co_await deliver(action);
  if (m_State != DataState::WaitingForServer) co_return;  // the player has a new session, or a new battle
  if (action->isSuccess()) take(*action);
  else {
    // The saved report remains for sendUnanswered(), unless deliver() has just given it up.
    logError("#battle-result# failed to send battle result");
    m_State = DataState::NoData;  // so that the menu doesn't wait for it
  }
}

// The map sorts the fields by name, so two forms compare equal whatever the order in which their
// fields were set.
static auto formOf(const Server::BattleEndServerAction& action) {
  return std::map<std::string, std::string>(action.postData.begin(), action.postData.end());
}

// Each server has a record of its own, which waits while the player uses another server. Former versions kept one
// record for all servers.
std::string GameResultHolder::recordName() const {
  return ISerializationProvider::nameOf<UnansweredReport>() + " " + m_ServerModule->enviroment->object().name();
}
UnansweredReport GameResultHolder::kept() const {
  // The record without a server's name is only a fallback for reading: keep() and deliver() save
  // under recordName().
  const std::string name = recordName();
  return m_PersistenceModule->Load(name) ? m_PersistenceModule->Load<UnansweredReport>(name)
                                         : m_PersistenceModule->Load<UnansweredReport>();
}
void GameResultHolder::keep(const Server::BattleEndServerAction& action) {
  // The account is saved too, since sendUnanswered() must not send one player's battle for another
  // who logs in on this device.
  const std::string accountId = m_Authentication->primaryAccount().firebaseAccountId();
  m_PersistenceModule->Save(recordName(), UnansweredReport{.accountId = accountId, .form = formOf(action)});
}

// A report that is refused again and again is given up: else no session could begin any more.
engine::Task<> GameResultHolder::deliver(std::shared_ptr<Server::BattleEndServerAction> action) {
  constexpr int PATIENCE = 3;
  co_await m_ServerModule->LoadRequest(action);
  // Loaded after the wait, not before it, since keep() may have saved another report in the
  // meantime.
  UnansweredReport report = kept();
  if (report.form != formOf(*action)) co_return;  // the kept report is of a newer battle
  const bool isClosed = std::dynamic_pointer_cast<const MaintenanceServerError>(action->error) != nullptr;
  // Only an answer that rejects the report counts. A lost connection gives no result and adds
  // nothing, and neither does maintenance. The count is saved with the report, so with two
  // refusals on record the next one makes 3 and ends the attempts.
  report.refusals += action->serverResult && !action->isSuccess() && !isClosed;
  // An empty form is the sign for sendUnanswered() that nothing is left to send.
  if (action->isSuccess() || report.refusals >= PATIENCE) report = {};
  m_PersistenceModule->Save(recordName(), report);
}

engine::Task<bool> GameResultHolder::sendUnanswered() {
  UnansweredReport report = kept();
  // True means that nothing stands in the way: there is no report, or it belongs to another
  // account and stays saved.
  if (report.form.empty() || report.accountId != m_Authentication->primaryAccount().firebaseAccountId()) co_return true;
  logInfo("#battle-result# the last battle is reported again");
  auto action = std::make_shared<Server::BattleEndServerAction>(Server::BattleEndServerAction::Battle{});
  // Whatever the constructor put in for the empty battle is removed, so that the form equals the
  // saved one exactly, as deliver() demands.
  action->postData = {};
  for (const auto& [name, value] : report.form) action->postData.set(name, value);
  // take() isn't called for a repeated report, so it fills no end screen and publishes no result
  // events.
  co_await deliver(action);
  co_return action->isSuccess() || action->error->isInfoError();
}

void GameResultHolder::take(const Server::BattleEndServerAction& action) {
  // Must come first: trophies(), trophiesAftermatch(), isConsideredAsWin() and wasInClan() read
  // this copy below.
  m_ServerResponce = *action.serverResult;
  const Server::BattleEndServerResult& response = m_ServerResponce;
  const std::string mode = m_StartedGame->analyticName();
  Meta::PlayerData& player = m_PlayerManager->data;
  logInfo(response.ToString());
  // Compared before the player's record is updated below. With 3 such modes it holds when the
  // record shows 3 battles played.
  bool isLastOfTheFirst = int(m_ModeSlotsManager->ftueModes().size()) == player.totalPlayedBattles();
  if (isLastOfTheFirst && BattleAnalyticsData::IsCountedInAllPlayedBattles(mode))
    m_ModeSlotsManager->RevealAfterFtueBattleFinished();

  m_Result.baseXp = m_Result.clampedXp = response.xpFromPool;
  m_Result.doubledXp = response.doubledXp;
  m_Result.trophies = trophies().addedTrophies;
  m_Result.trophiesWinstreak = trophies().winStreakTrophies;
  m_Result.totalTrophies = trophiesAftermatch();
  m_Result.beforeBattleRank = trophies().rankLast;
  m_Result.oldWinstreak = response.oldWinStreak;
  m_Result.newWinstreak = response.newWinStreak;
  m_Result.consideredAsWin = isConsideredAsWin();
  m_Result.towBattleData = response.towData;
  m_Result.scavengeBattleData = response.scavengeBattleData;
  m_Result.heroOfTheWeekBattleData = response.hotwBattleData;
  m_Result.clanPoints = wasInClan() ? response.clanPoints : 0;
  // The listeners get the completed result, but hasResult() is still false at this point.
  m_EventAggregator->Publish(m_Result);

  // The uses and the killed NPCs are read from the action, where listeners of
  // BattleEndDataCollector had the chance to enter them.
  player.battleAnalytics().AddBattleUsage(mode, {action.ability, action.gadget, action.dash, m_Result.playerCoins,
                                                 m_Result.playerKills, action.killedNpcs});
  player.UpdateAfterBattle(m_Result.playerPosition, response, mode, m_LastBattleId, m_KilledBy, m_HeroId);
  // Set before the two events, whose isValid() asks hasResult(), and after the player's record has
  // been updated. Both events point to this object, so they show its present data and not a copy.
  m_State = DataState::ServerResponseData;
  m_EventAggregator->Publish(GameResultEvent(*this));
  m_EventAggregator->Publish(FinishBattleEvent(*this));
}

// ---- The server's answer

int GameResultHolder::gainedXpTotal() const {
  const auto& week = m_ServerResponce.hotwBattleData;
  // For example, 40 from the pool, 40 doubled and a bonus of 10 make 90. Without hero of the week
  // data the bonus is 0.
  return m_ServerResponce.xpFromPool + m_ServerResponce.doubledXp + (week ? week->bonusXp : 0);
}
// The pool as the battle left it. xpPoolBefore() adds the battle's share again: 60 left and 40
// gained mean 100 before.
int GameResultHolder::xpPoolAfter() const { return m_ServerResponce.xpPool.as<Meta::XpPoolRaw>().xp; }
int GameResultHolder::crateTokens() const {
  const auto* tokens = m_ServerResponce.GetRewardOfTyppe(Server::RewardType::CrateToken);
  return tokens ? tokens->amount : 0;
}
bool GameResultHolder::crateTokensLimited() const {
  const auto* tokens = m_ServerResponce.GetRewardOfTyppe(Server::RewardType::CrateToken);
  // Also false when the answer holds no crate tokens at all.
  return tokens && tokens->addDetails == "Clamped";
}

}  // namespace QV::Game
