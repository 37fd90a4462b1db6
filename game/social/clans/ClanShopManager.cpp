/*
 * Sells the goods of a clan's shop and announces when they change or have been seen. The goods
 * themselves live in ClanManager, and are read and replaced there through a reference, so no
 * second copy can fall out of step. A purchase goes from the lock check to m_ShopManager; the shop
 * in the purchase's reply then replaces the present one.
 */
#include "game/social/clans/ClanShopManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/server/ServerModule.h"
#include "framework/tables/TablesModule.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/SocialRequests.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Meta {

COMPONENT(ClanShopManager)

engine::Task<> ClanShopManager::InitAsync() {
  hear<Server::PurchaseClanShopAction>([this](const auto& purchase) { LoadShop(purchase.serverResult->clanShop); });
  co_return;
}

const std::vector<DailyDealRaw>& ClanShopManager::clanShop() const { return m_ClanManager->clanShop().slots; }
const ClanShop& ClanShopManager::shopConfig() const { return m_Tables->tables().need<ClanShop>(); }

bool ClanShopManager::haveNewShop() const { return !clanShop().empty() && !m_ClanManager->clanShop().wasShown; }
void ClanShopManager::ShopSeen() {
  // Setting wasShown below makes haveNewShop false, so opening the same shop again sends no second
  // command.
  if (!haveNewShop()) return;
  m_ServerModule->BufferAction(Server::ClanShopSeenCommand());
  m_ClanManager->clanShop().wasShown = true;
  m_EventAggregator->Publish(Events::ClanShopSeen{});
}

int ClanShopManager::GetSlotLockLevel(int index) const {
  // at() throws for an index outside the slots, so callers must pass a valid one.
  const ClanShopRow* row = shopConfig().GetRow(clanShop().at(size_t(index)).slotId);
  return row ? row->LockLevel : INT_MAX;
}
bool ClanShopManager::IsUnlocked(int index) const {
  const ClanDataRaw* clan = m_ClanManager->clanData();
  // Without a clan the level counts as -1, so even a slot with lock level 0 stays locked.
  return (clan ? clan->level : -1) >= GetSlotLockLevel(index);
}

engine::Task<bool> ClanShopManager::BuyClanShop(int index) {
  const bool isThere = index >= 0 && size_t(index) < clanShop().size();
  // The range is tested first because IsUnlocked throws for a bad index.
  if (!isThere || !IsUnlocked(index) || !m_ShopManager) co_return false;
  const Server::Cost cost = clanShop()[size_t(index)].cost;
  auto purchase = std::make_shared<Server::PurchaseClanShopAction>(*m_ShopManager, cost, index);
  const bool isBought = co_await m_ShopManager->buy(purchase);
  co_return isBought;
}

// Adds only goods that cost real money.
void ClanShopManager::addGoods(std::map<std::string, MakePurchase>& byProduct) {
  // emplace keeps an entry that is already there, so the first slot with a given inappId wins.
  for (const DailyDealRaw& slot : clanShop())
    if (slot.cost.isInapp())
      byProduct.emplace(slot.cost.inappId, [this](auto& cost) { return CreateClanShopPurchaseForId(cost); });
}
std::shared_ptr<Server::BaseShopServerAction> ClanShopManager::CreateClanShopPurchaseForId(
    const Server::Cost& cost) const {
  // Only the cost is known here, so the slot's index is found again from its currency and product.
  const auto slot = std::ranges::find_if(clanShop(), [&](const DailyDealRaw& one) {
    return one.cost.currency == cost.currency && one.cost.inappId == cost.inappId;
  });
  if (slot == clanShop().end() || !m_ShopManager) return nullptr;
  return std::make_shared<Server::PurchaseClanShopAction>(*m_ShopManager, cost, int(slot - clanShop().begin()));
}

void ClanShopManager::LoadShop(const JsonPart& shop) {
  // A reply without a shop leaves the present goods as they are.
  if (!shop) return;
  m_ClanManager->clanShop() = shop.as<ClanShopRaw>();
  m_EventAggregator->Publish(Events::ClanShopUpdated{});
}

}  // namespace QV::Meta
