#include "game/progression/BattleBonusManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/Constants.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/RewardEvents.h"
#include "game/requests/BattleRequests.h"

namespace QV::Meta {

COMPONENT(BattleBonusManager)

void BattleBonusManager::Construct(PlayerManager& playerManager, ServerModule& server, TablesModule& tables,
                                   AdsManager& ads) {
  receive(playerManager, "playerData/battleCrate");
  m_ServerModule = server;
  m_Tables = tables;
  m_AdsManager = ads;
}

int BattleBonusManager::number(const char* name) const { return generalNumber(m_Tables->tables(), name); }

BattleBonusManager::Offer BattleBonusManager::offer() const {
  const int battles = m_PlayerManager->data.totalPlayedBattles();
  if (battles < number("BattleCrateBattlesToUnlock")) return Offer::None;
  if (m_RawData.showToday < number("BattleCrateDayLimit") && battles >= m_RawData.battlesToShow) return Offer::Crate;
  return m_RawData.showBucksToday < number("BattleBucksAdDayLimit") ? Offer::Bucks : Offer::None;
}

std::string BattleBonusManager::crateId(bool isWin) const {
  return stringConstant(m_Tables->tables(), isWin ? "BattleWinCrateCrateId" : "BattleCrateCrateId");
}

void BattleBonusManager::ReportShown() {
  m_RawData.battlesToShow = m_PlayerManager->data.totalPlayedBattles() + number("BattleCrateMatches");
  m_ServerModule->BufferAction(Server::BattleCrateOfferedCommand());
}

engine::Task<bool> BattleBonusManager::Claim(Offer offer, bool isWin) {
  const bool isWatched = co_await m_AdsManager->ShowRewardedAd("battle_crate");
  if (!isWatched || offer == Offer::None) co_return false;
  if (offer == Offer::Bucks) {
    giveBucks();
    co_return true;
  }
  const bool isOpened = co_await openCrate(crateId(isWin));
  co_return isOpened;
}

void BattleBonusManager::giveBucks() {
  m_RawData.showBucksToday++;
  m_ServerModule->BufferAction(Server::BattleAdBucksCommand());
  const RewardDataRaw reward{.type = RewardType::Currency, .amount = bucks(), .param = "Bucks"};
  m_PlayerManager->data.AddReward(reward, true);
  m_EventAggregator->Publish(Events::RewardsGranted{{reward}});
}

engine::Task<bool> BattleBonusManager::openCrate(std::string crate) {
  const RewardDataRaw wanted{.type = RewardType::Lootbox, .param = crate};
  auto open = std::make_shared<Server::BattleCrateOpenedAction>(crate);
  const auto rewards =
      co_await m_PlayerManager->Claim(wanted, open, [this](const PlayerData::Rewards&) { m_RawData.showToday++; });
  co_return rewards.has_value();
}

}  // namespace QV::Meta
