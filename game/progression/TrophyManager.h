#pragma once
// Trophies are the player's score, counted for each hero. The server tells after each battle how many a hero gains or
// loses, and which rank the player has now: from 0 to 13, which is for the season's best players.

#include "framework/presets/RankGroups.h"
#include "game/flow/events/IDueAtHome.h"
#include "game/flow/player/PlayerPart.h"

namespace QV::Meta {

struct HeroTrophiestDataRaw {
  int32_t trophies = 0, lastTrophies = 0;  // of this season, and of the last one
  int32_t allTimeTrophies = 0;
  void Add(int amount);  // no count falls below 0
};

struct PlayerTrophiesDataRaw {
  int32_t rank = 0, bestThisSeasonRank = 0, bestOverallRank = 0;
  std::map<std::string, HeroTrophiestDataRaw> heroesTrophies;
  int32_t overAllTrophies = 0;  // all that were ever gained
  int32_t maxInAllSeasons = 0;
  // How many losses VIP has prevented, and how many the player has undone by watching advertisements.
  int32_t vipProtectionUsed = 0, adLossProtection = 0;
  int32_t crateTrophies = 0, crateClaimed = 0;  // trophies towards the next crates; crates opened today
  bool showRankUp = false;
  int32_t lastPosition = 0, lastRank = 0, lastSeasonVisbileNumber = 0;  // of the last season, as are the rewards
  std::vector<Server::RewardDataRaw> rewards;

  int GetTotalTrophies() const;  // the trophies of this season
  int GetHeroTrophies(const std::string& heroId, bool season) const;
  void AddTrophies(const std::string& heroId, int trophies, int newRank, ConfigurationsModule& tables);
};

struct LeaderboardRankSimple {
  int rankNumber, trophiesRequired;  // trophiesRequired -1: for champions, who are chosen at midnight
};
struct RankGroupRewardSubgroup {  // a season's rewards for a rank, or for some of the champions' places
  int rank, reachValue;           // reachValue: trophies that it takes; for champions, the last place that gets it
  std::vector<Server::RewardDataRaw> rewards;
};
struct LeaderboardRankGroup {
  RankGroup rankGroup;
  std::vector<RankGroupRewardSubgroup> rankGroupRewardSubgroups;  // the best first
};

class SeasonManager;
}  // namespace QV::Meta

namespace QV::Events {
struct TrophyCrateChanged {};
struct SeasonRewardsClaimed {};  // those of the last season
struct RankReached {             // the player wasn't told of this rank yet
  int oldRank, newRank;
};
}  // namespace QV::Events

namespace QV::Meta {

class TrophyManager : public GameManager,
                      public PlayerPart<TrophyManager, PlayerTrophiesDataRaw>,
                      public IRefreshReason,
                      public IDueAtHome {
 public:
  NEEDS(m_ServerModule, m_Tables, m_SeasonManager)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;
  bool needsNewData(bool isAfterBattle) const override;
  bool canWait() const override { return true; }

  // On the main screen the player is told what the last season has earned him, and of a new rank of which he wasn't
  // told after the battle.
  DueOrder order() const override { return hasLastSeasonRankRewards() ? DueOrder::LastSeason : DueOrder::NewRank; }
  bool isDue() const override { return hasLastSeasonRankRewards() || needShowRankUp(); }
  engine::Task<bool> Show() override;

  int rank() const { return m_RawData.rank; }
  int overallRank() const { return m_RawData.bestOverallRank; }
  int bestReachedRankThisSeason() const { return m_RawData.bestThisSeasonRank; }
  int totalTrophies() const { return m_RawData.GetTotalTrophies(); }
  int GetHeroTrophies(const std::string& heroId, bool season) const {
    return m_RawData.GetHeroTrophies(heroId, season);
  }
  std::string GetBestHeroId(const std::string& selectedHeroId) const;  // the hero shown in leaderboards
  int maxTrophiesCarriedOverSeason() const { return number("MaxTrophiesCarriedOver"); }

  // ---- The ranks of this season
  std::vector<LeaderboardRankSimple> GetAllLeaderboardRanksSimple() const;
  std::vector<LeaderboardRankGroup> GetAllRanksGroupRewards() const;
  int GetChampionRankPlayersMax() const;

  bool needShowRankUp() const { return m_RawData.showRankUp; }
  void SetRankUpShown();
  int vipProtectionLeft() const;
  bool canShowAdLossProtection() const;
  engine::Task<bool> restoreTrophies();  // gives back what the last battle cost; false: the server refused

  // ---- The crate that trophies fill, a few times a day
  bool isTrophyCrateFeatureUnlocked() const;
  std::string trophyCrateId() const;
  int cratesToClaim() const;
  float trophyCrateProgressFixed() const;  // from 0 to 1: towards the next crate that can't be claimed yet
  std::string trophyCrateProgressFixedText() const;
  int cratesToReachLimit() const { return number("TrophyCrateMaxPerDay") - m_RawData.crateClaimed; }
  bool cratesLimitReached() const { return cratesToClaim() >= cratesToReachLimit(); }
  int GetTimeTillRestart() const;  // seconds; -1: the limit isn't reached
  engine::Task<> OpenTrophyCrate();

  // ---- What the last season's rank has earned
  bool hasLastSeasonRankRewards() const { return !m_RawData.rewards.empty(); }
  const std::vector<RewardDataRaw>& lastSeasonRewards() const { return m_RawData.rewards; }
  int lastSeasonReachedRank() const { return m_RawData.lastRank; }
  int lastSeasonReachedPosition() const { return m_RawData.lastPosition; }
  int lastSeasonVisibleNumber() const { return m_RawData.lastSeasonVisbileNumber; }
  engine::Task<std::optional<PlayerData::Rewards>> ClaimRewards();  // none: it failed, and can be tried again

 private:
  int number(std::string_view name) const;
  int towardsNextCrate() const;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<SeasonManager> m_SeasonManager;
};

}  // namespace QV::Meta
