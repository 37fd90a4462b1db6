#pragma once
// What the player is and has, as far as it belongs to no feature: name, level, battles, tutorials, money. Each download
// replaces it with the server's record. Between downloads, code that got a change confirmed by the server makes the
// same change here.
//
// A feature registers what its rewards do; AddReward then gives such a reward:
//
//   m_PlayerManager->data.onReward(RewardType::CrateToken, this, [this](const RewardDataRaw& reward) {
//     addTokens(reward.amount);
//   });

#include "framework/server/ServerModule.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/player/DatabasePlayerData.h"
#include "game/flow/player/Wallet.h"
#include "game/requests/Rewards.h"

class ConfigurationsModule;
namespace Corvane::Core {
class TablesModule;
}
namespace QV::Server {
struct BattleEndServerResult;
}

namespace QV::Events {
struct XpAddedEvent {
  int64_t lastXp;
  int lastLevel;
  int64_t addedXp, newXp;
  int newLevel;
};
struct LevelUpAvailable {};
struct LevelUp {
  int newLevel;
  std::vector<Server::RewardDataRaw> rewards;
};
// The player has too little of a currency. The dialog that offers him more opens by this event.
struct NotEnoughCurrency {
  Server::Currency currency;
  int32_t missing;
  std::string returnScreen;  // nobody reads it: the shop itself remembers where it leads back to
};
// The server's answer to a battle. Each feature takes its own part.
struct BattleRewarded {
  const Server::BattleEndServerResult& result;
  std::string heroId, analyticsName;
};
}  // namespace QV::Events

namespace QV::Meta {
using Server::RewardDataRaw, Server::RewardType;

ENUM(TutorialId, int32_t, Null, EndScreenExplainTokens, FirstCrateStartUnlocking, BoosterSlotUnlocked,
     HeroActivateFirstTime, HeroUpgradeFirstTime, NewGameMode, GearEquipAndLevel, GearMerging, ForceToBattle,
     HintActiveBoosters, HintBoosterDeck, HintMasteryPath, HintLeaderboard, HintSeasonRankRewards, HintTrophyRoad,
     TooltipInvitePlayWithFriends, FirstMultiRewardOpened, ModeSelectDisplayed, FreeRewardsDisplayed, VipOfferDisplayed,
     TasksScreenOpenedFirstTime, ChangeNameOpened)

// The report of a battle, as long as the server hasn't answered it.
struct IBattleReport {
  virtual ~IBattleReport() = default;
  virtual std::string modeInReport() const = 0;  // the mode's analytics name; empty: no report waits
  // Sends a report that a former session couldn't deliver. False: it failed with an error that ends this session.
  virtual engine::Task<bool> sendUnanswered() = 0;
};

class PlayerData : public DataAccessObject<PlayerData, DatabasePlayerData>, public engine::Referable {
 public:
  using Rewards = std::vector<RewardDataRaw>;
  void Construct(TablesModule& tables, LocalizationModule& texts, ServerModule& server, EventAggregator& events);

  // ---- Who he is
  const std::string& playerId() const { return m_RawData.playerId; }
  const std::string& clanId() const { return m_RawData.allianceId; }
  void setClanId(const std::string& id) { m_RawData.allianceId = id; }
  int64_t installTimestamp() const { return m_RawData.time.install; }
  bool acceptedTerms() const { return m_RawData.acceptedTerms; }
  const std::string& playerName() const { return m_RawData.player.playerName; }
  int nameCangeCount() const { return m_RawData.player.changeNameCount; }
  void ChangePlayerName(const std::string& newName);
  engine::Event<const std::string&> NameChanged;
  bool chatBan() const { return m_RawData.chatBan; }
  const std::string& teamCode() const { return m_RawData.player.teamCode; }
  void setTeamCode(const std::string& code) { m_RawData.player.teamCode = code; }
  bool questionaryAnswered() const { return m_RawData.player.questionaryAnswered; }
  void setQuestionaryAnswered(bool answered) { m_RawData.player.questionaryAnswered = answered; }
  int playerFlag() const { return m_RawData.player.flag; }
  void setPlayerFlag(int flag) { m_RawData.player.flag = flag; }
  const std::string& pushToken() const { return m_RawData.deviceToken; }
  void setPushToken(const std::string& token) { m_RawData.deviceToken = token; }
  RateDataRaw& rateData() { return m_RawData.rateData; }
  int chatConsiderMessageOldMinutes = 30;

  // ---- Money
  Wallet wallet;
  // Whether the player can pay; with payIfPossible he pays at once. If he can't, a dialog offers him more of the
  // currency.
  bool MenuCanPayCheck(int32_t amount, Wallet::Currency currency, bool payIfPossible,
                       const std::string& shopReturnScreen = "");

  // ---- Battles
  Analytics::BattleAnalyticsData& battleAnalytics() { return *m_RawData.battleAnalytics; }
  const Analytics::BattleAnalyticsData& battleAnalytics() const { return *m_RawData.battleAnalytics; }
  GameModesRaw& gameModes() { return m_RawData.gameModes; }
  const GameModesRaw& gameModes() const { return m_RawData.gameModes; }
  int playedTutorials() const;     // including one that the server hasn't confirmed yet
  int totalPlayedBattles() const;  // without tutorials, but with one that the server hasn't confirmed yet
  engine::Ref<IBattleReport> battleReport;
  using KilledBy = std::vector<std::pair<std::string, int>>;  // heroes, and how often each killed the player
  void UpdateAfterBattle(int position, const Server::BattleEndServerResult& result, const std::string& analyticsName,
                         const std::string& battleId, const KilledBy& killedBy, const std::string& heroId);

