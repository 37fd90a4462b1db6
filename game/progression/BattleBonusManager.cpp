/*
 * Chooses a bonus after a battle and hands it over once a rewarded ad was watched. offer() weighs
 * the player's battle count and the counters in m_RawData against limits from the tables, and
 * rewardOf() turns that choice into a reward. Claim() then takes one of two paths: bucks are
 * booked right here, while a crate goes through PlayerManager::Claim().
 */
#include "game/progression/BattleBonusManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/Constants.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/RewardEvents.h"
#include "game/requests/BattleRequests.h"

namespace QV::Meta {

COMPONENT(BattleBonusManager)

void BattleBonusManager::Construct(PlayerManager& playerManager) { receive(playerManager, "playerData/battleCrate"); }

int BattleBonusManager::number(const char* name) const { return generalNumber(m_Tables->tables(), name); }

// A crate goes before bucks. With battlesToShow at 40 and the day limits not reached, a player
// with 39 battles is offered bucks, and one with 40 a crate.
BattleBonusManager::Offer BattleBonusManager::offer() const {
  const int battles = m_PlayerManager->data.totalPlayedBattles();
  if (battles < number("BattleCrateBattlesToUnlock")) return Offer::None;
  if (m_RawData.showToday < number("BattleCrateDayLimit") && battles >= m_RawData.battlesToShow) return Offer::Crate;
  return m_RawData.showBucksToday < number("BattleBucksAdDayLimit") ? Offer::Bucks : Offer::None;
}

RewardDataRaw BattleBonusManager::rewardOf(Offer offer, bool isWin) const {
  if (offer == Offer::Bucks)
    return {.type = RewardType::Currency, .amount = number("BattleBucksAdAmount"), .param = "Bucks"};
  const char* crate = isWin ? "BattleWinCrateCrateId" : "BattleCrateCrateId";
  return {.type = RewardType::Lootbox, .amount = 1, .param = stringConstant(m_Tables->tables(), crate)};
}

void BattleBonusManager::reportShown() {
  // Counts from the battles played now: at 40 battles, with BattleCrateMatches at 5, the next
  // crate comes at 45. Until then offer() can only give Bucks or None.
  m_RawData.battlesToShow = m_PlayerManager->data.totalPlayedBattles() + number("BattleCrateMatches");
  m_ServerModule->BufferAction(Server::BattleCrateOfferedCommand());
}

engine::Task<bool> BattleBonusManager::Claim(Offer offer, bool isWin) {
  const bool isWatched = co_await m_AdsManager->ShowRewardedAd("battle_crate");
  // An ad that wasn't watched to its end leaves the counters alone, so it uses up none of the
  // day's limit.
  if (!isWatched || offer == Offer::None) co_return false;
  const RewardDataRaw reward = rewardOf(offer, isWin);
  if (offer == Offer::Bucks) {
    giveBucks(reward);
    co_return true;
  }
  const bool isOpened = co_await openCrate(reward);
  co_return isOpened;
}

// Unlike openCrate(), this awaits no answer: the command is buffered and the reward is added at
// once.
void BattleBonusManager::giveBucks(const RewardDataRaw& reward) {
  m_RawData.showBucksToday++;
  m_ServerModule->BufferAction(Server::BattleAdBucksCommand());
  m_PlayerManager->data.AddReward(reward, true);
  m_EventAggregator->Publish(Events::RewardsGranted{{reward}});
}

engine::Task<bool> BattleBonusManager::openCrate(RewardDataRaw wanted) {
  auto open = std::make_shared<Server::BattleCrateOpenedAction>(wanted.param);
  const auto rewards =
      co_await m_PlayerManager->Claim(wanted, open, [this](const PlayerData::Rewards&) { m_RawData.showToday++; });
  co_return rewards.has_value();
}

}  // namespace QV::Meta
