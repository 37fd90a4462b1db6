/*
 * Offers the season's pass in three variants: alone, with its bundle, or only the bundle once the
 * pass is active. SeasonPassManager holds the state and the prices, and the withBundle flag picks
 * a variant from them. A purchase is built as an action and handed to the pay desk, while addGoods
 * lists the same variants by store product.
 */
#include "game/shop/PassSeller.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "game/flow/events/ShopEvents.h"
#include "game/progression/SeasonPassManager.h"
#include "game/requests/PurchaseRequests.h"

namespace QV::Meta {
using Server::BuyLegendaryPassAction;

COMPONENT(PassSeller)

bool PassSeller::canBuy(bool withBundle) const {
  return withBundle ? !m_SeasonPassManager->legendaryPassPlusActive() : !m_SeasonPassManager->legendaryPassActive();
}
Server::Cost PassSeller::GetCost(bool withBundle) const {
  // An active pass leaves only the bundle to sell, so withBundle no longer matters here.
  // purchaseValue makes the same choice.
  if (m_SeasonPassManager->legendaryPassActive()) return m_SeasonPassManager->legendaryPassOnlyBundleCost();
  return withBundle ? m_SeasonPassManager->legendaryPassWithBundleCost() : m_SeasonPassManager->legendaryPassCost();
}
int PassSeller::purchaseValue(bool withBundle) const {
  if (m_SeasonPassManager->legendaryPassActive()) return m_SeasonPassManager->purchaseExpandValue();
  return withBundle ? m_SeasonPassManager->purchaseCombinedValue() : m_SeasonPassManager->purchaseValue();
}

engine::Task<bool> PassSeller::TryBuyLegendaryPass(bool withBundle) {
  if (!canBuy(withBundle)) {
    engine::logError("#SHOP# You already have legendary pass while try purchase it");
    co_return false;
  }
  const bool isInitial = !m_SeasonPassManager->legendaryPassActive();
  const Server::Cost cost = GetCost(withBundle);
  auto purchase = std::make_shared<BuyLegendaryPassAction>(*m_Shop, cost, isInitial, withBundle);
  co_return co_await m_Shop->buy(purchase);
}
void PassSeller::addGoods(std::map<std::string, MakePurchase>& byProduct) {
  const auto add = [&](const Server::Cost& price, bool isInitial, bool withBundle) {
    if (price.inappId.empty()) return;  // there is no season yet
    // The listed price serves only for its product id: the action gets the cost that the caller
    // passes in.
    byProduct[price.inappId] = [=, this](const Server::Cost& cost) {
      return std::make_shared<BuyLegendaryPassAction>(*m_Shop, cost, isInitial, withBundle);
    };
  };
  add(m_SeasonPassManager->legendaryPassCost(), true, false);
  add(m_SeasonPassManager->legendaryPassWithBundleCost(), true, true);
  add(m_SeasonPassManager->legendaryPassOnlyBundleCost(), false, true);
}

// Asks about the bundle, so an owner of the plain pass can still get the badge. canRemind asks
// about the pass alone.
bool PassSeller::needsShopBadge() const { return m_SeasonPassManager->needShowShopBadge() && canBuy(true); }
bool PassSeller::canRemind() const {
  return m_SeasonPassManager->isSeasonPassButtonUnlocked() && m_SeasonPassManager->maximumTier() > 0 && canBuy(false);
}
void PassSeller::remind() { m_EventAggregator->Publish(Events::OpenPassOffer{}); }

}  // namespace QV::Meta
