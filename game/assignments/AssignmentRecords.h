#pragma once
// The player's assignments, as the server keeps them.

#include <optional>

#include "game/requests/Rewards.h"

namespace QV::Meta {
using Server::RewardDataRaw, Server::RewardType;

struct AssignmentDataRaw {
  // `assignmentId` names a row of the table in AssignmentKinds.cpp, `option` the hero, mode or the like that it is
  // about.
  std::string assignmentId, option;
  int32_t target = 0, progress = 0;
  int32_t battles = 0;  // battles played since the player got the assignment
  std::vector<RewardDataRaw> rewards;
  bool isOneBattle = false;  // the whole target must be reached in one battle
  int32_t difficulty = 0;
};

struct AssignmentsMilestonesDataRaw {
  struct AssignmentsMilestoneDataRaw {
    int32_t target = 0;  // how many assignments must be claimed
    std::vector<RewardDataRaw> rewards;
    bool claimed = false;
    const RewardDataRaw* GetCrateReward() const;  // the first crate among the rewards; null: there is none
  };
  std::vector<AssignmentsMilestoneDataRaw> milestones;
  int32_t progress = 0;  // assignments claimed since the last refresh
};

struct AssignmentsGroupDataRaw {
  std::vector<std::optional<AssignmentDataRaw>> assignments;  // by slot; none: it was claimed
  int32_t legendaryStartIndex = 0;                            // slots from here on are for owners of the pass
  int32_t skipCount = 0, adSkipCount = 0;                     // number of skips since the last refresh
  bool wasShown = false;                                      // the player has seen these assignments
  int64_t refreshTime = 0;
  AssignmentsMilestonesDataRaw milestones;
};

struct AssignmentsDataRaw {
  std::optional<AssignmentsGroupDataRaw> daily, weekly, monthly;
};

}  // namespace QV::Meta
