#pragma once
// A row of assignments that the server renews each day, week or month. Each claimed assignment counts towards the
// group's milestones.

#include <memory>

#include "game/assignments/AssignmentBase.h"

namespace QV::Meta {
class AssignmentManager;

class AssignmentGroup {
 public:
  using Assignment = std::shared_ptr<AssignmentBase>;
  using Milestone = AssignmentsMilestonesDataRaw::AssignmentsMilestoneDataRaw;
  static constexpr char DAILY[] = "D", WEEKLY[] = "W", MONTHLY[] = "M";
  AssignmentGroup(AssignmentManager& owner, const char* code) : manager(owner), groupCode(code) {}
  void LoadData(std::optional<AssignmentsGroupDataRaw> rawData);

  AssignmentManager& manager;
  const std::string groupCode;
  std::vector<Assignment> assignments;  // one for each slot

  // The server has no assignments for the player: nothing is shown as new or ready to claim.
  bool isLocked() const { return m_IsLocked; }
  int legendaryStartIndex() const { return m_GroupRawData.legendaryStartIndex; }
  bool haveNewAssignments() const { return !m_IsLocked && !m_GroupRawData.wasShown; }
  int claimableAssignments() const;
  bool canClaimAnAssignment() const { return claimableAssignments() > 0; }
  bool hasAnyUnclaimedAssignments() const;
  bool needBadge() const { return haveNewAssignments() || canClaimAMilestone() || canClaimAnAssignment(); }
  int news() const;                // number of rewards to claim; 1 if there are only new assignments
  int secondsTillRefresh() const;  // until new assignments come, at a midnight in the player's time zone

  // ---- Milestones
  const std::vector<Milestone>& milestones() const { return m_GroupRawData.milestones.milestones; }
  int tasksClaimed() const { return m_GroupRawData.milestones.progress; }
  int maxToGet() const { return m_GroupRawData.legendaryStartIndex; }  // assignments that are open without the pass
  int milestoneIndexToClaim() const;                                   // -1: no milestone can be claimed
  bool canClaimAMilestone() const { return milestoneIndexToClaim() >= 0; }
  bool isFullyClaimed() const;

  // ---- Skipping: another assignment takes the place of the skipped one. The first skip after each renewal is free
  int skipCost() const;             // gold
  int secondsTillFreeSkip() const;  // -1: the next skip is free
  bool canSkipAd() const;

 private:
  friend class AssignmentManager;
  void clear(int slot);  // after its assignment was claimed

  AssignmentsGroupDataRaw m_GroupRawData;  // except its assignments, which are in `assignments`
  bool m_IsLocked = true;
};

}  // namespace QV::Meta
