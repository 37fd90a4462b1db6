// How the player pays, and what purchases change. The goods are in ShopGoods.cpp.
#include "game/shop/ShopManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/gui/GenericDialog.h"
#include "framework/tables/TablesModule.h"
#include "game/crates/FreeRewardManager.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IOffers.h"
#include "game/flow/events/RewardEvents.h"
#include "game/heroes/BoostersManager.h"
#include "game/progression/AdsManager.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/SocialServices.h"

namespace QV::Meta {
using Events::PurchaseCompletedForGui;

COMPONENT(ShopManager)

void ShopManager::Construct(PlayerManager& playerManager) { receive(playerManager, "playerData/shop"); }

engine::Task<> ShopManager::InitAsync() {
  // The flag starts as false, so the time check started below reports nothing until the player
  // first enters the menu.
  hear<Events::GameFlowEnterMenu>([this](auto&) { m_IsInMenu = true; });
  hear<Events::GameFlowLeaveMenu>([this](auto&) { m_IsInMenu = false; });
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    if (!battle.result.startedEvents) return;
    const auto started = battle.result.startedEvents.as<EventsStartedRaw>();
    // A battle that starts no currency event leaves the known offer alone. ShopUpdated goes out in
    // both cases.
    if (started.currencyEvent) m_RawData.currencyData.eventOffer = started.currencyEvent;
    m_EventAggregator->Publish(Events::ShopUpdated{});
  });
  (void)TimeCheckRoutine();
  // The time check loops forever, so it is started without being awaited; otherwise InitAsync
  // would never finish.
  co_return;
}

// ---- Paying

engine::Task<bool> ShopManager::buy(Purchase purchase) {
  // One purchase at a time: a call made while another is under way gets false, with no event and
  // no dialog. BuySelfManaged goes straight to PayAndProcess, so it neither waits for this gate
  // nor closes it.
  if (m_Buying && !m_Buying->isDone()) co_return false;
  m_Buying = PayAndProcess(std::move(purchase));
  co_return co_await *m_Buying;
}

engine::Task<bool> ShopManager::PayAndProcess(Purchase purchase) {
  co_await engine::nextFrame();  // waits until buy() has stored this task in m_Buying
  // The reference stays valid across the waits below, because this coroutine holds the purchase
  // until it ends.
  const Server::Cost& cost = purchase->cost;
  if (cost.isInapp() && m_Store) co_return co_await m_Store->PurchaseItem(purchase);
  // Without a store module, goods for real money fail here instead of falling through to the
  // payment in currency.
  if (cost.isInapp()) co_return fail(purchase, FinishState::PurchaseFailed);
  // Whatever is neither a store product nor an ad is paid from the wallet, free goods included.
  if (!cost.isAd()) co_return co_await buy(purchase, cost.amount, cost.currency);
  // Asked before showing, so that a missing ad is reported as such and not as a purchase that
  // failed.
  if (!m_AdsManager->haveRewardedAd()) co_return fail(purchase, FinishState::AdNotAwailable);
  const bool isWatched = co_await m_AdsManager->ShowRewardedAd(purchase->GetPlace());
  if (!isWatched) co_return fail(purchase, FinishState::ProcessingFailed);
  co_return co_await SendToServerAsync(purchase);
}

engine::Task<bool> ShopManager::SendToServerAsync(Purchase purchase) {
  return buy(std::move(purchase), 0, Server::Currency::Free);
}
engine::Task<bool> ShopManager::buy(Purchase purchase, int32_t price, Server::Currency currency) {
  // The callback shares ownership of the purchase, so the action lives as long as the callback is
  // kept.
  const std::function<void()> showAtOnce = [purchase] { purchase->BeforeSendAction(); };
  const bool isBought = co_await m_PlayerManager->buy(price, currency, purchase, showAtOnce);
  if (isBought) co_return true;
  // Comes before fail(), so that whoever hears of the failure finds the purchase already taken
  // back.
  purchase->takeBack();
  co_return fail(purchase, FinishState::ProcessingFailed);
}

