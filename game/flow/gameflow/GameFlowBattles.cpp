// The part of the game flow that leads into a battle and back.
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/content/Constants.h"
#include "framework/content/config/Json.h"
#include "framework/device/SoundsManager.h"
#include "framework/modules/SceneLoader.h"
#include "framework/server/ServerModule.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/gameflow/ISystemMenu.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/networking/RealtimePartyBuilder.h"
#include "game/match/networking/RealtimeTeamBattle.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/match/reports/GameTime.h"
#include "simulation/maps/MapCompiler.h"

namespace QV {
using engine::logInfo;
using LoadingType = Events::StartLoading::LoadingType;

std::string GameFlowManager::StartedLevelName() const {
  return m_StartedGameMode ? m_StartedGameMode->levelName() : "";
}

// ---- Into a battle

// In a party, its leader starts the battle for all.
engine::Task<bool> GameFlowManager::StartSelectedGameMode() {
  if (!isInParty()) co_return co_await StartGameMode(m_ModeSlotsManager->GetSelectedGameMode());
  if (auto* room = m_RealtimeConnection->partyBuilder()) room->SetStartGame();
  co_return false;
}

engine::Task<bool> GameFlowManager::StartGameMode(std::shared_ptr<const GameModeSetting> usedMode,
                                                  std::string useRegion) {
  if (m_IsInGameState || !usedMode) co_return false;  // the player has pressed Play twice
  m_StartedGameMode = std::move(usedMode);
  m_IsInGameState = true;
  m_DenyMenuScenes = m_HasTriedToReturn = false;
  bool isLetIn = co_await beforeBattle();
  if (isLetIn) (void)loadGame(false, useRegion);
  co_return isLetIn;
}

engine::Task<bool> GameFlowManager::beforeBattle() {
  logInfo("#GAME_MODE# starting on map " + m_StartedGameMode->pickedMapName);
  if (m_SystemMenu) m_SystemMenu->ShowLoading();
  if (isInParty()) m_RealtimeConnection->keepBattle();  // a program that is killed now returns to the party
  auto action = std::make_shared<Server::BeforeBattleServerAction>(m_StartedGameMode->analyticName(),
                                                                   m_GameTime->takeMenuSeconds());
  co_await m_ServerModule->LoadRequest(action);
  if (!m_IsInGameState) co_return false;  // OnRelog() has reset it: the player was logged in anew during the request
  if (!action->isSuccess()) {
    engine::logError("#GameFlowManager# FAILED before battle server action");
    m_RealtimeConnection->forgetBattle();
    m_IsInGameState = false;
    if (m_SystemMenu) m_SystemMenu->HideLoading();
    co_return false;
  }
  m_PassedBeforeBattle = true;
  if (action->serverResult->lostLast) m_PlayerManager->PlanDataRefresh();
  if (action->serverResult->gameMode)
    m_PlayerManager->data.gameModes().modes[m_StartedGameMode->analyticName()] = *action->serverResult->gameMode;
  const Meta::PlayerLegend& hero = *m_LegendsManager->selected;
  m_AttachmentSlotsData = m_WeaponAttachmentsManager->FillDiffForGame(
      action->serverResult->attachments.as<AttachmentSlotsData>(), hero.definitionName(), hero.level());
  m_KeepInGameAfterDisconnect = false;
  m_GameResult->ClearData();
  m_EventAggregator->Publish(Events::GameStartConnectingAndLoading{&*action->serverResult});
  if (auto* room = m_RealtimeConnection->partyBuilder()) room->Leave();
  if (isInParty()) {
    if (!m_Party.isOwn()) m_ModeSlotsManager->followInto(*m_StartedGameMode);
    m_Party.state = Events::TeamCreatingState::InGame;
    m_Party.matesFightUntil = engine::Time::unscaledNow() + Networking::UnfinishedBattle::REJOIN_WITHIN;
  }
  m_Party.awaitReturn();
  logInfo("#GameFlowManager# start game " + StartedLevelName());
  co_return true;
}

engine::Task<> GameFlowManager::loadGame(bool isReconnect, std::string useRegion) {
  logInfo("#GameFlowManager# start loading game " + StartedLevelName() + " and mode " + m_StartedGameMode->modeName());
  const bool isFirstBattle = m_PlayerManager->data.battleAnalytics().firstBattleMissing();
  const bool skipsMatchmaking = isFirstBattle || !m_StartedGameMode->isMMMode();
  m_RealtimeConnection->SetOffline(m_StartedGameMode->isFtue, NeedOfflineBattle(), skipsMatchmaking);
  m_EventAggregator->Publish(Events::StartLoading{LoadingType::StartGame});
  m_RealtimeConnection->ClerBeforeGameLoad(isReconnect, m_StartedGameMode);
  const std::string maps = engine::Content::folder("maps");
  prepareMap(maps, variantOf(maps, StartedLevelName(), m_RealtimeConnection->mapVariant()));
  bool isStillHere = co_await coverScenes();
  if (!isStillHere) co_return;

  // Read only after coverScenes(), as a download may replace the player's record in the meantime.
  int played = m_PlayerManager->data.battleAnalytics().GetTotalPlayedBattles();
  for (const Meta::DatabasePlayerInfo& mate : m_Party.mates) played = std::max(played, int(mate.playedBattles));
  m_CachedModifiersDifficulty = m_RealtimeConnection->terms().GetBattleModifierCode(played);
  const SceneNames menu{"MainMenu"}, match{"GameScene1", StartedLevelName()};
  bool isLatest = co_await switchScenes(menu, match);
  if (!isLatest) co_return;
  if (isReconnect) {
    m_SoundsManager->StopMusic();  // the menu's music; that of the battle begins when the hero has landed
    m_RealtimeConnection->TryReconnectAndRejoin();
    co_return;
  }
  if (m_StartedGameMode->isMMMode()) m_SoundsManager->PlayMusic(m_LobbyMusic);
  if (m_RealtimeConnection->skipMatchmaking()) co_return;
  // Whether the player has left for another scene since.
  const auto isElsewhere = [this, place = m_SceneSwitches] { return m_SceneSwitches != place; };
  // If the player's connection has just broken, he may have a new one soon. His friends wait for him in the battle's
  // lobby, so he keeps trying for as long as they wait.
  constexpr double PAUSE = 1;  // seconds between two tries
  const double triesUntil = engine::Time::unscaledNow() + Networking::RealtimeTeamBattle::WAIT_FOR_FRIEND_LOBBY;
  bool canMeetOthers = co_await GetPingsAsync();
  while (!canMeetOthers && !m_Party.mates.empty() && !isElsewhere() && engine::Time::unscaledNow() < triesUntil) {
    co_await engine::unscaledSeconds(PAUSE);
    canMeetOthers = co_await GetPingsAsync();
  }
  if (isElsewhere()) co_return;
  if (!canMeetOthers && !m_Party.mates.empty()) {
    m_EventAggregator->Publish(Networking::ConnectionFailed{});
    co_return EnterMenu();
  }
  // The party's room must be closed first.
  co_await engine::until([this] { return !m_RealtimeConnection->isManagingConnection(); });
  if (isElsewhere()) co_return;
  m_RealtimeConnection->StartConnection(m_StartedGameMode, m_Party, useRegion);
}

// Measures how far the relays are. False: none answers, so the player can meet nobody.
engine::Task<bool> GameFlowManager::GetPingsAsync() {
  if (m_RealtimeConnection->HaveRegionPings(true)) co_return true;
  co_await engine::until([this] { return !m_RealtimeConnection->isPingInProgress(); });
  co_return m_RealtimeConnection->HaveRegionPings(false);
}

// The first battles in a mode are against bots, and so is an easier battle after too many defeats.
bool GameFlowManager::NeedOfflineBattle() const {
  const int played = m_PlayerManager->data.battleAnalytics().GetPlayerBattles(m_StartedGameMode->analyticName());
  return m_StartedGameMode->isFtue || NeedBoostedBattle() || played < m_StartedGameMode->config.Offline;
}

bool GameFlowManager::NeedBoostedBattle() const {
  if (!m_StartedGameMode || !m_StartedGameMode->isPartyMode()) return false;
  const std::string mode = m_StartedGameMode->analyticName();
  const int played = m_PlayerManager->data.battleAnalytics().GetPlayerBattles(mode);
  if (m_StartedGameMode->isFtue || played < m_StartedGameMode->config.Offline) return true;
  const int limit = m_RealtimeConnection->terms().constant(MatchmakingConstants::Ids::LostsToTeamOffline);
  return limit >= 0 && m_PlayerManager->data.gameModes().GetLostInRow(mode) >= limit;
}

// ---- Back from a battle

engine::Task<> GameFlowManager::endGame() {
  // The player returns to his party's room while the end screen is still shown. If he closes the game now, the room
  // tells his friends that he is gone.
  if (m_KeepInGameAfterDisconnect && isInParty()) {
    ResetTeamsAfterEnterMenu(true);
    ReconnectToTeamIfNeeded();
  }
  if (m_KeepInGameAfterDisconnect || std::exchange(m_IsEndingGame, true)) co_return;
  logInfo("#GameFlow# end game");
  bool isStillHere = co_await coverScenes();
  if (!isStillHere) co_return void(m_IsEndingGame = false);
  m_EventAggregator->Publish(Events::StartLoading{LoadingType::EndGame});
  if (!m_DenyMenuScenes) ResetTeamsAfterEnterMenu(true);
  if (m_PlayerManager->data.forceNoMenuScene()) m_DenyMenuScenes = true;
  co_await loadMenu();
  m_IsEndingGame = false;
  const bool isHome = !m_IsInGameState && !m_DenyMenuScenes;
  // If the battle has no result, this request tells the server that the player is back. Without it, his friends might
  // see for minutes that he is in a battle.
  if (isHome && !isResultTold()) (void)m_ServerModule->LoadRequest(std::make_shared<Server::ComeHomeAction>());
}

// A scene of the battle couldn't be loaded: one wrong number in a table may be enough. Nothing else would end the
// loading.
void GameFlowManager::leaveBrokenBattle(const std::string& scene) {
  if (!m_IsInGameState || (scene != "GameScene1" && scene != StartedLevelName())) return;
  m_EventAggregator->Publish(Events::BattleNotLoaded{});
  m_RealtimeConnection->DisconnectIfConnected();
  NoReconectToGame();  // or his friends would see for minutes that he is in a battle
  EndGame();
}

void GameFlowManager::EnterMenu(bool keepsParty) {
  m_DenyMenuScenes = false;
  if (m_SystemMenu) m_SystemMenu->ShowLoading();
  ResetTeamsAfterEnterMenu(keepsParty);
  (void)loadMenu();
}

engine::Task<> GameFlowManager::loadMenu() {
  SceneNames toLoad{"MainMenu"};
  if (m_DenyMenuScenes) {
    toLoad.clear();
    m_EventAggregator->Publish(Events::AllScenesUnloaded{});
  }
  const SceneNames match{"GameScene1", StartedLevelName()};
  bool isLatest = co_await switchScenes(match, toLoad);
  if (!isLatest) co_return;  // the next battle is being loaded already
  m_SoundsManager->PlayMusic(m_MenuMusic);
  if (m_DenyMenuScenes && m_SystemMenu) m_IsFtueRuning ? m_SystemMenu->HideLoading() : m_SystemMenu->showBackdrop();
  m_IsInGameState = m_PassedBeforeBattle = false;
}

// ---- After a lost connection

// The program was killed in the midst of a battle, which may go on: the player is asked as after a lost connection.
// False: he can't return to the battle, but may have a party, for which he waits in the menu.
bool GameFlowManager::offerUnfinishedBattle() {
  const auto battle = m_RealtimeConnection->unfinishedBattle();
  const auto mode = battle ? modeOnMap(battle->modeName, battle->mapName) : nullptr;
  if (!mode) return false;
  m_StartedGameMode = mode;
  if (!battle->party.empty()) {
    m_Party.mates.clear();
    for (const auto& [seat, card] : battle->party) {
      readJsonText(card, m_Party.mates.emplace_back());
      m_Party.mates.back().inTeamIndex = seat;
      m_Party.mates.back().isReturning = true;
    }
    m_Party.ownSeat = battle->inTeamIndex;
    m_Party.state = Events::TeamCreatingState::InGame;
    // His friends aren't in a battle in which he was alone with bots.
    const double lasts = battle->isAlone ? 0 : battle->until - m_RealtimeConnection->serverTime();
    m_Party.matesFightUntil = engine::Time::unscaledNow() + lasts;
  }
  if (battle->room.empty() || battle->isAlone) return false;
  AllowReconnect();
  if (m_SystemMenu) m_SystemMenu->showBackdrop();
  m_EventAggregator->Publish(Networking::GameDisconnected{true});
  return true;
}

void GameFlowManager::TryReconnectToGame() {
  m_DenyMenuScenes = false;
  m_IsInGameState = m_PassedBeforeBattle = m_HasTriedToReturn = true;
  logInfo("#GameFlowManager# start reconnect " + StartedLevelName());
  (void)loadGame(true, "");
}

// Whether the player loses the battle by staying away from it. False if his result is already known, or if he has tried
// to return: the server forgives a lost connection a few times a day.
bool GameFlowManager::losesByStaying() const { return !m_HasTriedToReturn && !isResultTold(); }

bool GameFlowManager::isResultTold() const {
  return m_GameResult->dataState() != Game::GameResultHolder::DataState::NoData;
}

engine::Task<> GameFlowManager::noReconectToGame(bool hasGivenUp) {
  if (isResultTold()) co_return;
  co_await m_ServerModule->LoadRequest(std::make_shared<Server::DisconectedFromBattleAction>(hasGivenUp));
  m_PlayerManager->PlanDataRefresh();  // the defeat may have cost the player trophies
}

}  // namespace QV
