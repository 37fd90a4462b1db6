// How PlayerData gives the player his rewards.
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/player/PlayerData.h"
#include "game/requests/TableRewards.h"

namespace QV::Meta {

// A second entry for the same type replaces the first. The feature is kept as a handle, so that
// kindOf can tell when it is gone.
void PlayerData::enter(RewardType type, const engine::Referable* feature, GiveReward give, IsOwned isOwned) {
  m_RewardKinds[type] = {engine::Handle(feature), std::move(give), std::move(isOwned)};
}
// A type whose feature is no longer alive counts as unhandled, so that its callbacks aren't run
// after it.
const PlayerData::RewardKind* PlayerData::kindOf(RewardType type) const {
  auto found = m_RewardKinds.find(type);
  return found == m_RewardKinds.end() || !found->second.feature.isAlive() ? nullptr : &found->second;
}

PlayerData::Rewards PlayerData::AddReward(const RewardDataRaw& reward, bool locally) {
  Rewards further;
  if (reward.type == RewardType::Lootbox && locally) {
    engine::log(engine::LogLevel::Exception, "Can not claim lootbox reward locally!!!");
    return further;
  }
  if (reward.type == RewardType::PlayerExperience) AddXp(reward.amount);
  else if (reward.type == RewardType::Currency) {
    if (auto currency = Wallet::IsCurrencyString(reward.param)) wallet.Add(reward.amount, *currency);
    else engine::log(engine::LogLevel::Exception, "NOT known currency for reward " + reward.ToString());
  } else if (const RewardKind* kind = kindOf(reward.type)) further = kind->give(reward, locally);
  else engine::logInfo("#REWARD# comes with the next download: " + reward.ToString());  // no feature handles it

  // What a handler hands back is given as well, with the same `locally`. The caller gets only this
  // first level, not what those rewards led to in turn.
  for (const RewardDataRaw& each : further) AddReward(each, locally);
  if (!locally)
    for (const RewardDataRaw& inner : reward.subRewards) AddReward(inner, false);
  return further;
}

bool PlayerData::IsRewardOwned(const RewardDataRaw& reward, bool onlyPlayerCustomizations) const {
  bool isForHeroOrMode = reward.type == RewardType::HeroSkin || reward.type == RewardType::ModeSlot;
  if (onlyPlayerCustomizations && isForHeroOrMode) return false;
  const RewardKind* kind = kindOf(reward.type);
  // A type that was entered without an ownership check counts as not owned.
  return kind && kind->isOwned && kind->isOwned(reward);
}

// Titles and icons have a substitute named in the string constants. For other types `row` stays
// null and the reward comes back unchanged.
RewardDataRaw PlayerData::GetOwnedPlayerCustomizationReplacement(const RewardDataRaw& reward) const {
  const char* row = reward.type == RewardType::PlayerTitle ? "OwnedTitleReward"
                    : reward.type == RewardType::PlayerIco ? "OwnedIconReward"
                                                           : nullptr;
  return row ? Server::rewardIn(stringConstant(tables(), row)) : reward;
}

}  // namespace QV::Meta