bool ShopManager::fail(const Purchase& purchase, FinishState why) {
  m_EventAggregator->Publish(PurchaseCompletedForGui{.finishState = why, .action = purchase});
  return false;
}

// ---- The shop's own goods

engine::Task<bool> ShopManager::refuse(const std::string& why) {
  // Nothing has been paid or sent at this point, so the player gets a dialog and no
  // PurchaseCompletedForGui is published.
  engine::logWarning("#SHOP# " + why);
  ShowErrorDialog();
  co_return false;
}
void ShopManager::ShowErrorDialog() {
  m_EventAggregator->Publish(
      Gui::GenericDialogData::CreateDialog("ID_Error", "ID_ShopErrorItemUnavailable", "ID_Ok", nullptr));
}

engine::Task<bool> ShopManager::TryBuyCrate(std::string slot, bool multi) {
  const CrateShopRow* row = crateRow(slot);
  if (!row) return refuse("crate " + slot + " do not exist");
  if (!crateShop().CanPurchase(slot, row->Limit, int64_t(now()))) return refuse("can not buy crate " + slot);
  const int count = multi ? GetCrateMultipleCount(*row) : 1;
  // A count of 0, from a blank MultipleCost, or of 1 is refused. A single purchase has count 1 and
  // skips this test.
  if (multi && count < 2) return refuse("can not buy crate " + slot + " multiple times");
  // The price is worked out anew from the table and the purchase count, so it doesn't depend on
  // what a window showed earlier.
  const Server::Cost cost = multi ? GetCrateMultipleCost(*row) : GetCrateCost(*row);
  return buy(std::make_shared<Server::BuyCrateServerAction>(*this, cost, slot, count));
}

void ShopManager::showCrate(const std::string& slot) {
  const CrateShopRow* row = crateRow(slot);
  if (!row) return void(refuse("crate " + slot + " do not exist"));
  m_EventAggregator->Publish(Events::OpenCratePurchase{.crateId = row->Crate,
                                                       .cost = GetCrateCost(*row),
                                                       .multipleCount = GetCrateMultipleCount(*row),
                                                       .multipleCost = GetCrateMultipleCost(*row),
                                                       .confirm = [self = engine::Ref(this), slot](bool isMultiple) {
                                                         // The window may outlive this manager, so the
                                                         // reference is tested first. TryBuyCrate then looks
                                                         // up the slot and checks the limits again, as they
                                                         // may have changed while the window was open.
                                                         if (self) (void)self->TryBuyCrate(slot, isMultiple);
                                                       }});
}

engine::Task<bool> ShopManager::TryBuyCurrency(std::string slot) {
  const CurrencyShopRow* row = currencyRow(slot);
  if (!row) return refuse("currency offer " + slot + " do not exist");
  if (!currencyShop().CanPurchase(slot, row->Limit, int64_t(now())))
    return refuse("can not buy currency offer " + slot);
  return buy(std::make_shared<Server::BuyCurrencyServerAction>(*this, GetCurrencyCost(*row), slot));
}

engine::Task<bool> ShopManager::TryBuyDailyDeal(int index) {
  const bool isThere = index >= 0 && index < int(dailyDeals().size());
  // The range test must come first, as it keeps a bad index away from the vector. UpdateDealData
  // can replace the list, so an index that once fitted may not fit any more.
  if (!isThere || !dailyDeals()[size_t(index)].CanPurchase(int64_t(now())))
    return refuse("can not buy daily deal " + std::to_string(index));
  const Server::Cost& cost = dailyDeals()[size_t(index)].cost;
  return buy(std::make_shared<Server::BuyDailyDealServerAction>(*this, cost, index));
}

engine::Task<bool> ShopManager::PurchaseWeapon(PlayerLegend& hero, std::string weaponId) {
  const auto cost = hero.GetPremiumWeaponCost(weaponId);
  // The test for a missing cost also protects the dereference in the next line.
  if (!cost || !hero.isFound() || hero.IsWeaopnOwned(weaponId)) return refuse("can not buy weapon " + weaponId);
  return buy(std::make_shared<Server::PurchaseWeaponAction>(*this, *cost, hero.definitionName(), weaponId));
}

