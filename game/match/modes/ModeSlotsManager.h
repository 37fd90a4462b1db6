#pragma once
// Which modes the player can play, and which one Play starts. The slots change their modes by the server's clock. When
// the player looks at a mode that is new to him, he gets a reward.

#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/Notifications.h"
#include "game/flow/player/PlayerPart.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/modes/ModeSlotRecords.h"
#include "game/requests/BattleRequests.h"

struct ModeSlots;
struct ModeSlotsRow;

namespace QV::Events {
struct StartModeSelected {
  bool pvp;
};
struct EventsFeatureUnlocked {};
struct EventModeSlotChanged {
  bool rewardsChanged = false, slotExpired = false;
  std::vector<Server::RewardDataRaw> rewards;
};
}  // namespace QV::Events

namespace QV::Meta {

class TrophyManager;

class ModeSlotsManager : public GameManager,
                         public PlayerPart<ModeSlotsManager, ModeSlotsDownload>,
                         public INotificationProvider {
 public:
  using Mode = std::shared_ptr<GameModeSetting>;
  static constexpr int EVENT_MODE_SLOT = -1;
  NEEDS(m_ServerModule, m_Tables, m_Localization, m_TrophyManager, m_GameFlow)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  // ---- Modes
  const std::vector<Mode>& gameModes() const { return m_GameModes; }
  Mode GetGameModeSettings(std::string_view modeName) const;  // none: there is no such mode
  Mode GetTutorial() const { return m_GameModes.front(); }
  Mode GetSelectedGameMode();  // the mode of the next battle
  Mode GetModeForSlot(int slot) const;
  std::vector<Mode> GetModesOf(const ModeSlotsRow& slot) const;  // the slot's modes, except those with a ParentMode
  int mmDifficulty(const GameModeSetting& mode) const;           // how strong the player's rivals are in this mode
  // Called when the player follows his party's leader into a battle, which starts without explaining its mode. If the
  // mode is new to him, it is explained when he first starts it himself.
  void followInto(const GameModeSetting& mode);
  bool takeExplanation(const GameModeSetting& mode);  // true: explain it, as it is new to the player

  // ---- Slots
  const ModeSlots& config() const;
  int selectedSlot() const { return player().selectedSlot; }
  bool IsUnlocked(const std::string& group) const { return player().IsUnlocked(group); }
  bool IsSlotUnlocked(int slot) const;
  const ModeSlotDataRaw* GetSlot(int slot) const { return m_RawData.modeSlots.GetModeData(slot, now()); }
  bool SelectModeSlot(int slot);  // false: it is locked or empty, or the party can't play its mode
  bool SelectTeamMode();          // selects another slot, if this one's mode has too few places for the party
  void SelectModeOfParty(std::string_view modeName);  // selects the mode that the party plays already
  void SetPartyMode() { ModesChanged(); }
  bool isPartyModeAvailable() const;
  bool IsReadyToUnlock(const std::string& group) const;
  std::string GetLockDescription(const std::string& group) const;  // empty: it is unlocked
  // When a slot next changes its mode, but not within the coming `later` seconds; -1: never.
  int64_t ClosestSlotExpireTime(int64_t later = 0) const;

  // ---- New modes
  bool IsSlotRevealed(int slot) const;
  bool IsAnySlotUnrevealed(bool onlyPartyModes) const;
  std::optional<RewardDataRaw> RevealSlot(int slot);
  void RevealAfterFtueBattleFinished();
  std::vector<LocalNotificationDefinition> ScheduleNotifications(bool allowed) override;

  // ---- The first battles
  bool isStartModePicked() const;
  bool startedPvP() const { return player().startMode == "pvp"; }
  const std::vector<Mode>& ftueModes() const { return startedPvP() ? m_FtueModesPvP : m_FtueModesPvE; }
  const std::vector<Mode>& tutorialModes() const { return m_TutorialModes; }
  engine::Task<> SetStartStyle(bool pvp);

  // ---- The event's slot
  bool HaveEventModeSlot(bool lockCheck) const;
  const EventModeSlotPlayerRaw* GetEventPlayerdata() const;  // none: there is no event for him
  int64_t GetEventModeExpireTime() const;                    // -1: there is none
  bool WasItEventGame(const GameModeSetting& playedMode) const;
  engine::Task<bool> ClaimModeSlot();  // claims all rewards of the event; false: one of them still needs a battle
  void PrecessEndBattle(const Server::BattleEndEventSlotReward& eventModeReward);

  engine::Event<> ModesChanged, ModeRevealed, ModeEventClaimed;

 protected:
  void OnLoaded() override;

 private:
  PlayerModeSlotsRaw& player() { return m_RawData.playerData.modeSlots; }
  const PlayerModeSlotsRaw& player() const { return m_RawData.playerData.modeSlots; }
  int64_t now() const { return int64_t(m_PlayerManager->serverTime.currentTimeStamp()); }
  std::vector<int> ownedSlots() const;
  std::vector<Mode> ftueModesOf(std::string_view constant) const;
  Mode modeOf(const ModeSlotDataRaw& entry) const;  // with its map
  bool FixSelectedIfNeeded();                       // true: another slot was selected
  void changeMode();
  bool isInParty() const { return m_GameFlow && m_GameFlow->isInParty(); }
  std::map<int, ModeSlotDataRaw> shown() const;  // by slot; an entry without a name: the slot has no mode now

  engine::Routine TimeCheckRoutine();
  double untilNextLook();  // seconds
  engine::Task<> LoadPreparedModes();
  engine::Task<> FinishEventMode();

  std::vector<Mode> m_GameModes, m_TutorialModes, m_FtueModesPvE, m_FtueModesPvP;
  Mode m_EventMode;
  engine::Running m_TimeCheck;
  bool m_IsLoadingModes = false;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<TrophyManager> m_TrophyManager;
  engine::OptionalRef<IGameFlow> m_GameFlow;
};

}  // namespace QV::Meta
