#pragma once
// One assignment, or the empty slot that it leaves once it is claimed. Each download creates all assignments anew. A
// window may still hold an old one, which is no longer in the list of its group.

#include "game/assignments/AssignmentKinds.h"
#include "game/assignments/AssignmentRecords.h"

namespace QV::Meta {
class AssignmentGroup;

class AssignmentBase {
 public:
  AssignmentBase(AssignmentGroup& owner, int slot) : group(owner), index(slot) {}  // an empty slot
  // A record that can't be read leaves the slot empty, and the log says why.
  void FillData(const AssignmentDataRaw& dataRaw);

  AssignmentGroup& group;
  const int index;
  const AssignmentKind* kind = nullptr;  // none: an empty slot
  AssignmentCondition condition;
  bool isOneBattle = false;  // the whole target must be reached in one battle

  int64_t target = 0, progress = 0;
  int64_t battleProgress = 0;  // the part of `progress` that the server hasn't confirmed yet
  std::vector<RewardDataRaw> rewards;
  int playedBattles = 0;  // battles that the player has played since he got the assignment
  int difficulty = 0;     // 0 to 2
  std::string analyticAid;
  bool isClaimed = false;

  bool isEmpty() const { return !kind; }
  bool isLegendary() const;
  bool isLockedByPass() const;
  bool isCompleted() const { return kind && progress >= target; }
  bool canBeClaimed() const { return isCompleted() && !isClaimed && !isLockedByPass(); }
  bool canSkipByAd() const;
  float percentageProgress() const;  // 0 to 1
  int sortValue() const;             // assignments with a higher value are shown first
  std::string GetFormatedText() const;
  const RewardDataRaw* GetRewardOfType(RewardType rewardType) const;  // the first such reward; null: there is none

  // ---- In a battle
  bool AddBattleProgress(int64_t toAdd);  // true: the assignment is complete now
  void ClearBattleProgress(bool finishedBattle);
  void ProcessBattleEnd() { playedBattles += IsFinishedThisBattle() || progress < target; }
  bool CanSendToServer() const { return isOfBattle() && (progress < target || battleProgress > 0); }
  bool IsFinishedThisBattle() const { return isOfBattle() && isCompleted() && battleProgress > 0; }

 private:
  bool isOfBattle() const { return kind && !kind->isOfMenu(); }
};

}  // namespace QV::Meta
