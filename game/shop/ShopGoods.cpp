// The shop's goods and prices, what is new, and what changes with time.
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/content/config/Json.h"
#include "framework/tables/TablesModule.h"
#include "game/crates/CratesGui.h"
#include "game/flow/events/IOffers.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/HeroRewards.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/ShopRequests.h"
#include "game/requests/TableRewards.h"
#include "game/shop/ShopManager.h"

namespace QV::Meta {
using Server::Cost, Server::Currency, Server::priceIn, Server::ShopItemShownCommand;

// ---- The tables

ConfigurationsModule& ShopManager::tables() const { return m_Tables->tables(); }
const std::vector<CrateShopRow>& ShopManager::crateConfig() const { return tables().need<CrateShop>().rows; }
const std::vector<CurrencyShopRow>& ShopManager::currencyConfig() const { return tables().need<CurrencyShop>().rows; }
// Callers test the pointer, as a slot may not be in the table.
const CrateShopRow* ShopManager::crateRow(const std::string& slot) const {
  return tables().need<CrateShop>().GetRow(slot);
}
const CurrencyShopRow* ShopManager::currencyRow(const std::string& slot) const {
  return tables().need<CurrencyShop>().GetRow(slot);
}

// Players who haven't unlocked boosters need more in a crate than boosters, Atoms and piggy points.
static bool holdsMoreThanBoosters(const CrateConfig* crate) {
  // One row of another kind is enough, and a currency other than Atoms counts as one. A null table
  // holds nothing more, so its crate stays hidden until boosters are unlocked, unless it is a
  // capsule.
  return crate && std::ranges::any_of(crate->rows, [](const CrateConfigRow& row) {
           const RewardType type = RewardDataRaw::RewardTypeFromString(row.RewardType);
           return type != RewardType::BoosterCard && type != RewardType::PiggyPoints &&
                  !(type == RewardType::Currency && row.RewardCategory == "Atoms");
         });
}
std::vector<CrateShopRow> ShopManager::GetVisibleShopCrateRows() const {
  std::vector<CrateShopRow> visible;
  for (const CrateShopRow& row : crateConfig())
    if (m_Boosters->isBoostersUnlocked() || Gui::CratesGui::IsCapsule(row.Crate) ||
        holdsMoreThanBoosters(tables().GetConfig<CrateConfig>(row.Crate)))
      visible.push_back(row);
  return visible;
}

std::vector<CurrencyShopRow> ShopManager::GetCurrencyForAds() const {
  std::vector<CurrencyShopRow> found;
  for (const CurrencyShopRow& row : currencyConfig()) {
    // The first fitting row of a currency wins. Rows that cost something else or can't be bought
    // now aren't remembered, so a later row of the same currency still gets its chance.
    const bool isKnown = std::ranges::find(found, row.Currency, &CurrencyShopRow::Currency) != found.end();
    if (!isKnown && GetCurrencyCost(row).isAd() && currencyShop().CanPurchase(row.SlotName, row.Limit, int64_t(now())))
      found.push_back(row);
  }
  return found;
}

// ---- Prices, and what one gets for them

Cost ShopManager::GetCrateCost(const CrateShopRow& row) const {
  // With a count of 0 the price is MainCost; with a count of 3 it is OtherCost, or still MainCost
  // if OtherCost is blank.
  const bool isFirst = crateShop().GetPurchasedCount(row.SlotName) < 1;
  return priceIn((isFirst || isBlank(row.OtherCost.text) ? row.MainCost : row.OtherCost).text);
}
Cost ShopManager::GetCurrencyCost(const CurrencyShopRow& row) const {
  // The same rule as for crates. A pack may thus cost an ad at first and currency afterwards, and
  // GetCurrencyForAds drops it once the price changes.
  const bool isFirst = currencyShop().GetPurchasedCount(row.SlotName) < 1;
  return priceIn((isFirst || isBlank(row.OtherCost.text) ? row.Cost : row.OtherCost).text);
}
// Adds each thing under every price that it can have, as the player may have paid another price than today's.
void ShopManager::addGoods(std::map<std::string, MakePurchase>& byProduct) {
  const auto add = [&](const JsonText& cell, const MakePurchase& make) {
    if (isBlank(cell.text)) return;
    // Only prices paid in the store have a product id to list. emplace keeps an entry that is
    // already there, so the first thing listed under an id wins.
    if (const Cost cost = priceIn(cell.text); cost.isInapp()) byProduct.emplace(cost.inappId, make);
  };
  for (const CurrencyShopRow& row : currencyConfig())
    for (const JsonText* cell : {&row.Cost, &row.OtherCost})
      add(*cell, [this, slot = row.SlotName](const Cost& paid) {
        // The slot is copied, so the closure doesn't depend on the table row. The price is the one
        // passed in, not what GetCurrencyCost would say by then.
        return std::make_shared<Server::BuyCurrencyServerAction>(*this, paid, slot);
      });
  for (const CrateShopRow& row : crateConfig())
    for (const JsonText* cell : {&row.MainCost, &row.OtherCost})
      add(*cell, [this, slot = row.SlotName](const Cost& paid) {
        return std::make_shared<Server::BuyCrateServerAction>(*this, paid, slot, 1);
      });
}

int ShopManager::GetCrateMultipleCount(const CrateShopRow& row) const {
  // A blank price gives 0 even if MultipleCount is filled in, and TryBuyCrate refuses to sell
  // several below 2.
  return isBlank(row.MultipleCost.text) ? 0 : row.MultipleCount;
}
Cost ShopManager::GetCrateMultipleCost(const CrateShopRow& row) const {
  return isBlank(row.MultipleCost.text) ? Cost{} : priceIn(row.MultipleCost.text);
}

RewardDataRaw ShopManager::CrateRowToReward(const CrateShopRow& row) {
  return {RewardType::Lootbox, 1, 0, 0, row.Crate};
}
RewardDataRaw ShopManager::CurrencyRowToReward(const CurrencyShopRow& row) const {
  const RewardDataRaw usual{RewardType::Currency, row.Amount, 0, 0, row.Currency};
  // The event is looked up by slot and time, so two packs of one currency can differ.
  const CurrencyEventDataRaw* event = currencyShop().eventFor(row.SlotName, int64_t(now()));
  if (!event) return usual;
  // The raised amount is cut to a whole number: 25 at a multiplier of 1.5 gives 37, with the usual
  // 25 kept in the last field.
  return {RewardType::Currency, int32_t(event->multiplier * float(row.Amount)), 0, 0, row.Currency, {usual}};
}

const CurrencyEventDataRaw* ShopManager::GetActiveCurrencyEvent(Currency currency) const {
  // Events belong to slots, not to currencies, so each pack of this currency is tried until one
  // has an event now.
  for (const CurrencyShopRow& row : currencyConfig())
    if (row.Currency == Wallet::nameOf(currency))
      if (const auto* event = currencyShop().eventFor(row.SlotName, int64_t(now()))) return event;
  return nullptr;
}
bool ShopManager::IsSpecificCurrencyInCurrencyShop(Currency currency) const {
  return std::ranges::find(currencyConfig(), Wallet::nameOf(currency), &CurrencyShopRow::Currency) !=
         currencyConfig().end();
}
bool ShopManager::IsSpecificBoosterInShop(const BoosterInDeck& booster) const {
  return std::ranges::any_of(dailyDeals(), [&](const DailyDealRaw& deal) {
    // Sold-out deals drop out first. The type must be checked before param is read, as only a
    // booster card's param is parsed as a BoosterInReward.
    if (deal.availableToBuy == 0 || deal.reward.type != RewardType::BoosterCard) return false;
    BoosterInReward card;
    readJsonText(deal.reward.param, card);
    // Both must match: the same booster for another hero is a different card.
    return card.id == booster.booster->fullId && card.h == booster.forHero->definitionName();
  });
}

std::vector<RewardDataRaw> ShopManager::GetFirstPurchaseBonusRewards() const {
  return Server::rewardsIn(stringConstant(tables(), "FirstPurchaseBonus"));
}
// The offers module is optional; without it the shop counts as unlocked.
bool ShopManager::shopUnlocked() const { return !m_Offers || m_Offers->shopUnlocked(); }
void ShopManager::SetShopUnlocked() {
  // The timer is 0 before the bonus starts, then the time of its end, and -1 after the first
  // purchase, so anything but 0 prevents a second start. This has to run before shopUnlocked()
  // turns true, or the bonus never starts.
  if (shopUnlocked() || m_RawData.firstPurchaseRewardTimer != 0) return;
  // The constant counts hours: 48 would put the end 172800 seconds from now.
  m_RawData.firstPurchaseRewardTimer = int64_t(now()) + 3600 * generalNumber(tables(), "FirstPurchaseRewardDuration");
}

// ---- What is new. Goods that can always be bought never count as new.

bool ShopManager::NeedShowBadgeForCrate(const CrateShopRow& row) const {
  // All of these must hold, and SetCrateAsShown relies on the same test, so a crate without a
  // badge is never reported as shown.
  return (row.Limit > 0 || row.EveryMinutes > 0) && crateShop().CanPurchase(row.SlotName, row.Limit, int64_t(now())) &&
         crateShop().NeedShowNew(row.SlotName);
}
bool ShopManager::NeedShowBadgeForCurrency(const CurrencyShopRow& row) const {
  return (row.Limit > 0 || row.Delay > 0) && currencyShop().CanPurchase(row.SlotName, row.Limit, int64_t(now())) &&
         currencyShop().NeedShowNew(row.SlotName);
}
bool ShopManager::NeedShowBadgeForAnyCrate() const {
  // Hidden crates are left out, as a badge for one would lead the player to nothing.
  return std::ranges::any_of(GetVisibleShopCrateRows(), [this](const auto& row) { return NeedShowBadgeForCrate(row); });
}
bool ShopManager::NeedShowBadgeForAnyCurrency() const {
  return std::ranges::any_of(currencyConfig(), [this](const auto& row) { return NeedShowBadgeForCurrency(row); });
}
bool ShopManager::needShowBadgeForAnything() const {
  // A locked shop shows no badge, whatever is new. The shop's own goods are asked first, then the
  // shelves of other features.
  return shopUnlocked() &&
         (needShowBadgeForDailyDeals() || NeedShowBadgeForAnyCurrency() || NeedShowBadgeForAnyCrate() ||
          std::ranges::any_of(m_Shelves, [](const auto* shelf) { return shelf->needsShopBadge(); }));
}

void ShopManager::SetCrateAsShown(const std::string& slot) {
  const CrateShopRow* row = crateRow(slot);
  if (!row) return engine::logError("#SHOP# try set not existing crate " + slot + " as shown");
  if (!NeedShowBadgeForCrate(*row)) return;
  // One time goes to both the local record and the server, so the two agree. The record changes at
  // once, without waiting for a reply.
  const int64_t time = m_RawData.crateData.lastShowTime[slot] = int64_t(now());
  m_ServerModule->BufferAction(ShopItemShownCommand::CreateForCrate(slot, time));
}
void ShopManager::SetCurrencyAsShown(const std::string& slot) {
  const CurrencyShopRow* row = currencyRow(slot);
  if (!row) return engine::logError("#SHOP# try set not existing currency offer " + slot + " as shown");
  if (!NeedShowBadgeForCurrency(*row)) return;
  const int64_t time = m_RawData.currencyData.lastShowTime[slot] = int64_t(now());
  m_ServerModule->BufferAction(ShopItemShownCommand::CreateForCurrency(slot, time));
}
void ShopManager::SetDailyDealsShown() {
  // exchange sets the flag and returns its old value, so repeated calls send a single command.
  // UpdateDealData replaces the flag together with the deals, which lets a new list count as new
  // again.
  if (std::exchange(m_RawData.dailyDeals.wasShown, true)) return;
  m_ServerModule->BufferAction(ShopItemShownCommand::CreateForDailyDeals());
}

bool ShopManager::isAnyDailyDealFree() const {
  // The time is read once, so all deals are judged at the same moment.
  return std::ranges::any_of(dailyDeals(), [time = int64_t(now())](const DailyDealRaw& deal) {
    return deal.cost.isFree() && deal.CanPurchase(time);
  });
}
bool ShopManager::isAnyCrateFree() const {
  return std::ranges::any_of(GetVisibleShopCrateRows(), [this](const CrateShopRow& row) {
    // This is the price of the next crate: one with a free MainCost stops counting after the first
    // if its OtherCost asks for something.
    return GetCrateCost(row).isFree() && crateShop().CanPurchase(row.SlotName, row.Limit, int64_t(now()));
  });
}
bool ShopManager::isAnyCurrencyFree() const {
  return std::ranges::any_of(currencyConfig(), [this](const CurrencyShopRow& row) {
    return GetCurrencyCost(row).isFree() && currencyShop().CanPurchase(row.SlotName, row.Limit, int64_t(now()));
  });
}

// ---- Time

engine::Task<> ShopManager::TimeCheckRoutine() {
  constexpr double OFTEN = 0.25;  // seconds between two checks
  for (double last = now();;) {
    co_await engine::unscaledSeconds(OFTEN);
    // Outside the menu `last` stays where it was, so the first check after the return covers the
    // whole absence. Leaving at 100 and coming back at 400 gives one span from about 100 to 400.
    if (!m_IsInMenu) continue;
    const double time = now();
    // exchange hands over the old time and stores the new one, so each span starts where the one
    // before it ended.
    const Events::ShopTimePass passed = passedBetween(std::exchange(last, time), time);
    if (passed.any()) m_EventAggregator->Publish(passed);
  }
}

Events::ShopTimePass ShopManager::passedBetween(double last, double now) const {
  // The start is excluded and the end included, so a moment on the border counts once: 10 lies in
  // the span from 9.75 to 10, but not in that from 10 to 10.25.
  const auto isIn = [=](int64_t time) { return last < double(time) && double(time) <= now; };
  const auto isBack = [&](const ShopPartDataRaw& part, const std::string& slot, int limit) {
    // Both calls read the present record, so only the passing of time can make them differ, not a
    // purchase made in between.
    return part.CanPurchase(slot, limit, int64_t(now)) && !part.CanPurchase(slot, limit, int64_t(last));
  };
  Events::ShopTimePass passed;
  // A deal with nothing left to buy isn't reported, even when its time comes.
  for (const DailyDealRaw& deal : dailyDeals())
    passed.isDailyDeal |= isIn(deal.nextAvailable) && deal.availableToBuy != 0;
  for (const CrateShopRow& row : crateConfig()) passed.isCrate |= isBack(crateShop(), row.SlotName, row.Limit);
  for (const CurrencyShopRow& row : currencyConfig())
    passed.isCurrency |= isBack(currencyShop(), row.SlotName, row.Limit);
  passed.isCurrencyDoubler = currencyShop().eventOffer && isIn(currencyShop().eventOffer->expire);
  // 0 and -1 are states of the bonus, not times, so they are left out.
  passed.isPurchaseBonus = m_RawData.firstPurchaseRewardTimer > 0 && isIn(m_RawData.firstPurchaseRewardTimer);
  // Other features' shelves get the same span, along with the flags found so far.
  for (IShopShelf* shelf : m_Shelves) shelf->checkTime(last, now, passed);
  return passed;
}

}  // namespace QV::Meta
