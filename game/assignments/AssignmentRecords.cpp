/*
 * Ties the members of the assignment records to the JSON keys that the server uses, so a member
 * may be renamed freely but a key may not.
 */
#include "game/assignments/AssignmentRecords.h"

#include "game/requests/RewardRecord.h"

namespace QV::Meta {

template <class Each> void fields(AssignmentDataRaw& r, Each each) {
  each("id", r.assignmentId);
  each("option", r.option);
  each("t", r.target);
  each("p", r.progress);
  each("b", r.battles);
  each("r", r.rewards);
  each("one", r.isOneBattle);
  each("d", r.difficulty);
}
template <class Each> void fields(AssignmentsMilestonesDataRaw::AssignmentsMilestoneDataRaw& r, Each each) {
  each("t", r.target);
  each("r", r.rewards);
  each("c", r.claimed);
}
template <class Each> void fields(AssignmentsMilestonesDataRaw& r, Each each) {
  each("m", r.milestones);
  each("p", r.progress);
}
template <class Each> void fields(AssignmentsGroupDataRaw& r, Each each) {
  each("a", r.assignments);
  each("lIndex", r.legendaryStartIndex);
  each("skipCnt", r.skipCount);
  each("skipAd", r.adSkipCount);
  each("shown", r.wasShown);
  each("refresh", r.refreshTime);
  each("goal", r.milestones);
}
template <class Each> void fields(AssignmentsDataRaw& r, Each each) {
  each("daily", r.daily);
  each("weekly", r.weekly);
  each("monthly", r.monthly);
}
// Only these two are read as whole answers, after a milestone claim and after a skip or refresh;
// the other records are reached as their fields.
JSON_RECORD(AssignmentsMilestonesDataRaw)
JSON_RECORD(AssignmentsDataRaw)

const RewardDataRaw* AssignmentsMilestonesDataRaw::AssignmentsMilestoneDataRaw::GetCrateReward() const {
  // The result points into `rewards` and is valid only while that list is unchanged, so
  // ClaimMilestone copies it.
  const auto crate = std::ranges::find(rewards, RewardType::Lootbox, &RewardDataRaw::type);
  return crate == rewards.end() ? nullptr : &*crate;
}

}  // namespace QV::Meta
