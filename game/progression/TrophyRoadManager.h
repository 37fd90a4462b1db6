#pragma once
// A road of levels. Each level takes a certain number of trophies in all, and has something to claim: money, crates,
// heroes, further modes.

#include <set>

#include "game/flow/events/Notifications.h"
#include "game/flow/player/PlayerPart.h"

struct TrophyRoadRow;

namespace QV::Events {
struct TrophyRoadClaimed {
  int level;
  std::vector<Server::RewardDataRaw> rewards;
  bool isSubstitute;  // the rewards replace one that the player had already
};
}  // namespace QV::Events

namespace QV::Meta {
class SeasonManager;
class TrophyManager;

struct TrophyRoadDataRaw {
  std::set<int32_t> claimedLevels;
};

class TrophyRoadManager : public GameManager,
                          public PlayerPart<TrophyRoadManager, TrophyRoadDataRaw>,
                          public INotificationProvider {
 public:
  static constexpr char SUPSTITUTE_REWARD[] = "supstitute";
  NEEDS(m_Tables, m_TrophyManager, m_Season)
  void Construct(PlayerManager& playerManager);
  std::vector<LocalNotificationDefinition> ScheduleNotifications(bool allowed) override;  // tells when a season begins

  // ---- Levels count from 0
  bool isUnlocked() const;  // the player has played enough battles
  int totalLevels() const;
  int currentTrophies() const;
  int currentLevelReached() const;            // how many are reached
  int TrophiesForLevel(int level) const;      // -1: there is no such level
  int previousLevelRequiredTrophies() const;  // those of the last level that was reached
  bool isMaxedOut() const { return currentLevelReached() >= totalLevels(); }
  float stepProgressToNextTrophyLevel() const;

  bool IsReached(int level) const { return level < currentLevelReached(); }
  bool IsClaimed(int level) const;
  bool CanClaim(int level) const { return IsReached(level) && !IsClaimed(level); }
  bool IsHighlight(int level) const;
  int rewardsToClaim() const;
  // The lowest level that is neither reached nor claimed; totalLevels(): there is none. A player who has lost trophies
  // may have claimed levels that he doesn't reach any more.
  int nextToClaim() const;
  RewardDataRaw GetRoadReward(int level) const;  // another reward, if the player has this one already
  engine::Task<std::optional<PlayerData::Rewards>> ClaimReward(int level);  // none: nothing to show, or it failed

  int IndexOfModeReward(const std::string& unlockGroup) const;  // -1: it isn't on the road
  // What the reward that waits to be claimed would unlock. 0: events; 1: other modes; 2: clans; -1: nothing.
  int CheckGameModeReadyToBeClaimedGui() const;
  int GetBucksForRank(int rank) const;  // what a battle brings at this rank; -1: the table has none

 private:
  const std::vector<TrophyRoadRow>& rows() const;
  RewardDataRaw rewardOf(int level) const;

  engine::Ref<TablesModule> m_Tables;
  engine::OptionalRef<SeasonManager> m_Season;
  engine::Ref<TrophyManager> m_TrophyManager;
};

}  // namespace QV::Meta
