/*
 * Turns the player's total of trophies into levels of the trophy road and handles the reward of
 * each level. The rows of a table define the road, TrophyManager supplies the trophies, and
 * m_RawData remembers the claimed levels. Levels are row indexes from 0, whereas
 * currentLevelReached() is a count and therefore also the index of the next level to reach.
 * ClaimReward settles on the reward, sends the claim and takes over the server's new state.
 */
#include "game/progression/TrophyRoadManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/Constants.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/tables/TablesModule.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/TrophyManager.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/TableRewards.h"

namespace QV::Meta {

COMPONENT(TrophyRoadManager)

void TrophyRoadManager::Construct(PlayerManager& playerManager) { receive(playerManager, "playerData/trophyRoad"); }

std::vector<LocalNotificationDefinition> TrophyRoadManager::ScheduleNotifications(bool allowed) {
  // With a new season, a new pass begins: players who have the pass unlocked are told, too.
  const int toPass = generalNumber(m_Tables->tables(), "SeaonPassUnlockBattles");
  // Either feature is enough: a player without the trophy road is still told once enough battles
  // for the pass are played.
  const bool isConcerned = isUnlocked() || m_PlayerManager->data.totalPlayedBattles() >= toPass;
  // The pointer is tested before it is used, so the order of these conditions matters.
  if (!allowed || !isConcerned || !m_Season || !m_Season->hasSeason()) return {};
  // The notification is due 60 seconds after the season's end, not at the very moment.
  return {LocalNotificationDefinition::in(m_Season->secondsToEnd() + 60, "SeasonStart")};
}

// ---- Levels

const std::vector<TrophyRoadRow>& TrophyRoadManager::rows() const { return m_Tables->tables().need<TrophyRoad>().rows; }
int TrophyRoadManager::totalLevels() const { return int(rows().size()); }
bool TrophyRoadManager::isUnlocked() const {
  return m_PlayerManager->data.totalPlayedBattles() >= generalNumber(m_Tables->tables(), "TrophyroadUnlockBattles");
}
int TrophyRoadManager::currentTrophies() const { return m_TrophyManager->totalTrophies(); }
int TrophyRoadManager::currentLevelReached() const {
  // Walks down from the top to the highest row that the trophies cover. With rows at 10, 30 and 60
  // and 35 trophies, the result is 2: levels 0 and 1 are reached. This expects the rows to rise in
  // trophies.
  int level = totalLevels();
  while (level > 0 && rows()[size_t(level - 1)].Trophies > currentTrophies()) level--;
  return level;
}
int TrophyRoadManager::TrophiesForLevel(int level) const {
  // Past the last level there is no requirement, which -1 stands for.
  return level < totalLevels() ? rows()[size_t(level)].Trophies : -1;
}
int TrophyRoadManager::previousLevelRequiredTrophies() const {
  int reached = currentLevelReached();
  return reached < 1 ? 0 : TrophiesForLevel(reached - 1);
}
float TrophyRoadManager::stepProgressToNextTrophyLevel() const {
  // Has to come first: once every level is reached, TrophiesForLevel would return -1 as the goal.
  if (isMaxedOut()) return 1;
  int from = previousLevelRequiredTrophies(), to = TrophiesForLevel(currentLevelReached());
  // With steps at 30 and 60 and 35 trophies, this gives 5 / 30, about 0.17. The goal is always
  // above the current trophies, since its level isn't reached yet.
  return std::clamp(float(currentTrophies() - from) / float(to - from), 0.0f, 1.0f);
}

// ---- Rewards of the levels

RewardDataRaw TrophyRoadManager::rewardOf(int level) const {
  // at() throws for a level outside the table, so callers have to stay below totalLevels().
  return Server::rewardIn(rows().at(size_t(level)).Reward.text);
}
bool TrophyRoadManager::IsHighlight(int level) const { return rows().at(size_t(level)).Highlight; }

// Modes and clans can also be unlocked in other ways: then their rewards count as claimed.
bool TrophyRoadManager::IsClaimed(int level) const {
  RewardDataRaw reward = rewardOf(level);
  if (reward.type == RewardType::ModeSlot || reward.type == RewardType::ClanFeature)
    return m_PlayerManager->data.IsRewardOwned(reward);
  return m_RawData.claimedLevels.contains(level);
}
int TrophyRoadManager::rewardsToClaim() const {
  int count = 0;
  // Only levels already reached are counted, each unclaimed one adding 1.
  for (int level = 0; level < currentLevelReached(); level++) count += !IsClaimed(level);
  return count;
}
// A player who once had more trophies may have claimed the next levels already.
int TrophyRoadManager::nextToClaim() const {
  // The search starts at the first level not reached yet; unclaimed ones below it are left to
  // rewardsToClaim(). If 2 levels are reached and the levels 2 and 3 are claimed, the result is 4.
  // It is totalLevels() when nothing is left.
  int level = currentLevelReached();
  while (level < totalLevels() && IsClaimed(level)) level++;
  return level;
}

RewardDataRaw TrophyRoadManager::GetRoadReward(int level) const {
  RewardDataRaw reward = rewardOf(level);
  bool isKnownHero = reward.type == RewardType::HeroSkin && m_PlayerManager->data.IsRewardOwned(reward);
  // A skin that the player owns already is replaced only while the level is unclaimed. Afterwards
  // the level shows its original reward again.
  if (!isKnownHero || IsClaimed(level)) return reward;
  RewardDataRaw instead = Server::rewardIn(stringConstant(m_Tables->tables(), "DefaultLevelReward"));
  instead.addDetails = SUPSTITUTE_REWARD;
  return instead;
}

engine::Task<std::optional<PlayerData::Rewards>> TrophyRoadManager::ClaimReward(int level) {
  if (!CanClaim(level)) co_return std::nullopt;
  // Chosen before the claim, because GetRoadReward answers differently once the level counts as
  // claimed. The mark in addDetails tells whether it is the substitute, which the server and the
  // event are told as well.
  RewardDataRaw reward = GetRoadReward(level);
  bool isSubstitute = reward.addDetails == SUPSTITUTE_REWARD;
  auto claim = std::make_shared<Server::ClaimTrophyRoadAction>(level, isSubstitute);
  co_return co_await m_PlayerManager->Claim(reward, claim, [&](const PlayerData::Rewards& rewards) {
    // The server's state replaces the local one whole, so the level isn't added to claimedLevels
    // by hand.
    m_RawData = claim->serverResult->trophyRoad.as<TrophyRoadDataRaw>();
    return Events::TrophyRoadClaimed{level, rewards, isSubstitute};
  });
}

int TrophyRoadManager::IndexOfModeReward(const std::string& unlockGroup) const {
  // The lowest level that unlocks the group wins; -1 means that no level does.
  for (int level = 0; level < totalLevels(); level++)
    if (RewardDataRaw reward = rewardOf(level); reward.type == RewardType::ModeSlot && reward.param == unlockGroup)
      return level;
  return -1;
}
int TrophyRoadManager::CheckGameModeReadyToBeClaimedGui() const {
  for (int level = 0; level < currentLevelReached(); level++) {
    const RewardDataRaw reward = rewardOf(level);
    if (IsClaimed(level)) continue;
    if (reward.type == RewardType::ClanFeature) return 2;
    // The comparison becomes a number: 0 for "GroupEvents", 1 for another mode. With 2 for clans
    // and -1 for nothing, callers depend on these values. The lowest reached level with such an
    // unclaimed reward decides.
    if (reward.type == RewardType::ModeSlot) return reward.param != "GroupEvents";
  }
  return -1;
}
int TrophyRoadManager::GetBucksForRank(int rank) const {
  const std::vector<int32_t> bucks = numberList(m_Tables->tables(), "TrophyRoadBucksForBattle");
  // Ranks index the list from 0: with three entries, rank 2 gets the last one, while rank 3 or a
  // negative rank gives -1.
  return rank >= 0 && size_t(rank) < bucks.size() ? bucks[size_t(rank)] : -1;
}

}  // namespace QV::Meta
