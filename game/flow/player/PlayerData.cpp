/*
 * Answers questions about the player from his downloaded record and the constants in the tables,
 * and brings the record up to date between downloads. Construct has to run first, as the other
 * methods reach the tables, the server and the events through what it sets. A battle report that
 * still waits counts as one more battle, until UpdateAfterBattle enters the server's answer into
 * the statistics. Most decisions about his first steps rest on these counts.
 */
#include "game/flow/player/PlayerData.h"
#include "game/requests/BattleRequests.h"

#include <climits>

#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/TutorialEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/requests/AccountRequests.h"

namespace QV::Meta {
using Analytics::BattleAnalyticsData;

void PlayerData::Construct(TablesModule& tables, LocalizationModule& texts, ServerModule& server,
                           EventAggregator& events) {
  m_Tables = tables;
  m_Localization = texts;
  m_ServerModule = server;
  m_EventAggregator = events;
  // battleAnalytics() follows this pointer without a check, so it must be set even before the
  // first download.
  m_RawData.battleAnalytics = std::make_shared<BattleAnalyticsData>();
  wallet.Init(events);
}

ConfigurationsModule& PlayerData::tables() const { return m_Tables->tables(); }
int PlayerData::number(std::string_view name) const { return generalNumber(tables(), name); }
std::vector<int32_t> PlayerData::list(std::string_view name) const { return numberList(tables(), name); }

void PlayerData::OnLoaded() {
  engine::logInfo("#PLAYERDATA# loaded");
  // A loaded record can lack the statistics, and the getters would then follow a null pointer.
  if (!m_RawData.battleAnalytics) {
    engine::logError("null battleAnalytics, creating default one");
    m_RawData.battleAnalytics = std::make_shared<BattleAnalyticsData>();
  }
  chatConsiderMessageOldMinutes = number("ChatConsiderMessageOldMinutes");
}

void PlayerData::ChangePlayerName(const std::string& newName) {
  // Name and count change before the event, so its listeners find both up to date.
  m_RawData.player.playerName = newName;
  m_RawData.player.changeNameCount++;
  NameChanged(newName);
}

bool PlayerData::MenuCanPayCheck(int32_t amount, Wallet::Currency currency, bool payIfPossible,
                                 const std::string& shopReturnScreen) {
  // With payIfPossible, true means that the price is already paid, and the caller must not pay
  // again. With a price of 80 and 50 in the wallet, the event tells that 30 are missing.
  if (payIfPossible ? wallet.Pay(amount, currency) : wallet.CanPay(amount, currency)) return true;
  m_EventAggregator->Publish(Events::NotEnoughCurrency{currency, amount - wallet.Get(currency), shopReturnScreen});
  return false;
}

// ---- Battles

int PlayerData::playedTutorials() const {
  // The flag adds 0 or 1: one stored tutorial and one waiting report make 2.
  const bool isOneReported = battleReport && battleReport->modeInReport() == "Tutorial";
  return battleAnalytics().GetPlayerBattles("Tutorial") + isOneReported;
}
int PlayerData::totalPlayedBattles() const {
  bool isOneReported = battleReport && BattleAnalyticsData::IsCountedInAllPlayedBattles(battleReport->modeInReport());
  return battleAnalytics().GetTotalPlayedBattles() + isOneReported;
}

void PlayerData::UpdateAfterBattle(int position, const Server::BattleEndServerResult& result,
                                   const std::string& analyticsName, const std::string& battleId,
                                   const KilledBy& killedBy, const std::string& heroId) {
  BattleAnalyticsData& statistics = battleAnalytics();
  statistics.lastBattleId = battleId;
  // Goes out before the rewards and the battle counts are entered, so listeners still see the
  // former values, apart from lastBattleId. The event only refers to `result`: a listener that
  // needs it later must copy it.
  m_EventAggregator->Publish(Events::BattleRewarded{result, heroId, analyticsName});
  for (const RewardDataRaw& reward : result.rewards) AddReward(reward, false);
  statistics.SetBattleEnd(analyticsName, position, result.winLoseCode > 0);
  statistics.winStreakData.SetCurrent(result.newWinStreak);
  for (const auto& [hero, count] : killedBy) statistics.killedByHeroCount[hero] += count;
  // An answer without data for the mode leaves the mode's former entry in place.
  if (result.gameModeData) m_RawData.gameModes.modes[analyticsName] = *result.gameModeData;
}

// ---- His first steps

bool PlayerData::IsTutorialCompleted(const std::string& id) const {
  auto found = m_RawData.tutorial.completedTutorials.find(id);
  // An entry that was saved as false counts as not completed.
  return found != m_RawData.tutorial.completedTutorials.end() && found->second;
}
// Marks and sends at each call, without an event. The overload for TutorialId checks first, so a
// repeated call there sends nothing.
void PlayerData::completeTutorial(const std::string& id) {
  SetTutorialCompletedLocally(id);
  m_ServerModule->BufferAction(Server::TutorialFinishedCommand(id));
}
void PlayerData::completeTutorial(TutorialId id) {
  if (IsTutorialCompleted(id)) return;
  completeTutorial(std::string(nameOf(id)));
  // Comes after the mark, so listeners that ask IsTutorialCompleted get true.
  m_EventAggregator->Publish(Events::TutorialCompletedEvent{id});
}
int PlayerData::GetTutorialTriggerData(const std::string& key) const {
  auto found = m_RawData.tutorial.triggerData.find(key);
  return found == m_RawData.tutorial.triggerData.end() ? INT_MIN : found->second;
}

bool PlayerData::useSecondTutorial() const { return number("UseSecondTutorial") == 1; }
bool PlayerData::missingSecondTutorial() const {
  return useSecondTutorial() && playedTutorials() < 2 && battleAnalytics().firstBattleMissing();
}
// One counted battle ends this for good. Before that, with the second tutorial in use, 0 or 1
// played tutorials keep him out of the menu and 2 let him in.
bool PlayerData::forceNoMenuScene() const {
  if (totalPlayedBattles() > 0) return false;
  return !useSecondTutorial() || playedTutorials() <= 1;
}
bool PlayerData::forceIntoBattle() const {
  std::vector<int32_t> battles = ftueBattlesForceIntoBattle();
  // Looks for the number of the coming battle: with {1, 2} in the list, a player with one battle
  // is forced and one with two isn't. A waiting report isn't added here.
  return std::find(battles.begin(), battles.end(), battleAnalytics().GetTotalPlayedBattles() + 1) != battles.end();
}
bool PlayerData::leadToFirstBattle() const {
  // Any other spelling, such as "TRUE" or "1", means no.
  std::string text = stringConstant(tables(), "MenuLeadToPlayFirstBattle");
  return text == "True" || text == "true";
}
bool PlayerData::showRedBadgeForChangeName() const {
  return !IsTutorialCompleted(TutorialId::ChangeNameOpened) &&
         totalPlayedBattles() >= number("ShowChangeNameRedBadgeBattle");
}
bool PlayerData::showTutorialButton() const { return playerLevel() < number("FtueTutorialButtonHideLevel"); }
int PlayerData::IsBattleArrayConditionMet(std::string_view row) const {
  std::vector<int32_t> battles = list(row);
  // With {3, 5, 8} and 5 battles the result is 1. If a number occurs twice, the first place
  // counts.
  auto found = std::find(battles.begin(), battles.end(), totalPlayedBattles());
  return found == battles.end() ? -1 : int(found - battles.begin());
}

}  // namespace QV::Meta
