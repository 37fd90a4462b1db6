#include "game/shop/vip/VipManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/gui/TextWithLink.h"
#include "framework/store/IAPModule.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/ShopEvents.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/ShopRequests.h"

namespace QV::Meta {

COMPONENT(VipManager)

void VipManager::Construct(PlayerManager& playerManager) { receive(playerManager, "playerData/vipData"); }
engine::Task<> VipManager::InitAsync() {
  hear<Server::BuyVipAction>(
      [this](const auto& bought) { take(bought.serverResult->vipData, bought.serverResult->xpPool); });
  hear<Events::IAPInitialized>([this](auto&) { sendRenewal(); });
  hear<Gui::SubscriptionsWanted>([this](auto&) { ManageSubscription(); });
  co_return;
}

void VipManager::OnLoaded() {
  m_EventAggregator->Publish(Events::VipChangedEvent{});
  (void)checkWhenItEnds(++m_Check);
}
void VipManager::take(const JsonPart& vip, const JsonPart& xpPool) {
  if (xpPool) m_XpPool->Load(xpPool.as<XpPoolRaw>());
  if (vip) Load(vip.as<VipDataRaw>());
}

int VipManager::timeTillExpire() const { return m_PlayerManager->serverTime.secondsUntil(m_RawData.expire()); }

// ---- When the subscription ends, or the store has renewed it

engine::Task<> VipManager::checkWhenItEnds(int check) {
  constexpr double OFTEN = 1;  // seconds between two checks
  if (timeTillExpire() <= 0) co_return;
  while (check == m_Check && timeTillExpire() > 0) co_await engine::unscaledSeconds(OFTEN);
  if (check == m_Check) co_await recheck();
}
engine::Task<> VipManager::recheck() {
  engine::logInfo("#VIP# recheck on server");
  m_IsCheckInProgress = true;
  auto ask = std::make_shared<Server::CheckVipAction>();
  co_await m_ServerModule->LoadRequest(ask);
  m_IsCheckInProgress = false;
  if (ask->isSuccess()) take(ask->serverResult->vipData, ask->serverResult->xpPool);
  else m_EventAggregator->Publish(Events::VipChangedEvent{});
}

// If the store knows of a longer subscription than the server, the server gets the receipt, and the player isn't
// disturbed.
void VipManager::sendRenewal() {
  if (!m_Store || !m_RawData.subscription || haveActiveVip()) return;
  const StoreOrder* known = m_Store->subscription(m_RawData.subscription->productId);
  if (!known || known->expires <= m_RawData.expire()) return;
  auto renewal = CreateActionForId(known->product);
  const Server::StoreProduct product{known->product, "", known->currency, known->price};
  renewal->AddPurchaseInfo(&product, known->receipt);
  renewal->SetSilentMode();
  (void)m_Shop->SendToServerAsync(renewal);
}

// ---- To buy

std::string VipManager::monthlyVipIap() const { return stringConstant(m_Tables->tables(), "VipSubscriptionMonth"); }
std::string VipManager::weeklyVipIap() const { return stringConstant(m_Tables->tables(), "VipSubscriptionWeek"); }

std::shared_ptr<Server::BaseShopServerAction> VipManager::CreateActionForId(const std::string& productId) {
  const Server::Cost cost{.currency = Server::Currency::RealMoney, .inappId = productId};
  return std::make_shared<Server::BuyVipAction>(*m_Shop, cost, productId);
}
engine::Task<bool> VipManager::Purchase(std::string productId) {
  co_return co_await m_Shop->buy(CreateActionForId(productId));
}
void VipManager::addGoods(std::map<std::string, MakePurchase>& byProduct) {
  for (const std::string& id : {monthlyVipIap(), weeklyVipIap()})
    byProduct[id] = [this](const Server::Cost& cost) { return CreateActionForId(cost.inappId); };
}
void VipManager::ManageSubscription() {
  const bool isRunning = haveActiveVip() && m_RawData.subscription;
  if (m_Store) m_Store->manageSubscriptions(isRunning ? m_RawData.subscription->productId : "");
}

bool VipManager::needsShopBadge() const {
  return !m_PlayerManager->data.IsTutorialCompleted(TutorialId::VipOfferDisplayed);
}
void VipManager::remind() { m_EventAggregator->Publish(Events::OpenVipOffer{}); }
void VipManager::FireVipOfferSeenFirstTime() {
  if (needsShopBadge()) m_PlayerManager->data.completeTutorial(TutorialId::VipOfferDisplayed);
}

// ---- What it brings

float VipManager::number(const char* name) const { return float(generalNumber(m_Tables->tables(), name)); }
int VipManager::purchaseValue() const { return int(number("VipOfferHexPurchaseValue")); }
float VipManager::bonusXpPoolCapacity() const { return number("XpPoolSizeVIP") / std::max(number("XpPoolSize"), 1.f); }
float VipManager::bonusXpRefillMultiplier() const {
  const float usual = number("XpPoolFillXP") / std::max(number("XpPoolFillTime"), 1.f);
  return number("XpPoolFillXPVIP") / std::max(number("XpPoolFillTimeVIP"), 1.f) / usual;
}
int VipManager::bonusDailyTrophyLossProtection() const { return int(number("TrophyProtectionVip")); }
float VipManager::bonusBucksFromBattles() const {
  const auto* row = m_Tables->tables().need<DecimalNumbers>().GetRow("BucksFromBattlesVipBonus");
  return row ? row->Value : 0;
}

}  // namespace QV::Meta
