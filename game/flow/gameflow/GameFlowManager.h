#pragma once
// Leads the player through the game: from the first scenes to the menu, into a battle and back, and into a new session
// when the old one has ended.
//
// The menu and each battle have scenes of their own. switchScenes() exchanges them, one change at a time.

#include "framework/device/ScreenTools.h"
#include "framework/device/SoundEntry.h"
#include "framework/modules/Scene.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/IParty.h"
#include "game/flow/gameflow/ServerErrorHandler.h"
#include "game/gear/match/GearRecords.h"
#include "game/match/networking/Party.h"

namespace Corvane::Core {
class SceneLoader;
class ServerModule;
class SoundsManager;
}  // namespace Corvane::Core
namespace QV::Analytics {
class GameTime;
}
namespace QV::Game {
class GameResultHolder;
}
namespace QV::Meta {
class LegendsManager;
class ModeSlotsManager;
class PlayerManager;
class WeaponAttachmentsManager;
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

class GameFlowManager : public GameManager, public IGameFlow, public IParty, public Meta::IErrorDialogs {
 public:
  NEEDS(m_SceneLoader, m_RealtimeConnection, m_PlayerManager, m_SoundsManager, m_ServerModule, m_ModeSlotsManager,
        m_LegendsManager, m_GameResult, m_WeaponAttachmentsManager, m_GameTime)
  engine::Task<> InitAsync() override;
  void Dispose() override;

  void RegisterSystemMenu(ISystemMenu& systemMenu);
  bool canShowServerErrorDialog() const override { return !m_PassedBeforeBattle && canAutoRetryEddorDialog(); }
  bool canAutoRetryEddorDialog() const override;
  bool isSessionAnswered() const override;

  // ---- Into a battle and back
  engine::Task<bool> StartSelectedGameMode();  // the Play button
  // False: the server doesn't let the player into the battle, or a battle is already starting.
  engine::Task<bool> StartGameMode(std::shared_ptr<const GameModeSetting> usedMode, std::string useRegion = "");
  void EndGame() override { (void)endGame(); }
  void EnterMenu(bool keepsParty = false);

  // ---- After a lost connection
  void AllowReconnect() override { m_DenyMenuScenes = true; }
  void TryReconnectToGame();
  void ReportDisconnectAndEnterMenu() {  // doesn't wait for the server: it may be out of reach, too
    (void)noReconectToGame(losesByStaying());
    EnterMenu(true);  // true: the player stays in his party
  }
  void NoReconectToGame() { (void)noReconectToGame(false); }
  bool losesByStaying() const;
  bool isResultTold() const;  // the server knows how the player's battle went, or is being told

  // ---- The battle
  std::shared_ptr<const GameModeSetting> StartedGameMode() const override { return m_StartedGameMode; }
  std::string StartedLevelName() const;  // the scene of the battle's map
  bool isInGameState() const override { return m_IsInGameState; }
  int cachedModifiersDifficulty() const override { return m_CachedModifiersDifficulty; }
  const AttachmentSlotsData& attachmentSlotsData() const override { return m_AttachmentSlotsData; }
  bool NeedBoostedBattle() const override;
  bool NeedOfflineBattle() const;

  bool keepInGameAfterDisconnect() const override { return m_KeepInGameAfterDisconnect; }
  void setKeepInGameAfterDisconnect(bool keep) override { m_KeepInGameAfterDisconnect = keep; }

  // ---- The party
  Events::TeamCreatingState teamState() const override { return m_Party.state; }
  bool isJoining() const override { return m_Party.isJoining(); }
  bool isFree() const override;
  bool mayJoin() const override;
  int inTeamIndex() const override { return m_Party.ownSeat; }
  int othersInParty() const override { return isInParty() ? int(m_Party.mates.size()) : 0; }
  const Meta::DatabasePlayerInfo* GetTeamMate(int index) const override;
  std::string whoIsMissing() const override;
  std::string whoHasNoPlaceIn(const GameModeSetting& mode) const override;
  bool inviteButtonEnabled() const override;
  bool tellIfFull(const std::string& invited = "") override;
  int GetInPartyIndex(const std::string& playerId) const override;
  std::shared_ptr<const GameModeSetting> selectedMode() const;  // the mode that the player plays, or would play now
  const std::string& lastUsedTeamCode() const override { return m_LastUsedTeamCode; }

