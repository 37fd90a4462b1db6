/*
 * Ties the shop records to the short JSON keys they travel under, and answers whether and when a
 * slot can be bought. The answers come from three maps keyed by slot, where a missing slot counts
 * as zero. The PurchaseLocally methods change those maps on the client, so the next CanPurchase or
 * NeedShowNew already sees the purchase.
 */
#include "game/shop/ShopRecords.h"

#include "game/requests/RewardRecord.h"

namespace QV::Meta {

template <class Each> void fields(ShopPartDataRaw& r, Each each) {
  each("times", r.nextPurchaseTime);
  each("shown", r.lastShowTime);
  each("use", r.purchasedCount);
}
template <class Each> void fields(CurrencyEventDataRaw& r, Each each) {
  each("e", r.expire);
  each("mult", r.multiplier);
  each("pkg", r.packs);
}
template <class Each> void fields(EventsStartedRaw& r, Each each) { each("cure", r.currencyEvent); }
// Lists the added field alone. The keys of the base type sit in the same JSON object, as "use"
// does beside "evnt".
template <class Each> void fields(CurrencyShopRaw& r, Each each) { each("evnt", r.eventOffer); }
template <class Each> void fields(DailyDealsRaw& r, Each each) {
  each("dd", r.dailyDeals);
  each("shown", r.wasShown);
}
template <class Each> void fields(SpendData& r, Each each) {
  each("when", r.spendTime);
  each("USD", r.dollars);
  each("cISO", r.currencyCode);
  each("cAmnt", r.amount);
  each("iap", r.iap);
  each("pack", r.pack);
}
template <class Each> void fields(ShopDataRaw& r, Each each) {
  each("cr", r.crateData);
  each("cd", r.currencyData);
  each("daily", r.dailyDeals);
  each("spend", r.spendData);
  each("fpr", r.firstPurchaseRewardTimer);
}
JSON_RECORD(ShopPartDataRaw)
JSON_RECORD(EventsStartedRaw)
JSON_RECORD(CurrencyShopRaw)
JSON_RECORD(DailyDealsRaw)
JSON_RECORD(std::vector<SpendData>)
JSON_RECORD(ShopDataRaw)

template <class Value> static Value valueOf(const std::map<std::string, Value>& all, const std::string& slot) {
  // Uses find and not operator[], so asking about an unknown slot adds no entry to the map.
  const auto found = all.find(slot);
  return found == all.end() ? 0 : found->second;
}

int ShopPartDataRaw::GetPurchasedCount(const std::string& slot) const { return valueOf(purchasedCount, slot); }
bool ShopPartDataRaw::CanPurchase(const std::string& slot, int limit, int64_t now) const {
  // The end of the pause is inclusive: with a next time of 100, 99 is refused and 100 is allowed.
  return valueOf(nextPurchaseTime, slot) <= now && (limit <= 0 || GetPurchasedCount(slot) < limit);
}

// What is sold out comes back at midnight, if its pause is over by then.
int64_t ShopPartDataRaw::GetNextAvailableTime(const std::string& slot, int limit, int64_t midnight) const {
  const int64_t next = valueOf(nextPurchaseTime, slot);
  // The limit is tested first, because with a limit of 0 the available amount is never above 0 and
  // would look sold out.
  if (limit > 0 && GetAvailableAmount(slot, limit) < 1) return std::max(midnight, next);
  // Asks contains, as valueOf can't tell a missing entry from a stored 0.
  return nextPurchaseTime.contains(slot) ? next : midnight;
}

// True if the player has never seen this slot, or last saw it before its pause ended. Also true during the pause, so
// callers check CanPurchase as well.
bool ShopPartDataRaw::NeedShowNew(const std::string& slot) const {
  const int64_t seen = valueOf(lastShowTime, slot);
  return seen < 1 || seen < valueOf(nextPurchaseTime, slot);
}

void ShopPartDataRaw::PurchaseLocally(const std::string& slot, int pause, int64_t now) {
  // Without a pause no entry is written, so GetNextAvailableTime still answers midnight for a slot
  // that never had one.
  if (pause > 0) nextPurchaseTime[slot] = now + pause;
  purchasedCount[slot]++;
}
void CurrencyShopRaw::PurchaseLocally(const std::string& slot, int pause, int64_t now) {
  // Needs the qualified name, since this method hides the base's and would otherwise call itself.
  // It isn't virtual: a call through a ShopPartDataRaw reference would leave the event running.
  ShopPartDataRaw::PurchaseLocally(slot, pause, now);
  if (eventOffer && eventOffer->packs.contains(slot)) eventOffer.reset();
}
const CurrencyEventDataRaw* CurrencyShopRaw::eventFor(const std::string& slot, int64_t now) const {
  // The pointer leads into this record and dangles once eventOffer is reset, as PurchaseLocally
  // may do.
  return eventOffer && now < eventOffer->expire && eventOffer->packs.contains(slot) ? &*eventOffer : nullptr;
}

double ShopDataRaw::GetEstimateSpendFrom(int64_t startTime) const {
  double sum = 0;
  // The start itself is excluded: from 5 on, a payment made at 5 doesn't count.
  for (const SpendData& spent : spendData)
    if (spent.spendTime > startTime) sum += double(spent.dollars);
  return sum;
}

}  // namespace QV::Meta
