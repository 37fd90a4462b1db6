/*
 * Keeps the slots and milestones of one group and works out what can be claimed, when the group
 * refreshes and what a skip costs. LoadData replaces everything with the server's latest record,
 * and clear adjusts that state locally after a claim. The other methods compute their answers
 * afresh from the slots, the raw record and the manager's time and settings, so nothing needs
 * updating when these change.
 */
#include "game/assignments/AssignmentGroup.h"

#include <algorithm>

#include "game/assignments/AssignmentManager.h"

namespace QV::Meta {
using Server::ServerTime;

// No record means a locked group, which then has default data and no slots.
void AssignmentGroup::LoadData(std::optional<AssignmentsGroupDataRaw> rawData) {
  m_IsLocked = !rawData;
  m_GroupRawData = std::move(rawData).value_or(AssignmentsGroupDataRaw());
  assignments.clear();
  // The list is moved out of the raw record, so that `assignments` is the only copy. A missing
  // entry still gets an empty slot, which keeps each index equal to the server's position.
  for (const auto& data : std::exchange(m_GroupRawData.assignments, {})) {
    assignments.push_back(std::make_shared<AssignmentBase>(*this, int(assignments.size())));
    if (data) assignments.back()->FillData(*data);
  }
}

void AssignmentGroup::clear(int slot) {
  // A new object takes the place instead of the old one being reset, so whoever still holds the
  // old assignment sees it unchanged. A slot out of range throws.
  assignments.at(size_t(slot)) = std::make_shared<AssignmentBase>(*this, slot);
  m_GroupRawData.milestones.progress++;
}

int AssignmentGroup::claimableAssignments() const {
  return int(std::ranges::count_if(assignments, [](const Assignment& each) { return each->canBeClaimed(); }));
}
bool AssignmentGroup::hasAnyUnclaimedAssignments() const {
  return std::ranges::any_of(assignments, [](const Assignment& each) { return !each->isEmpty() && !each->isClaimed; });
}
int AssignmentGroup::news() const {
  const int due = claimableAssignments() + canClaimAMilestone();
  // Things to claim take precedence. Only when there are none does a group with new assignments
  // show the number of its filled slots.
  if (due > 0 || !haveNewAssignments()) return due;
  return int(std::ranges::count_if(assignments, [](const Assignment& each) { return !each->isEmpty(); }));
}
int AssignmentGroup::secondsTillRefresh() const {
  const ServerTime& time = manager.serverTime();
  // Rounds the refresh time up to a local midnight. With days of 86400 seconds, a local time of
  // 100000 becomes 172800, and at 150000 there are 22800 seconds left. An exact midnight stays as
  // it is, and a past one gives 0.
  const int64_t days = (time.ConvertToLocal(m_GroupRawData.refreshTime) + ServerTime::DAY - 1) / ServerTime::DAY;
  return int(std::max<int64_t>(days * ServerTime::DAY - time.localCurrentTimeStamp(), 0));
}

// The first in list order that is reached but unclaimed, or -1. With targets 3, 6 and 9, 7 tasks
// claimed and the first milestone taken, it is 1.
int AssignmentGroup::milestoneIndexToClaim() const {
  const auto due = std::ranges::find_if(
      milestones(), [&](const Milestone& each) { return !each.claimed && tasksClaimed() >= each.target; });
  return due == milestones().end() ? -1 : int(due - milestones().begin());
}
// Also true for a group without milestones.
bool AssignmentGroup::isFullyClaimed() const { return std::ranges::all_of(milestones(), &Milestone::claimed); }

int AssignmentGroup::skipCost() const {
  // The first skip is free, and later ones cost the configured price.
  return m_GroupRawData.skipCount == 0 ? 0 : manager.generalNumber("SkipAssignmentCost");
}
// -1 means that the free skip is still unused.
int AssignmentGroup::secondsTillFreeSkip() const { return m_GroupRawData.skipCount < 1 ? -1 : secondsTillRefresh(); }
bool AssignmentGroup::canSkipAd() const {
  // An ad is offered only once the free skip is spent, and until the limit of skips by ad is
  // reached.
  return m_GroupRawData.skipCount > 0 && m_GroupRawData.adSkipCount < manager.generalNumber("SkipAssignmentByAdDay");
}

}  // namespace QV::Meta
