#include "game/assignments/AssignmentBase.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "game/assignments/AssignmentManager.h"

namespace QV::Meta {

void AssignmentBase::FillData(const AssignmentDataRaw& dataRaw) {
  const AssignmentKind* known = AssignmentKind::find(dataRaw.assignmentId);
  if (!known) return engine::logError("#Assignments# unimplemented assignment id " + dataRaw.assignmentId);
  auto read = AssignmentCondition::read(known->option, dataRaw.option, group.manager.tables());
  if (!read)
    return engine::logError("#Assignments# " + dataRaw.assignmentId + " can't be for '" + dataRaw.option + "'");
  kind = known;
  condition = *std::move(read);
  isOneBattle = known->isOneBattle(dataRaw.isOneBattle);
  target = dataRaw.target;
  progress = dataRaw.progress;
  rewards = dataRaw.rewards;
  playedBattles = dataRaw.battles;
  difficulty = dataRaw.difficulty;
  analyticAid = dataRaw.assignmentId + (dataRaw.option.empty() ? "" : "-" + dataRaw.option);
}

bool AssignmentBase::isLegendary() const { return index >= group.legendaryStartIndex(); }
bool AssignmentBase::isLockedByPass() const { return isLegendary() && !group.manager.legendaryPassActive(); }
// An assignment to watch videos can't be skipped by watching one: the video would count as progress, and might complete
// the assignment just before another replaces it.
bool AssignmentBase::canSkipByAd() const { return kind && kind->deed != Deed::WatchAd && group.canSkipAd(); }

float AssignmentBase::percentageProgress() const {
  return target > 0 ? std::clamp(float(progress) / float(target), 0.0f, 1.0f) : 1;
}
int AssignmentBase::sortValue() const {
  return index + (isLockedByPass() ? 0 : 100) + (canBeClaimed() ? 15000 : 5000) - 1000 * difficulty;
}
std::string AssignmentBase::GetFormatedText() const { return group.manager.GetFormatedText(*this); }
const RewardDataRaw* AssignmentBase::GetRewardOfType(RewardType rewardType) const {
  const auto reward = std::ranges::find(rewards, rewardType, &RewardDataRaw::type);
  return reward == rewards.end() ? nullptr : &*reward;
}

bool AssignmentBase::AddBattleProgress(int64_t toAdd) {
  const int64_t added = std::min(target - progress, toAdd);
  battleProgress += added;
  progress += added;
  return progress >= target;
}

// An assignment that must be done in one battle starts from 0 again after a battle that didn't complete it.
void AssignmentBase::ClearBattleProgress(bool finishedBattle) {
  if (!isOfBattle()) return;
  const int64_t unconfirmed = std::exchange(battleProgress, 0);
  if (!finishedBattle) progress -= unconfirmed;
  if (isOneBattle && progress < target) progress = 0;
}

}  // namespace QV::Meta