  // ---- His first steps
  bool IsTutorialCompleted(TutorialId id) const { return IsTutorialCompleted(std::string(nameOf(id))); }
  bool IsTutorialCompleted(const std::string& id) const;
  void completeTutorial(TutorialId id);  // the server hears of it, too
  void completeTutorial(const std::string& id);
  void SetTutorialCompletedLocally(const std::string& id) { m_RawData.tutorial.completedTutorials[id] = true; }
  int GetTutorialTriggerData(const std::string& key) const;  // INT_MIN: no value was saved
  void SetTutorialTriggerData(const std::string& key, int value) { m_RawData.tutorial.triggerData[key] = value; }
  bool useSecondTutorial() const;
  bool missingSecondTutorial() const;
  bool forceNoMenuScene() const;  // the player begins with a tutorial or his first battle, not in the menu
  bool forceIntoBattle() const;
  bool leadToFirstBattle() const;
  bool showRedBadgeForChangeName() const;
  bool showTutorialButton() const;
  std::vector<int32_t> winStreakGuiFlame() const { return list("WinStreakGuiFlame"); }
  std::vector<int32_t> ftueBattlesForceIntoBattle() const { return list("FTUEForceToBattle"); }
  int winStreakTrophyEvery() const { return number("WinStreakTrophyEvery"); }
  int winStreakTrophyMax() const { return number("WinStreakTrophyMax"); }
  // Looks for the player's number of battles in the list of numbers that `row` names. Returns its index there; -1: the
  // list doesn't contain it.
  int IsBattleArrayConditionMet(std::string_view row) const;

  // ---- Rewards
  // `locally`: the client gives the reward before the server answers, or without asking it. The reward's subRewards are
  // only given if `locally` is false. Returns further rewards, from the function that was registered with onReward().
  Rewards AddReward(const RewardDataRaw& reward, bool locally);
  bool IsRewardOwned(const RewardDataRaw& reward, bool onlyPlayerCustomizations = false) const;
  // What the player gets in place of a title or an icon that he already has.
  RewardDataRaw GetOwnedPlayerCustomizationReplacement(const RewardDataRaw& reward) const;

  using IsOwned = std::function<bool(const RewardDataRaw&)>;
  template <class Give>
  void onReward(RewardType type, const engine::Referable* feature, Give give, IsOwned isOwned = nullptr);

  // ---- Levels. The experience only grows; the player claims each level.
  int playerLevel() const { return m_RawData.player.level; }
  int64_t playerXp() const { return m_RawData.player.levelXp; }
  int playerLevelMax() const;
  bool IsMaxPlayerLevel(int level) const { return level >= playerLevelMax(); }
  void AddXp(int64_t xp);
  bool CheckLevelUp() const;
  bool IsLevelUpAvailable() const { return CheckLevelUp(); }
  int64_t GetXpToLevelUp(int level) const;  // the playerXp() at which level + 1 begins; 0 for the last level
  int64_t currentLevelRequiredXp() const { return GetXpToLevelUp(playerLevel()); }
  float GetProgressToNextLevel() const;
  std::string currentLevelText() const;
  std::string nextLevelText() const { return GetLevelOrMax(playerLevel() + 1); }
  std::string GetLevelOrMax(int level) const;
  std::string xpProgressText() const { return FormateProgressText(playerXp(), currentLevelRequiredXp()); }
  std::string FormateProgressText(int64_t xp, int64_t limit) const;
  engine::Task<std::optional<Rewards>> DoLevelUpAsync();  // none: it failed, and nothing has changed
  RewardDataRaw PeekRewardForLevel(int level) const;
  int GetIndexOfHeroUnlockReward(const std::string& heroId) const;  // in the table of levels; -1: no level unlocks him

 protected:
  void OnLoaded() override;

 private:
  using GiveReward = std::function<Rewards(const RewardDataRaw&, bool locally)>;
  struct RewardKind {
    engine::Handle feature;
    GiveReward give;
    IsOwned isOwned;
  };
  void enter(RewardType type, const engine::Referable* feature, GiveReward give, IsOwned isOwned);
  const RewardKind* kindOf(RewardType type) const;
  ConfigurationsModule& tables() const;
  int number(std::string_view name) const;
  std::vector<int32_t> list(std::string_view name) const;

  std::map<RewardType, RewardKind> m_RewardKinds;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<EventAggregator> m_EventAggregator;
};

// `give` may also take a flag that says whether the reward is given locally, and may return a list of further rewards.
template <class Give>
void PlayerData::onReward(RewardType type, const engine::Referable* feature, Give give, IsOwned isOwned) {
  if constexpr (std::is_invocable_r_v<Rewards, Give, const RewardDataRaw&, bool>)
    enter(type, feature, std::move(give), std::move(isOwned));
  else
    enter(
        type, feature,
        [give = std::move(give)](const RewardDataRaw& reward, bool locally) {
          if constexpr (std::is_invocable_v<Give, const RewardDataRaw&, bool>) give(reward, locally);
          else give(reward);
          return Rewards();
        },
        std::move(isOwned));
}

}  // namespace QV::Meta
