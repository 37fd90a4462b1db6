#pragma once
// The way of the player through the game: from the first scenes to the menu, into a battle and back, and through a new
// session when the old one ended.
//
// A battle is a chain of scenes, loaded and unloaded under the loading cover. One change of scenes runs at a time, and
// only the latest one says where the player is.

#include "framework/core/Scene.h"
#include "framework/core/ScreenTools.h"
#include "framework/core/SoundEntry.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/gameflow/ServerErrorHandler.h"

namespace Corvane::Core {
class SceneLoader;
class ServerModule;
class SoundsManager;
}  // namespace Corvane::Core
namespace QV::Game {
class GameResultHolder;
}
namespace QV::Meta {
class LegendsManager;
class ModeSlotsManager;
class PlayerManager;
}  // namespace QV::Meta
namespace QV::Networking {
class RealtimeConnection;
}
namespace QV::Server {
struct RelogEvent;
}

namespace QV {
using namespace Corvane::Core;

struct ISystemMenu;

class GameFlowManager : public GameManager, public IGameFlow, public Meta::IErrorDialogs {
 public:
  void Constructor(SceneLoader& sceneLoader, Networking::RealtimeConnection& realtimeConnection,
                   Meta::PlayerManager& playerManager, SoundsManager& soundsManager, ServerModule& serverModule,
                   Meta::ModeSlotsManager& modeSlotsManager, Meta::LegendsManager& legendsManager,
                   Game::GameResultHolder& gameResult);
  engine::Task<> InitAsync() override;
  void Dispose() override;

  void RegisterSystemMenu(ISystemMenu& systemMenu);
  bool canShowServerErrorDialog() const override { return !m_PassedBeforeBattle && canAutoRetryEddorDialog(); }
  bool canAutoRetryEddorDialog() const override;

  // ---- Into a battle and back
  engine::Task<bool> StartSelectedGameMode();  // Play
  // False: the server doesn't let him into it, or he is on his way already.
  engine::Task<bool> StartGameMode(std::shared_ptr<const GameModeSetting> usedMode, std::string useRegion = "");
  void EndGame() override { (void)endGame(); }
  void EnterMenu();

  // ---- After a lost connection
  void AllowReconnect() override { m_DenyMenuScenes = true; }
  void TryReconnectToGame();
  void ReportDisconnectAndEnterMenu() { (void)reportDisconnectAndEnterMenu(); }
  void NoReconectToGame() { (void)noReconectToGame(); }

  // ---- The battle
  std::shared_ptr<const GameModeSetting> StartedGameMode() const override { return m_StartedGameMode; }
  std::string StartedLevelName() const;  // its map's scene
  bool isInGameState() const override { return m_IsInGameState; }
  int cachedModifiersDifficulty() const override { return m_CachedModifiersDifficulty; }
  bool NeedBoostedBattle() const override;
  bool NeedOfflineBattle() const;

  bool keepInGameAfterDisconnect() const override { return m_KeepInGameAfterDisconnect; }
  void setKeepInGameAfterDisconnect(bool keep) override { m_KeepInGameAfterDisconnect = keep; }

  // ---- The party
  Events::TeamCreatingState teamState() const override { return m_TeamState; }
  int inTeamIndex() const override { return 0; }
  int othersInParty() const override { return 0; }
  int GetInPartyIndex(const std::string& playerId) const override;
  void ModeChanged() override {}

  // ---- First steps
  bool isFtuePartMissing() const;
  bool isFtueRuning() const { return m_IsFtueRuning; }
  void FtueStepsCompleted();
  FIELDS(m_MenuMusic, m_LobbyMusic)

 private:
  engine::Task<> prepareStart();
  engine::Task<> loadAndPrepareAll();
  void OnRelog(const Server::RelogEvent& relog);

  engine::Task<bool> beforeBattle();
  engine::Task<> loadGame(bool isReconnect, std::string useRegion);
  engine::Task<> endGame();
  engine::Task<> loadMenu();
  engine::Task<> noReconectToGame();
  engine::Task<> reportDisconnectAndEnterMenu();

  using SceneNames = std::vector<std::string>;
  engine::Task<bool> switchScenes(SceneNames toUnload, SceneNames toLoad);
  engine::Task<> coverScenes();

  engine::Ref<SoundEntryBase> m_MenuMusic, m_LobbyMusic;
  engine::Ref<SceneLoader> m_SceneLoader;
  engine::Ref<Networking::RealtimeConnection> m_RealtimeConnection;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<SoundsManager> m_SoundsManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  engine::Ref<Meta::LegendsManager> m_LegendsManager;
  engine::Ref<Game::GameResultHolder> m_GameResult;
  engine::Ref<ISystemMenu> m_SystemMenu;

  Events::TeamCreatingState m_TeamState = Events::TeamCreatingState::NoTeam;
  std::shared_ptr<const GameModeSetting> m_StartedGameMode;
  int m_CachedModifiersDifficulty = 0;
  bool m_IsInGameState = false;       // a battle is being started, loaded or played
  bool m_PassedBeforeBattle = false;  // the server let him into it
  bool m_DenyMenuScenes = false;      // the end of the battle leads to no menu
  bool m_KeepInGameAfterDisconnect = false;
  bool m_IsFtueRuning = false;

  bool m_IsSwitchingScenes = false;
  int m_SceneSwitches = 0;  // asked for so far
  ScreenTools::ScreenSleepRequest m_ScreenSleepTime;
};

}  // namespace QV