// ---- What purchases change

void ShopManager::AddReward(const RewardDataRaw& reward, bool locally) {
  m_PlayerManager->data.AddReward(reward, locally);
}
int32_t ShopManager::GetCurrency(Server::Currency currency) { return m_PlayerManager->data.wallet.Get(currency); }
void ShopManager::SetNoAdsPurchased() { m_AdsManager->SetNoAdsPurchased(); }
// Replaces the whole list, so wasGiven() knows only the spends in the latest data.
void ShopManager::SaveSpend(const JsonPart& spend) { m_RawData.spendData = spend.as<std::vector<SpendData>>(); }
bool ShopManager::wasGiven(const std::string& product, int64_t boughtAt) const {
  // The product alone isn't enough, as it may be bought again. With a spend at 500, a purchase
  // made at 400 counts as given, but one made at 600 doesn't.
  return std::ranges::any_of(
      m_RawData.spendData, [&](const SpendData& spent) { return spent.iap == product && spent.spendTime >= boughtAt; });
}
void ShopManager::FirstPurchaseDone() {
  // With -1 HasFirstPurchaseBonus() turns false, and SetShopUnlocked() can't start the bonus a
  // second time, as it wants 0.
  m_RawData.firstPurchaseRewardTimer = -1;
  if (m_Inbox) m_Inbox->GetAllMessages();
  m_EventAggregator->Publish(Events::PurchaseBonusUsed{});
}

std::string ShopManager::crateOfRow(const std::string& slot) {
  const CrateShopRow* row = crateRow(slot);
  // An unknown slot gives an empty id here, and an empty reward in the function below, so callers
  // get no error.
  return row ? row->Crate : "";
}
RewardDataRaw ShopManager::CurrencyRowToReward(const std::string& slot) {
  const CurrencyShopRow* row = currencyRow(slot);
  return row ? CurrencyRowToReward(*row) : RewardDataRaw{};
}
// EveryMinutes holds seconds, despite its name. The server reads it as seconds, too.
void ShopManager::purchaseCrateLocally(const std::string& slot) {
  if (const auto* row = crateRow(slot)) m_RawData.crateData.PurchaseLocally(slot, row->EveryMinutes, int64_t(now()));
}
void ShopManager::purchaseCurrencyLocally(const std::string& slot) {
  // Delay plays the part for packs that EveryMinutes plays for crates. An unknown slot changes
  // nothing.
  if (const auto* row = currencyRow(slot)) m_RawData.currencyData.PurchaseLocally(slot, row->Delay, int64_t(now()));
}

// A part that the reply lacks stays as it is.
template <class Part> void ShopManager::replace(Part& known, const JsonPart& newer) {
  if (!newer) return;
  // The part is replaced whole, not merged, so counts and show times written locally give way to
  // those in the reply. The event follows the assignment, so listeners read the new data.
  known = newer.as<Part>();
  m_EventAggregator->Publish(Events::ShopUpdated{});
}
void ShopManager::UpdateCrateData(const JsonPart& section) { replace(m_RawData.crateData, section); }
void ShopManager::UpdateCurrencyData(const JsonPart& section) { replace(m_RawData.currencyData, section); }
void ShopManager::UpdateDealData(const JsonPart& deals) { replace(m_RawData.dailyDeals, deals); }

void ShopManager::SetWeaponPurchased(const std::string& heroId, const std::string& weaponId) {
  // A hero that can't be found is passed over without a message.
  if (PlayerLegend* hero = m_LegendsManager->GetPlayerLegend(heroId)) hero->SetWeaponPurchased(weaponId, true);
}
// Claiming begins the tier, and replaceFreeTier ends the same tier with the reward passed to it.
// FreeRewardManager keeps the state between the two calls.
RewardDataRaw ShopManager::claimFreeTier(int tier) { return m_FreeRewards->beginTier(tier); }
void ShopManager::replaceFreeTier(int tier, const RewardDataRaw& reward) { m_FreeRewards->endTier(tier, reward); }

}  // namespace QV::Meta
