#include "game/flow/gameflow/GameFlowManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "framework/device/SoundsManager.h"
#include "framework/modules/SceneEvents.h"
#include "framework/modules/SceneLoader.h"
#include "game/flow/gameflow/ISystemMenu.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/match/reports/GameTime.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/PlayerDataRequest.h"
#include "lockstep/session/Session.h"

namespace QV {
using engine::logInfo;

COMPONENT(GameFlowManager)

static constexpr const char* FTUE_SCENE = "FtueScene";

engine::Task<> GameFlowManager::InitAsync() {
  (void)prepareStart();
  hear<Server::RelogEvent>([this](const Server::RelogEvent& relog) { OnRelog(relog); });
  hear<Networking::NoGameToReconnect>([this](const Networking::NoGameToReconnect& event) {
    // isConnected: the relay was reached, but the player can't return to the match. Unless it goes on without him, it
    // is over for his friends, too: he needn't wait for them.
    if (event.isConnected && !event.goesOn) m_Party.matesFightUntil = 0;
    if (event.isConnected) return;
    m_EventAggregator->Publish(Events::StartLoading{Events::StartLoading::LoadingType::EndGame});
    m_DenyMenuScenes = false;
    ResetTeamsAfterEnterMenu(false);
    (void)loadMenu();
  });
  // The player is back in the battle: m_HasTriedToReturn is reset for the next time that the connection is lost.
  hear<Events::GameReconnected>([this](auto&) { m_HasTriedToReturn = false; });
  hear<Events::BattleEndAnswered>([this](auto&) { ReconnectToTeamIfNeeded(); });
  hear<Events::GameFlowEnterMenu>([this](auto&) {
    m_GameResult->ClearData();
    // If the player is in a battle already, his party's leader has pressed Play while the menu was loading.
    if (!m_IsInGameState) ReconnectToTeamIfNeeded();
  });
  hear<SceneFailedEvent>([this](const SceneFailedEvent& event) { leaveBrokenBattle(event.sceneName); });
  listenToParty();
  ScreenTools::ForceSetSleepTimeout(m_ScreenSleepTime, -1, false);
  co_return;
}

void GameFlowManager::Dispose() {
  m_ScreenSleepTime.Dispose();
  GameManager::Dispose();
}

void GameFlowManager::RegisterSystemMenu(ISystemMenu& systemMenu) { m_SystemMenu = &systemMenu; }

bool GameFlowManager::canAutoRetryEddorDialog() const { return m_SystemMenu && !m_SystemMenu->isgenericDialogShowed(); }
bool GameFlowManager::isSessionAnswered() const { return m_PlayerManager->isSessionAnswered(); }

// ---- The start

engine::Task<> GameFlowManager::prepareStart() {
  SceneLoader::Names scenes{"MainSystemMenu"};
  co_await m_SceneLoader->LoadScenesAsync(scenes);
  co_await engine::nextFrame();  // from now on the scene's windows hear events
  m_EventAggregator->Publish(Events::StartLoading{Events::StartLoading::LoadingType::AppStart});
  co_await loadAndPrepareAll();
}

engine::Task<> GameFlowManager::loadAndPrepareAll() {
  bool isThere = co_await m_PlayerManager->waitForPlayerData();
  if (!isThere) co_return;  // the session ended first; this is called again after the next login
  m_KeepInGameAfterDisconnect = false;
  SceneNames toLoad;
  m_IsFtueRuning = isFtuePartMissing();
  if (m_IsFtueRuning) toLoad.push_back(FTUE_SCENE);
  const bool denyMenu =
      m_IsFtueRuning && (m_PlayerManager->data.playedTutorials() < 1 || m_PlayerManager->data.missingSecondTutorial() ||
                         !m_ModeSlotsManager->isStartModePicked());
  logInfo(std::string("#GameFlowManager# Loading final scenes, deny menu is ") + (denyMenu ? "True" : "False"));
  const bool isInBattle = !denyMenu && m_RealtimeConnection->unfinishedBattle();
  if (!denyMenu && !isInBattle) toLoad.push_back("MainMenu");
  bool isLatest = co_await switchScenes(SceneNames(), toLoad);
  if (!isLatest) co_return;
  if (!denyMenu) m_SoundsManager->PlayMusic(m_MenuMusic);
  m_EventAggregator->Publish(Events::AppStarted{});
  const std::string code = m_RealtimeConnection->keptParty().code;
  if (!code.empty()) m_LastUsedTeamCode = code;
  const bool isAsked = isInBattle && offerUnfinishedBattle();
  if (isInBattle && !isAsked) EnterMenu(true);
  if (isAsked || m_IsFtueRuning) co_return;
  // The program may have been killed after Play: his friends would see for minutes that he is in a battle.
  (void)m_ServerModule->LoadRequest(std::make_shared<Server::ComeHomeAction>());
  (void)rejoinParty();
}

// In a build without the scene of the first steps, every player counts as one who has done them.
bool GameFlowManager::isFtuePartMissing() const {
  if (!engine::Content::find(FTUE_SCENE, ".scene")) return false;
  const Meta::PlayerData& player = m_PlayerManager->data;
  return !m_LegendsManager->havePickedStartHero() || player.playedTutorials() < 1 || player.missingSecondTutorial() ||
         !m_ModeSlotsManager->isStartModePicked();
}

void GameFlowManager::FtueStepsCompleted() {
  if (!std::exchange(m_IsFtueRuning, false)) return;
  m_EventAggregator->Publish(Events::FtueDone{});
  (void)m_SceneLoader->DestroySceneAsync(FTUE_SCENE);  // not by switchScenes: the player stays where he is
}

// ---- A new session

void GameFlowManager::OnRelog(const Server::RelogEvent& relog) {
  m_KeepInGameAfterDisconnect = true;  // keeps endGame() from opening the menu when the match ends below
  if (!Session::shutdownAll()) m_RealtimeConnection->DisconnectIfConnected();
  if (relog.isStart) {
    m_EventAggregator->Publish(Events::AllScenesUnloaded{});
    (void)switchScenes({"GameScene1", "MainMenu", FTUE_SCENE, StartedLevelName()}, {});
  }
  m_IsInGameState = m_PassedBeforeBattle = m_IsEndingGame = m_IsFtueRuning = false;
  if (isInParty()) m_RealtimeConnection->keepParty("");
  m_Party.clear();  // not ClearTeamData(): a battle that the device has kept leads him back after the login
  if (relog.isEnd) (void)loadAndPrepareAll();
}

// ---- Scenes

// False: another change of scenes was asked for meanwhile, so the caller must stop.
engine::Task<bool> GameFlowManager::switchScenes(SceneNames toUnload, SceneNames toLoad) {
  const int number = ++m_SceneSwitches;
  if (m_IsSwitchingScenes) co_await engine::until([this] { return !m_IsSwitchingScenes; });
  m_IsSwitchingScenes = true;
  std::erase_if(toUnload, [](const std::string& name) { return !engine::Engine::current().scenes.find(name); });
  std::exception_ptr error;
  try {
    if (toUnload.empty()) co_await m_SceneLoader->LoadScenesAsync(toLoad);
    else co_await m_SceneLoader->SwitchScenes(toUnload, toLoad);
  } catch (...) {
    error = std::current_exception();
  }
  m_IsSwitchingScenes = false;
  if (error) std::rethrow_exception(error);
  co_return number == m_SceneSwitches;
}

// Shows the loading cover before the scenes below it are unloaded. False: the player was led elsewhere meanwhile, as by
// a new session.
engine::Task<bool> GameFlowManager::coverScenes() {
  if (!m_SystemMenu) co_return true;
  const int place = m_SceneSwitches;
  m_SystemMenu->ShowLoading();
  co_await engine::nextFrame();
  co_await engine::until([this] { return !m_SystemMenu || !m_SystemMenu->isLoadingBussy(); });
  co_return place == m_SceneSwitches;
}

}  // namespace QV
