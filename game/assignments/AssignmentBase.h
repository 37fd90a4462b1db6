#pragma once
// One assignment, or the empty slot that it leaves once it is claimed. Windows may keep it: after the next download it
// only belongs to no group any more.

#include "game/assignments/AssignmentKinds.h"
#include "game/assignments/AssignmentRecords.h"

namespace QV::Meta {
class AssignmentGroup;

class AssignmentBase {
 public:
  AssignmentBase(AssignmentGroup& owner, int slot) : group(owner), index(slot) {}  // an empty slot
  void FillData(const AssignmentDataRaw& dataRaw);  // one that can't be read leaves it empty, and the log says why

  AssignmentGroup& group;
  const int index;
  const AssignmentKind* kind = nullptr;  // none: an empty slot
  AssignmentCondition condition;
  bool isOneBattle = false;  // all of it in one battle

  int64_t target = 0, progress = 0;
  int64_t battleProgress = 0;  // the part of it that isn't confirmed yet
  std::vector<RewardDataRaw> rewards;
  int playedBattles = 0;  // since it came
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
  int sortValue() const;             // higher ones first
  std::string GetFormatedText() const;
  const RewardDataRaw* GetRewardOfType(RewardType rewardType) const;  // the first one; may be none

  // ---- In a battle
  bool AddBattleProgress(int64_t toAdd);  // whether it is completed
  void ClearBattleProgress(bool finishedBattle);
  void ProcessBattleEnd() { playedBattles += IsFinishedThisBattle() || progress < target; }
  bool CanSendToServer() const { return isOfBattle() && (progress < target || battleProgress > 0); }
  bool IsFinishedThisBattle() const { return isOfBattle() && isCompleted() && battleProgress > 0; }

 private:
  bool isOfBattle() const { return kind && !kind->isOfMenu(); }
};

}  // namespace QV::Meta
