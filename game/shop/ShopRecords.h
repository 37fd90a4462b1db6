#pragma once
// What the server keeps of the player's purchases. All times are seconds of its clock.

#include <map>
#include <optional>
#include <set>
#include <string>

#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"

namespace QV::Meta {

// The player's purchases in one part of the shop, by slot.
struct ShopPartDataRaw {
  std::map<std::string, int64_t> nextPurchaseTime;
  std::map<std::string, int64_t> lastShowTime;    // when the player last saw the slot
  std::map<std::string, int32_t> purchasedCount;  // since the server last reset the counts

  bool CanPurchase(const std::string& slot, int limit, int64_t now) const;  // a limit of 0: no limit
  int GetPurchasedCount(const std::string& slot) const;
  int GetAvailableAmount(const std::string& slot, int limit) const { return limit - GetPurchasedCount(slot); }
  int64_t GetNextAvailableTime(const std::string& slot, int limit, int64_t midnight) const;
  bool NeedShowNew(const std::string& slot) const;
  void PurchaseLocally(const std::string& slot, int pause, int64_t now);  // pause: seconds until the next one
};

// For some time, some packs of money hold more.
struct CurrencyEventDataRaw {
  int64_t expire = 0;
  float multiplier = 1;
  std::set<std::string> packs;  // slots of the packs that hold more; buying one of them ends the event
};
struct EventsStartedRaw {  // events that a battle has started
  std::optional<CurrencyEventDataRaw> currencyEvent;
};
struct CurrencyShopRaw : ShopPartDataRaw {
  using Extends = ShopPartDataRaw;
  std::optional<CurrencyEventDataRaw> eventOffer;
  const CurrencyEventDataRaw* eventFor(const std::string& slot,
                                       int64_t now) const;  // none: the pack holds the usual amount
  void PurchaseLocally(const std::string& slot, int pause, int64_t now);
};

struct DailyDealRaw {
  Server::RewardDataRaw reward;
  Server::Cost cost;
  int64_t nextAvailable = 0;
  int32_t availableToBuy = 0;  // how often; -1: without a limit
  std::string slotId;
  bool CanPurchase(int64_t now) const { return availableToBuy != 0 && now >= nextAvailable; }
};
template <class Each> void fields(DailyDealRaw& r, Each each) {
  each("r", r.reward);
  each("c", r.cost);
  each("t", r.nextAvailable);
  each("p", r.availableToBuy);
  each("s", r.slotId);
}
struct DailyDealsRaw {
  std::vector<DailyDealRaw> dailyDeals;
  bool wasShown = false;
};

// A payment with real money.
struct SpendData {
  int64_t spendTime = 0;
  float dollars = 0;
  std::string currencyCode;
  float amount = 0;  // in that currency
  std::string iap, pack;
};

// The piggy bank and special offers belong to services of their own.
struct ShopDataRaw {
  ShopPartDataRaw crateData;
  CurrencyShopRaw currencyData;
  DailyDealsRaw dailyDeals;
  std::vector<SpendData> spendData;
  // Until then the first payment brings more; 0: the shop has never opened; -1: the payment was made.
  int64_t firstPurchaseRewardTimer = 0;
  double GetEstimateSpend() const { return GetEstimateSpendFrom(INT64_MIN); }  // in dollars
  double GetEstimateSpendFrom(int64_t startTime) const;
};

}  // namespace QV::Meta
