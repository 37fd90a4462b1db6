#include "game/shop/piggy/PiggyBankManager.h"

#include "engine/core/ComponentClass.h"
#include "game/flow/events/ShopEvents.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/ShopRequests.h"

namespace QV::Meta {

COMPONENT(PiggyBankManager)

void PiggyBankManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/shop/pb");
  playerManager.data.onReward(RewardType::PiggyPoints, this, [this](const RewardDataRaw& points) { fill(points); });
}
engine::Task<> PiggyBankManager::InitAsync() {
  hear<Server::BuyPiggyServerAction>([this](const auto& bought) { take(bought.serverResult->piggyBank); });
  co_return;
}

void PiggyBankManager::OnLoaded() {
  if (m_RawData.codeForAnalytics >= 0) {
    m_EventAggregator->Publish(Events::NewPiggyBankLoaded{m_RawData.level, m_RawData.codeForAnalytics});
    m_RawData.codeForAnalytics = -1;
    m_ServerModule->BufferAction(Server::PiggyProcessedCommand());
  }
  m_EventAggregator->Publish(Events::PiggyBankUpdated{});
}
void PiggyBankManager::take(const JsonPart& bank) {
  if (!bank) return;
  Load(bank.as<PiggyBankRaw>());
  m_EventAggregator->Publish(Events::ShopUpdated{});  // the new bank has another price
}

// The reward that fills the bank says until when the bank can be bought.
void PiggyBankManager::fill(const RewardDataRaw& points) {
  constexpr std::string_view END = "expire:";
  m_RawData.piggyPoints += points.amount;
  if (points.addDetails.starts_with(END)) {
    m_RawData.expireOn = std::atoll(points.addDetails.c_str() + END.size());
    m_EventAggregator->Publish(Events::PiggyBankFull{m_RawData.level, int(now() - double(m_RawData.availableFrom))});
  }
  m_EventAggregator->Publish(Events::PiggyBankUpdated{});
}

bool PiggyBankManager::CanShowPiggyBank() const { return now() > double(m_RawData.availableFrom) && !isExpired(); }
int PiggyBankManager::secondsToEnd() const { return int(double(m_RawData.expireOn) - now()); }

const PiggyBankRaw& PiggyBankManager::GetPiggyBank() {
  if (now() > double(m_RawData.availableFrom) && isExpired()) (void)RefreshPiggyBank();
  return m_RawData;
}
engine::Task<> PiggyBankManager::RefreshPiggyBank() {
  constexpr double AGAIN = 60;  // seconds until the server may be asked again after a failure
  if (std::exchange(m_IsRefreshing, true)) co_return;
  auto refresh = std::make_shared<Server::RefreshPiggyServerAction>();
  co_await m_ServerModule->LoadRequest(refresh);
  if (refresh->isSuccess()) take(refresh->serverResult->piggyBank);
  else co_await engine::unscaledSeconds(AGAIN);
  m_IsRefreshing = false;
}

std::shared_ptr<Server::BaseShopServerAction> PiggyBankManager::purchase(const Server::Cost& cost) {
  return std::make_shared<Server::BuyPiggyServerAction>(
      *m_Shop, cost,
      Server::BuyPiggyServerAction::Piggy{.points = m_RawData.piggyPoints,
                                          .pointsToFill = m_RawData.pointsToFill,
                                          .level = m_RawData.level,
                                          .secondsSinceStart = int64_t(now()) - m_RawData.availableFrom});
}
engine::Task<bool> PiggyBankManager::PurchasePiggyBank() {
  if (!CanOpenPiggyBank()) co_return false;
  co_return co_await m_Shop->buy(purchase(m_RawData.cost));
}
void PiggyBankManager::addGoods(std::map<std::string, MakePurchase>& byProduct) {
  if (m_RawData.cost.isInapp())
    byProduct[m_RawData.cost.inappId] = [this](const Server::Cost& cost) { return purchase(cost); };
}

void PiggyBankManager::remind() { m_EventAggregator->Publish(Events::OpenPiggyBank{}); }

void PiggyBankManager::checkTime(double last, double now, Events::ShopTimePass& passed) {
  const auto isIn = [=](int64_t time) { return last < double(time) && double(time) <= now; };
  passed.isPiggy |= isIn(m_RawData.availableFrom) || (m_RawData.isFull() && isIn(m_RawData.expireOn));
}

}  // namespace QV::Meta