  engine::Task<bool> JoinTeamAsync(std::string teamCode);  // false: the player has joined no party
  // Another player has used this player's code: he was invited by name, or has read the code somewhere.
  engine::Task<> OnPlayerAcceptJoinCode(std::string otherPlayerId, bool wasInvited = false);
  bool awaits(const std::string& playerId) const { return m_Party.absent(playerId); }  // a member who isn't back yet
  void forgetAbsent(const std::string& playerId);  // that member is in another party now
  void SetReady() override { setReady(true); }
  void SetNotReady() override { setReady(false); }
  void KickPlayer(int index) override;
  void LeaveTeam() override;
  void ModeChanged() override;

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
  engine::Task<bool> GetPingsAsync();
  bool offerUnfinishedBattle();
  engine::Task<> loadGame(bool isReconnect, std::string useRegion);
  engine::Task<> endGame();
  void leaveBrokenBattle(const std::string& scene);
  engine::Task<> loadMenu();
  engine::Task<> noReconectToGame(bool hasGivenUp);

  void listenToParty();
  engine::Task<> RunTeamBuilder(bool useTimeouts);
  void setReady(bool isReady);
  void ClearTeamData();
  // Two players may use each other's party code at the same moment. True: this device's player leads, not `playerId`.
  bool leads(const std::string& playerId) const;
  void ReportStateEvent();
  void ResetTeamsAfterEnterMenu(bool keepInside);
  void ReconnectToTeamIfNeeded();
  engine::Task<> returnToParty(bool useTimeouts = false);
  engine::Task<> rejoinParty();
  void loseParty();
  void tellParty(const char* title, const char* text, bool isError = false);
  engine::Task<> followIntoBattle(Events::TeamBattleStart start);
  void OnTeamModeSet(const Events::TeamModeSet& set);
  std::shared_ptr<GameModeSetting> modeOnMap(const std::string& modeName, const std::string& mapName) const;

  using SceneNames = std::vector<std::string>;
  engine::Task<bool> switchScenes(SceneNames toUnload, SceneNames toLoad);
  engine::Task<bool> coverScenes();

  engine::Ref<SoundEntryBase> m_MenuMusic, m_LobbyMusic;
  engine::Ref<SceneLoader> m_SceneLoader;
  engine::Ref<Networking::RealtimeConnection> m_RealtimeConnection;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<SoundsManager> m_SoundsManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  engine::Ref<Meta::LegendsManager> m_LegendsManager;
  engine::Ref<Game::GameResultHolder> m_GameResult;
  engine::Ref<Meta::WeaponAttachmentsManager> m_WeaponAttachmentsManager;
  engine::Ref<Analytics::GameTime> m_GameTime;
  engine::Ref<ISystemMenu> m_SystemMenu;

  Networking::Party m_Party;
  bool m_IsAboutToRejoin = false;  // rejoinParty() hasn't asked for the party's room yet
  std::string m_LastUsedTeamCode;
  std::shared_ptr<const GameModeSetting> m_StartedGameMode;
  int m_CachedModifiersDifficulty = 0;
  AttachmentSlotsData m_AttachmentSlotsData;
  bool m_IsInGameState = false;       // a battle is being started, loaded or played
  bool m_PassedBeforeBattle = false;  // the server has let the player into the battle
  bool m_IsEndingGame = false;        // the player is already returning to the menu
  bool m_DenyMenuScenes = false;      // when the battle ends, the menu isn't loaded
  bool m_KeepInGameAfterDisconnect = false;
  bool m_HasTriedToReturn = false;  // to the battle whose connection he lost
  bool m_IsFtueRuning = false;

  bool m_IsSwitchingScenes = false;
  int m_SceneSwitches = 0;  // number of scene changes asked for so far
  ScreenTools::ScreenSleepRequest m_ScreenSleepTime;
};

}  // namespace QV
