#pragma once
// The player's session with the game server, and his record. A service whose data come with it registers once:
//
//   void Construct(PlayerManager& playerManager) {
//     playerManager.AddDataObject<PlayerTrophiesDataRaw>(*this, "playerData/trophies");
//   }
//
// and gets its part of each download. Code that needs the data awaits m_PlayerManager->untilPlayerData().

#include "engine/core/Task.h"
#include "framework/modules/Scene.h"
#include "framework/server/ServerError.h"
#include "framework/tables/GetDataServerAction.h"
#include "game/flow/player/PlayerData.h"
#include "game/requests/PurchaseServices.h"
#include "game/requests/ServerTime.h"

namespace Corvane::Core {
class Authentication;
class GUIModule;
class PlayerLogin;
class RemoteConfigs;
struct PlayerLoginInfo;
}  // namespace Corvane::Core

namespace QV::Gui {
struct GenericDialogData;
}
namespace QV::Events {
// The player reports how another player behaves.
struct PlayerReported {
  std::string playerId, place;  // place: where they met, such as "chat"
  std::map<std::string, std::string> details;
};
}  // namespace QV::Events

namespace QV::Meta {

// A dialog during which the player's data must stay as they are, such as one that shows rewards.
struct IBlockDataRefresh {
  virtual ~IBlockDataRefresh() = default;
  virtual bool NeedBlockRefresh() const = 0;
};

// A dialog that counts down to midnight. The download at midnight waits until other dialogs are closed, but closes this
// one at once.
struct IEndsAtMidnight {
  virtual ~IEndsAtMidnight() = default;
};

// A service whose data get outdated, such as the season's when the season ends.
struct IRefreshReason {
  virtual ~IRefreshReason() = default;
  virtual bool needsNewData(bool isAfterBattle) const = 0;  // isAfterBattle false: the player is in the menu
  virtual bool canWait() const { return false; }            // the download may wait until no dialog is open
};

class PlayerManager : public GameManager {
 public:
  PlayerManager();
  NEEDS(m_ServerModule, m_Tables, m_LocalizationModule, m_Authentication, m_Login, m_RemoteConfigs, m_GuiModule,
        m_RefreshReasons)
  void Construct(EventAggregator& events);
  engine::Task<> InitAsync() override;  // registers or logs in, and downloads the player's data
  void onAppPaused(bool isPaused) override;

  std::string serverPassword;  // the same for all players, for servers that want one
  FIELDS(serverPassword)

  PlayerData data;
  Server::ServerTime serverTime;
  bool isChatBanned() const { return data.chatBan(); }

  template <class Raw> void AddDataObject(IDataAccessObject& object, const std::string& place) {
    m_DataFunctions.add<Raw>(object, place);
  }
  // True when the session's first download has come. False if the session ends before it: then wait again, for the next
  // session.
  engine::Task<bool> waitForPlayerData() const { return m_WaitForPlayerData.task(); }
  engine::Task<> untilPlayerData();

  // ---- There are two ways to pay. `buy` waits for the server's answer: use it where the server decides what the
  // player gets, or may refuse. `buyAtOnce` doesn't wait: use it for steps that players take quickly one after the
  // other, and whose price and effect are in the tables.

  // The player pays, then the server is asked; if it refuses, he gets his money back. `paid` runs before the answer,
  // for what needn't wait; a caller that gives something in `paid` takes it back itself if the server refuses.
  // False: the player has too little, the same request is under way, or the server refused it.
  engine::Task<bool> buy(int32_t price, Wallet::Currency currency, std::shared_ptr<ServerAction> request,
                         std::function<void()> paid = nullptr);
  // The player pays at once, and the command is sent with one of the next requests. If the server refuses it, the
  // player's data are downloaded again, which gives him his money back.
  // False: he has too little. A dialog has told him so, as with `buy`.
  template <class Command> bool buyAtOnce(int32_t price, Wallet::Currency currency, const Command& command) {
    if (!pay(price, currency)) return false;
    m_ServerModule->BufferAction(command);
    return true;
  }
  // Claims `wanted` for the price `gold`, which is mostly 0, and returns the rewards. None: the claim failed.
  // `keep` is called before the player gets the rewards: it notes the claim in the feature's record, and may return an
  // event to publish.
  template <class Action, class Keep, class Reply = Server::RewardResponseObject>
  engine::Task<std::optional<PlayerData::Rewards>> Claim(RewardDataRaw wanted, std::shared_ptr<Action> claim, Keep keep,
                                                         PlayerData::Rewards Reply::*granted = &Reply::rewards,
                                                         int32_t gold = 0);

  // ---- The session
  void Relog() { (void)RelogAsync(); }
  void goOnAfterMaintenance() { (void)RelogAsync(true); }
  // The same account logs in again, and all data are downloaded anew. Commands that were sent, but not confirmed, are
  // only sent again if keepsCommands is true.
  engine::Task<> RelogAsync(bool keepsCommands = false);
  engine::Task<> ClearAndRegisterAgain();  // the server has forgotten this device, or its account changed
  // Whether a login or a download of the player's data has succeeded since the game was started or resumed.
  bool isSessionAnswered() const { return m_IsSessionAnswered; }

