// The form in which the server sends the player's crates.
#include "game/crates/CratesManager.h"
#include "game/crates/FreeRewardManager.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

// Lists each key with its member, for reading and writing alike. Members can be renamed freely,
// but the keys are those of the server.
template <class Each> void fields(UnlockableCrateDataRaw& r, Each each) {
  each("t", r.tokens);
  each("c", r.crateId);
  each("o", r.openTimestemp);
  each("a", r.adsWatched);
}
// The number of slots is fixed, while the list may have any length. Entries beyond the last slot
// are dropped, and slots without an entry are reset, so no crate from an earlier state stays
// behind.
void readJson(const nlohmann::json& from, CratesDataRaw::Slots& slots) {
  std::vector<UnlockableCrateDataRaw> all;
  jsonfields::read(from, all);
  for (size_t i = 0; i < slots.size(); i++) slots[i] = i < all.size() ? all[i] : UnlockableCrateDataRaw();
}
// Writes the empty slots too, since a crate's slot is known only by its position in the list.
void writeJson(nlohmann::json& to, CratesDataRaw::Slots& slots) {
  std::vector<UnlockableCrateDataRaw> all(slots.begin(), slots.end());
  jsonfields::write(to, all);
}
template <class Each> void fields(CratesDataRaw& r, Each each) {
  each("slots", r.slots);
  each("uo", r.openedUnlockable);
  each("noRemind", r.reminderIgnoreUntil);
  each("ads", r.adsUsed);
}
template <class Each> void fields(TieredReward& r, Each each) {
  each("c", r.cost);
  each("r", r.reward);
}
template <class Each> void fields(TieredRewards& r, Each each) {
  each("t", r.tiers);
  each("cl", r.claimed);
}
template <class Each> void fields(FreeRewardsRaw& r, Each each) {
  each("ads", r.watchedAds);
  each("claimed", r.claimedCrates);
  each("tr", r.tieredRewards);
}
JSON_RECORD(FreeRewardsRaw)
JSON_RECORD(CratesDataRaw)
JSON_RECORD(CratesDataRaw::Slots)
JSON_RECORD(UnlockableCrateDataRaw)

}  // namespace QV::Meta
