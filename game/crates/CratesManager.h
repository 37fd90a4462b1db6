#pragma once
// The player's four crate slots. Tokens from battles fill a slot until it holds a crate. A crate takes its time to
// unlock; gold opens it at once, and the very first crate is free.

#include "game/crates/CrateRewardChances.h"
#include "game/flow/events/HomeEvents.h"
#include "game/flow/events/Notifications.h"
#include "game/flow/player/PlayerPart.h"
#include "game/progression/XpPoolManager.h"

namespace QV::Server {
struct OpenCrateAction;
}
namespace QV::Events {
struct UnlockableCratesDataChanged : MainScreenButtonsChanged {
  explicit UnlockableCratesDataChanged(bool fromClientAction) : fromClientAction(fromClientAction) {}
  bool fromClientAction;  // false: the server changed them
};
struct UnlockableCrateOpened {
  std::string lootboxId;
  std::vector<Server::RewardDataRaw> rewards;
};
struct UnlockableCrateUnlockStarted {
  std::string lootboxId;
  int time;  // seconds, as all times of these events
  bool addedToQueue;
  int crateIndex;
};
struct UnlockableCrateUnlockSkipped {
  std::string lootboxId;
  int time;
  bool unlockingAnother;
  int cost;
};
struct ShortenUnlockableCrateProgress {
  std::string lootboxId;
  int originalTime, reducedTime;
};
}  // namespace QV::Events

namespace QV::Meta {

class BoostersManager;

struct UnlockableCrateDataRaw {
  static constexpr int64_t NOT_STARTED = -1;
  int32_t tokens = 0;                   // towards the next crate
  std::string crateId;                  // empty: no crate
  int64_t openTimestemp = NOT_STARTED;  // when the unlocking ends
  int32_t adsWatched = 0;
  bool waitingToServer = false;  // the server hasn't answered yet whether its unlocking begins

  bool haveCrate() const { return !crateId.empty(); }
  bool isStarted() const { return haveCrate() && openTimestemp > 0; }
};

struct CratesDataRaw {
  static constexpr int SLOTS = 4;
  using Slots = std::array<UnlockableCrateDataRaw, SLOTS>;
  Slots slots;
  int32_t openedUnlockable = 0;
  int64_t reminderIgnoreUntil = 0;
  int32_t adsUsed = 0;  // advertisements watched today, for all crates
};

class CratesManager : public GameManager,
                      public PlayerPart<CratesManager, CratesDataRaw>,
                      public INotificationProvider {
 public:
  static constexpr int NONE = -1;
  NEEDS(m_ServerModule, m_Tables, m_VipManager, m_LegendsManager, m_BoostersManager)
  void Construct(PlayerManager& playerManager);

  // ---- Slots, from 0 to 3. Functions that look for a slot return NONE if there is none.
  const CratesDataRaw& record() const { return m_RawData; }
  const UnlockableCrateDataRaw& GetSlot(int slot) const { return m_RawData.slots.at(size_t(slot)); }
  int secondsToUnlock(int slot) const;  // 0 or less: it isn't unlocking
  bool isReadyToOpen(int slot) const;
  int maxTokens() const;
  bool isFirstUnlockableCrateFree() const { return m_RawData.openedUnlockable == 0; }
  bool hadCrates() const { return !isFirstUnlockableCrateFree() || GetFirstCrateSlotIndex() != NONE; }
  bool HaveFreeSlot() const;
  int GetUnlockingSlotIndex() const;  // the slot whose crate is unlocking; of several, the one that is ready first
  int GetQueuedCrateIndex() const;    // the slot whose crate will be unlocked after the present one
  int GetReadyToOpenSlotIndex() const;
  int GetFirstCrateSlotIndex() const;
  int GetIndexSlotWithTokenProgress() const;  // the slot that collects tokens for a crate; 0 if all slots have crates
  // Slots whose crates wait to be unlocked, while no crate is unlocking: an animation draws attention to them.
  std::vector<int> GetNoticeMeAnimationShowFor() const;
  // Despite its name, returns a crate's id: that of the finest crate in the slots (CratesGui::GetVisualRarity).
  // Empty: no crates.
  std::string GetHighestUnlockableCrateVisualRarity() const;

  std::vector<CrateRewardChances> GetCrateRewardsChances(const std::string& crateId) const;

  // ---- Unlocking
  int GetFullUnlockMinutes(int slot) const;
  int GetUnlockNowCost(int slot) const;  // gold
  int GenUnlockCost(int minutes) const;
  bool canQueue() const;  // whether a second crate may wait behind the first
  engine::Task<> StartUnlockingCrate(int slot, bool addToQueue);
  engine::Task<> OpenUnlockableCrate(int slot);

  // ---- Advertisements shorten the unlocking
  bool CanAdForSlot(int slot) const;
  int GetAdReduceTimeInSec(int slot) const;
  int minTimeToShowShortenAd() const;
  void shortenByAd(int slot);  // after an advertisement was watched

  // ---- A battle with all slots full brings no crate: the player is reminded before it
  bool isReminderAllowed() const;
  void IgnoreReminderUntilMidnight();

  std::vector<LocalNotificationDefinition> ScheduleNotifications(bool allowed) override;

  // Tokens that the player has got, but that the menu hasn't shown him yet.
  struct UnlockCrateTokenProgress {
    int index, receivedTokens;
    bool isCompleteTokenProgressing;  // the slot is full now
  };
  std::vector<UnlockCrateTokenProgress> newTokensProgress;

 protected:
  void OnLoaded() override;

 private:
  template <class Fits> int find(Fits fits) const;
  void addTokens(const RewardDataRaw& reward);
  void rememberFirst();
  Events::UnlockableCrateUnlockSkipped hurry(int slot, Server::OpenCrateAction& open) const;
  double now() const { return m_PlayerManager->serverTime.currentTimeStamp(); }
  int number(const std::string& name, int otherwise) const;
  void tellChange(bool fromClientAction) const;

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::OptionalRef<IVip> m_VipManager;
  engine::OptionalRef<LegendsManager> m_LegendsManager;
  engine::OptionalRef<BoostersManager> m_BoostersManager;
};

}  // namespace QV::Meta
