#include "game/shop/ShopManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/tables/ShopTables.h"
#include "game/crates/FreeRewardManager.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/AdsManager.h"
#include "game/requests/PurchaseRequests.h"

namespace QV::Meta {
using Events::PurchaseCompletedForGui;
using FinishState = PurchaseCompletedForGui::FinishState;

COMPONENT(ShopManager)

void ShopManager::Construct(PlayerManager& playerManager, ServerModule& server, AdsManager& ads, LegendsManager& heroes,
                            FreeRewardManager& freeRewards) {
  receive(playerManager, "playerData/shop/cd");
  m_ServerModule = server;
  m_AdsManager = ads;
  m_LegendsManager = heroes;
  m_FreeRewards = freeRewards;
}
void ShopManager::BuySelfManaged(Purchase purchase) { (void)PayAndProcess(std::move(purchase)); }

engine::Task<> ShopManager::PayAndProcess(Purchase purchase) {
  co_await engine::nextFrame();  // whoever asked for it ends first
  const Server::Cost& cost = purchase->cost;
  if (cost.isAd()) {
    if (!m_AdsManager->haveRewardedAd()) co_return fail(purchase, FinishState::AdNotAwailable);
    const bool isWatched = co_await m_AdsManager->ShowRewardedAd(purchase->GetPlace());
    if (!isWatched) co_return fail(purchase, FinishState::ProcessingFailed);
  }
  const bool isPaid = cost.isFree() || cost.isAd() ||
                      (cost.isForWallet() && m_PlayerManager->data.MenuCanPayCheck(cost.amount, cost.currency, true));
  if (!isPaid) co_return fail(purchase, FinishState::ProcessingFailed);  // there is no store for real money here
  co_await SendToServerAsync(purchase);
}

engine::Task<> ShopManager::SendToServerAsync(Purchase purchase) {
  purchase->BeforeSendAction();
  co_await m_ServerModule->LoadRequest(purchase);
  if (purchase->isSuccess()) co_return;
  if (purchase->cost.isForWallet()) m_PlayerManager->data.wallet.Add(purchase->cost.amount, purchase->cost.currency);
  purchase->TakeBack();
  fail(purchase, FinishState::ProcessingFailed);
  later();
}

void ShopManager::fail(const Purchase& purchase, FinishState why) {
  m_EventAggregator->Publish(PurchaseCompletedForGui{.finishState = why, .action = purchase});
}

// ---- Currency

static Server::Cost costOf(const CurrencyShopRow& row) {
  Server::Cost cost;
  Corvane::Core::readJsonText(row.Cost.text, cost);
  return cost;
}
const CurrencyShopRow* ShopManager::currencyRow(const std::string& slot) const {
  return m_LegendsManager->tables().Need<CurrencyShop>().GetRow(slot);
}

std::vector<CurrencyShopRow> ShopManager::GetCurrencyForAds() const {
  std::vector<CurrencyShopRow> found;
  for (const CurrencyShopRow& row : m_LegendsManager->tables().Need<CurrencyShop>().rows) {
    const bool isKnown = std::ranges::find(found, row.Currency, &CurrencyShopRow::Currency) != found.end();
    if (!isKnown && costOf(row).isAd() && m_RawData.CanPurchase(row.SlotName, row.Limit, now())) found.push_back(row);
  }
  return found;
}
void ShopManager::BuyCurrency(const std::string& slot) {
  if (const auto* row = currencyRow(slot))
    BuySelfManaged(std::make_shared<Server::BuyCurrencyServerAction>(*this, costOf(*row), slot));
}

RewardDataRaw ShopManager::CurrencyRowToReward(const std::string& slot) {
  const auto* row = currencyRow(slot);
  return row ? RewardDataRaw{Server::RewardType::Currency, row->Amount, 0, 0, row->Currency} : RewardDataRaw{};
}
void ShopManager::PurchaseCurrencyLocally(const std::string& slot) {
  const auto* row = currencyRow(slot);
  if (row && row->Delay > 0) m_RawData.nextPurchaseTime[slot] = now() + row->Delay;
  m_RawData.purchasedCount[slot]++;
}

// ---- What features are told

void ShopManager::AddReward(const RewardDataRaw& reward, bool locally) {
  m_PlayerManager->data.AddReward(reward, locally);
}
int32_t ShopManager::GetCurrency(Server::Currency currency) { return m_PlayerManager->data.wallet.Get(currency); }
void ShopManager::SetWeaponPurchased(const std::string& heroId, const std::string& weaponId) {
  if (PlayerLegend* hero = m_LegendsManager->GetPlayerLegend(heroId)) hero->SetWeaponPurchased(weaponId, true);
}
RewardDataRaw ShopManager::ClaimFreeTier(int tier) { return m_FreeRewards->BeginTier(tier); }
void ShopManager::ReplaceFreeTier(int tier, const RewardDataRaw& reward) { m_FreeRewards->EndTier(tier, reward); }
std::string ShopManager::CrateOfRow(const std::string& slot) {
  const auto* row = m_LegendsManager->tables().Need<CrateShop>().GetRow(slot);
  return row ? row->Crate : "";
}

}  // namespace QV::Meta
