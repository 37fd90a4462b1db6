/*
 * Maps the records of live events to the short keys of their JSON, and keeps count of what a
 * player has bought with tokens. Each overload of fields() hands its visitor a key together with a
 * reference to the member, and records built on others pass the same visitor on to their bases.
 * The keys are a contract with the data, so renaming a member is harmless but changing a key is
 * not.
 */
#include "game/liveevents/EventRecords.h"

#include "game/requests/RewardRecord.h"

namespace QV::Meta {

template <class Each> void fields(TowRule& r, Each each) {
  each("rt", r.ruleType);
  each("rd", r.ruleData);
  each("points", r.points);
  each("rp", r.dataNumber);
}
template <class Each> void fields(TowTier& r, Each each) {
  each("p", r.points);
  each("h", r.highlighted);
  each("r", r.reward);
  each("i", r.passHighlighted);
  each("l", r.passReward);
}
template <class Each> void fields(TowDefinition& r, Each each) {
  each("r", r.rules);
  each("t", r.tiers);
  each("iap", r.iap);
  each("passVal", r.passValue);
  each("bg", r.background);
  each("img", r.image);
  each("ico", r.previewIcon);
}
template <class Each> void fields(TowPlayerData& r, Each each) {
  each("id", r.eventId);
  each("s", r.seen);
  each("p", r.points);
  each("cl", r.claimedNodes);
  each("pass", r.havePass);
  each("pcl", r.claimedPass);
}

template <class Each> void fields(EventShopLock& r, Each each) {
  each("type", r.lockType);
  each("data", r.lockParam);
  each("neg", r.negative);
}
template <class Each> void fields(ScavengerHuntShopSlot& r, Each each) {
  each("r", r.reward);
  each("cost", r.cost);
  each("num", r.maxToPurchase);
  each("lock", r.lockData);
}
template <class Each> void fields(ScavengerHuntShopGroup& r, Each each) {
  each("t", r.titleId);
  each("items", r.slots);
}
template <class Each> void fields(TokenDefinition& r, Each each) {
  each("shop", r.shop);
  each("maxDay", r.dayLimit);
  each("boostDay", r.boostedLimit);
  each("val", r.baseItemValue);
  each("boosted", r.boostedItemValue);
}
// The token keys land in the same object as the keys below, since the base gets the same visitor.
template <class Each> void fields(ScavengeDefinition& r, Each each) {
  fields(static_cast<TokenDefinition&>(r), each);
  each("theme", r.theme);
  each("bg", r.background);
  each("img", r.image);
  each("ico", r.previewIcon);
}
template <class Each> void fields(ScavengeHuntPlayerData& r, Each each) {
  each("id", r.sId);
  each("s", r.seen);
  each("day", r.gainedToday);
  each("p", r.purchaseCount);
}

template <class Each> void fields(HeroOfTheWeekDefinition& r, Each each) {
  // The casts choose the overloads of the bases; without them the call would come back to this
  // function without end. Both bases and the keys below share one flat object, so no key may occur
  // twice.
  fields(static_cast<TowDefinition&>(r), each);
  fields(static_cast<TokenDefinition&>(r), each);
  each("hero", r.hero);
  each("xp", r.xpBonus);
  each("boss", r.heroBoss);
}
// Here "p" holds the purchases, so the points go by "pt", unlike in TowPlayerData.
template <class Each> void fields(HeroOfTheWeekPlayerData& r, Each each) {
  each("id", r.eventId);
  each("s", r.seen);
  each("pt", r.points);
  each("ncl", r.claimedNodes);
  each("pass", r.havePass);
  each("pcl", r.claimedPass);
  each("day", r.gainedToday);
  each("shops", r.shopSeen);
  each("p", r.purchaseCount);
}

template <class Definition, class Each> void fields(RunningEvent<Definition>& r, Each each) {
  each("s", r.startTime);
  each("e", r.endTime);
  each("def", r.definition);
}

JSON_RECORD(RunningTow)
JSON_RECORD(TowPlayerData)
JSON_RECORD(RunningHeroOfTheWeek)
JSON_RECORD(HeroOfTheWeekPlayerData)
JSON_RECORD(RunningScavenge)
JSON_RECORD(ScavengeHuntPlayerData)
JSON_RECORD(SeenData)

int32_t TokenPlayerData::GetPurchased(int group, int slot) const {
  // The tests for negative numbers come before the casts to size_t. A group or slot that has no
  // entry yet counts as never bought.
  const bool isKnown = group >= 0 && size_t(group) < purchaseCount.size() && slot >= 0 &&
                       size_t(slot) < purchaseCount[size_t(group)].size();
  return isKnown ? purchaseCount[size_t(group)][size_t(slot)] : 0;
}
void TokenPlayerData::SetPurchased(int group, int slot) {
  // Both lists only grow, so earlier counts survive. With no purchases so far, group 2 and slot 1
  // give two empty groups and then {0, 1}. Neither number may be negative.
  purchaseCount.resize(std::max(purchaseCount.size(), size_t(group) + 1));
  auto& slots = purchaseCount[size_t(group)];
  slots.resize(std::max(slots.size(), size_t(slot) + 1));
  slots[size_t(slot)]++;
}

}  // namespace QV::Meta