  // ---- Newer data, while the menu is seen
  void PlanDataRefresh() { m_RefreshPlanned = true; }        // downloads newer data soon, when it disturbs nobody
  void planQuietRefresh() { m_QuietRefreshPlanned = true; }  // also waits until no dialog is open
  bool isRefreshPlanned() const { return m_RefreshPlanned || m_QuietRefreshPlanned; }
  engine::Task<> RefreshPlayerDataIfNeeded();  // called after a battle
  engine::Task<> RefreshPlayerDayaAsync();
  engine::Task<> ChangeLanguage(std::string language);
  void StartNewDataCheck();
  void StopDataCheck();

  // ---- Small things of the session
  engine::Task<> GenerateTeamCodeAction();  // gets the code by which others join the player's party
  // The dialog that asks whether the player really wants to report somebody; if he does, PlayerReported is published.
  Gui::GenericDialogData GetReportPlayerGenericData(const std::string& playerName, const std::string& playerId,
                                                    const std::string& place,
                                                    const std::map<std::string, std::string>& details = {}) const;
  int PlayerPointsForCard(std::string_view rarity) const;

 private:
  bool pay(int32_t price, Wallet::Currency currency);
  engine::Task<> RegisterOrLoginPlayerAsync();
  engine::Task<bool> RegisterAccount(std::string accountId, std::string proof);
  engine::Task<bool> LoginAsync(std::string accountId, std::string proof);
  // Calls ClearAndRegisterAgain() once no blocking dialog is open, unless another login has begun. A new login ends
  // `wait`, the failed login's waitForPlayerData().
  engine::Task<> registerOnceRead(engine::Task<bool> wait);
  engine::Task<std::string> proveAccount();  // empty: the identity service can't be reached
  void keepSession(const std::string& token, const std::string& accountId);
  PlayerLoginInfo& login() const;
  bool isRegistered() const;  // the present account has a session
  std::string accountId() const;
  void startNewWait();
  void OnServerError(const ServerError& error);

  std::string wantedVariant() const;  // the variant of the tables that the remote settings name
  engine::Task<bool> GetPlayerDataAsync();
  engine::Task<> OldPlayerDataCheckerAsync(int check);
  engine::Task<> AreNoBlockingDialogsShown();
  bool isInDialog() const;
  enum class Reasons { All, Urgent };
  bool isDataOld(bool isAfterBattle, Reasons reasons = Reasons::All) const;

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<LocalizationModule> m_LocalizationModule;
  engine::OptionalRef<GUIModule> m_GuiModule;
  engine::Ref<Authentication> m_Authentication;
  engine::Ref<PlayerLogin> m_Login;
  engine::Ref<RemoteConfigs> m_RemoteConfigs;
  std::vector<engine::Ref<IRefreshReason>> m_RefreshReasons;

  DataReceivers m_DataFunctions;
  engine::Completion<bool> m_WaitForPlayerData;
  bool m_IsSessionAnswered = false;
  double m_PauseToRegister = 0;  // seconds; longer with each failure
  bool m_RefreshPlanned = false, m_QuietRefreshPlanned = false;
  std::string m_RequestedVariant;  // the variant of the tables that the last download asked for
  // m_DataChecks counts the checks started so far. m_DataChecker is the running check's number; 0: none runs.
  int m_DataChecker = 0, m_DataChecks = 0;
  double m_LastGetDataTime = 0, m_LastPauseTime = 0;
};

template <class Action, class Keep, class Reply> engine::Task<std::optional<PlayerData::Rewards>> PlayerManager::Claim(
    RewardDataRaw wanted, std::shared_ptr<Action> claim, Keep keep, PlayerData::Rewards Reply::*granted, int32_t gold) {
  if (m_ServerModule->isAsked(claim->id())) co_return std::nullopt;
  bool isAnnounced = false;
  // The dialog of a crate opens before the request is sent.
  const auto announce = [&] {
    isAnnounced = wanted.type == RewardType::Lootbox;
    if (isAnnounced) m_EventAggregator->Publish(Events::LootboxOpenedEvent{.lootboxId = wanted.param, .count = 0});
  };
  const bool isGiven = co_await buy(gold, Wallet::Currency::Gold, claim, announce);
  if (!isGiven && isAnnounced) m_EventAggregator->Publish(Events::LootboxOpeningFailed{wanted.param});
  if (!isGiven) co_return std::nullopt;
  const PlayerData::Rewards rewards = (*claim->serverResult).*granted;
  const auto give = [&] {
    for (const RewardDataRaw& reward : rewards) data.AddReward(reward, false);
  };
  if constexpr (std::is_void_v<std::invoke_result_t<Keep, const PlayerData::Rewards&>>) {
    keep(rewards);
    give();
  } else {
    const auto claimed = keep(rewards);
    give();
    m_EventAggregator->Publish(claimed);
  }
  co_return rewards;
}

}  // namespace QV::Meta
