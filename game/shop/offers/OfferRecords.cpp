/*
 * Pairs the short JSON keys with the fields of the offer records, and keeps the running packs and
 * their counts up to date. Packs are told apart by their full id, the pack id joined to the
 * variant. A pack enters activeOffers through addOffer, which also counts it as offered.
 * DoPurchased marks its things as bought and takes the pack out when none is left, while its
 * history stays.
 */
#include "game/shop/offers/OfferRecords.h"

#include "framework/server/TextMap.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

template <class Each> void fields(OfferSingleRaw& r, Each each) {
  each("id", r.offerId);
  each("r", r.rewards);
  each("p", r.purchased);
  each("tlp", r.triggeredFromLastPurchase);
}
// Keys are unique only within one record: "o" is a pack's things here, a count in the history and
// the active packs in OffersRaw.
template <class Each> void fields(OfferPackDataRaw& r, Each each) {
  each("e", r.expireTimestamp);
  each("pId", r.packId);
  each("eId", r.variantId);
  each("s", r.shown);
  each("o", r.offers);
  each("bat", r.validFromBattle);
  each("tcd", r.triggerData);
}
template <class Each> void fields(OfferHistoryRaw& r, Each each) {
  each("o", r.offeredTimes);
  each("p", r.purchasedOne);
  each("pa", r.purchasedAll);
  each("t", r.lastDoneTimestamp);
}
template <class Each> void fields(OffersRaw& r, Each each) {
  each("o", r.activeOffers);
  each("h", r.offerHistory);
  each("td", r.triggerData);
}
JSON_RECORD(OfferPackDataRaw)
JSON_RECORD(OffersRaw)
JSON_RECORD(std::vector<std::string>)

std::string OfferPackDataRaw::GenerateFullId(const std::string& packId, const std::string& variant) {
  return Corvane::Core::isBlank(variant) ? packId : packId + variant;
}
int OfferPackDataRaw::indexOf(const std::string& offerId) const {
  const auto found = std::ranges::find(offers, offerId, &OfferSingleRaw::offerId);
  return found == offers.end() ? -1 : int(found - offers.begin());
}

const OfferPackDataRaw* OffersRaw::GetOffer(const std::string& packId, const std::string& variant) const {
  for (const OfferPackDataRaw& pack : activeOffers)
    if (pack.IsMe(packId, variant)) return &pack;
  return nullptr;
}
const OfferPackDataRaw* OffersRaw::GetOffer(const std::string& fullId) const {
  const auto found = std::ranges::find(activeOffers, fullId, &OfferPackDataRaw::fullId);
  return found == activeOffers.end() ? nullptr : &*found;
}
const OfferHistoryRaw& OffersRaw::historyOf(const std::string& fullId) const {
  // Static, so that the returned reference stays valid, and so that asking adds no entry: a filled
  // offerHistory counts as an unlocked shop.
  static const OfferHistoryRaw NONE;
  const auto found = offerHistory.find(fullId);
  return found == offerHistory.end() ? NONE : found->second;
}

void OffersRaw::addOffer(const OfferPackDataRaw& started) {
  // Equality compares only full ids, so an ended pack goes even if its times and things differ.
  // This must come before push_back, or the new pack would be removed too.
  std::erase(activeOffers, started);
  activeOffers.push_back(started);
  offerHistory[started.fullId()].offeredTimes++;
}

bool OffersRaw::DoPurchased(const std::string& fullId, const std::string& offerId, int64_t now) {
  const auto pack = std::ranges::find(activeOffers, fullId, &OfferPackDataRaw::fullId);
  const bool isAlwaysOn = pack == activeOffers.end();  // packs that are always sold are in no list, and hold one thing
  const int index = isAlwaysOn ? 0 : pack->indexOf(offerId);
  if (index < 0) return false;
  OfferHistoryRaw& history = offerHistory[fullId];
  // Must be counted before the flag is set below: with two things in a pack, the first purchase
  // adds 1 and the second adds 0.
  history.purchasedOne += isAlwaysOn || std::ranges::none_of(pack->offers, &OfferSingleRaw::purchased);
  history.purchasedAll += isAlwaysOn;
  history.lastDoneTimestamp = now;
  if (isAlwaysOn) return true;
  pack->offers[size_t(index)].purchased = true;
  if (!std::ranges::all_of(pack->offers, &OfferSingleRaw::purchased)) return true;
  // Reached only with the last thing. The pack leaves the list, so the same pack can begin again
  // later.
  history.purchasedAll++;
  activeOffers.erase(pack);
  return true;
}

void OffersRaw::ProcessTriggerData(const std::string& data, int64_t now) {
  if (data == "notActiveShown") triggerData[data] = std::to_string(now);
}

}  // namespace QV::Meta
