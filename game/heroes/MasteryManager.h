#pragma once
#include "game/flow/player/PlayerPart.h"
#include "game/heroes/MasteryRecords.h"
#include "game/progression/SeasonManager.h"

namespace QV::Events {
struct MasteryPathDataChanged {};
struct MasteryPathLevelUp {
  std::string heroId;
  int newLevel;
};
struct MasteryPathRewardClaimed {
  std::string heroId;
  int level, rewardIndex;
  std::vector<Server::RewardDataRaw> rewards;
};
}  // namespace QV::Events

namespace QV::Meta {

class PlayerLegend;

// How far the player has come with his heroes' mastery, and what he claims there.
class MasteryManager : public GameManager, public PlayerPart<MasteryManager, MasteryPathPlayerDataRaw> {
 public:
  NEEDS(m_ServerModule, m_Season)
  void Construct(PlayerManager& playerManager);

  const MasteryPathSeasonDataRaw& season() const;
  bool hasPath(const PlayerLegend& hero) const;  // he has a mastery path in this season
  const MasteryPathHeroRaw& GetDataForHero(const std::string& heroId) const;
  float masteryProgress(const PlayerLegend& hero) const;          // towards the next level, from 0 to 1
  bool isMasteryUnlockAvailable(const PlayerLegend& hero) const;  // something can be claimed
  void SetMasteryPathAsSeen(const PlayerLegend& hero);

  using Rewards = std::vector<RewardDataRaw>;
  // Returns the rewards, which the caller publishes as RewardsGranted. None: the claim failed.
  engine::Task<std::optional<Rewards>> ClaimMasteryPath(std::string heroId, int level, int reward);

 private:
  void AddMasteryPathXp(const std::string& heroId, int xp);
  engine::Ref<ServerModule> m_ServerModule;
  engine::OptionalRef<SeasonManager> m_Season;
  mutable MasteryPathSeasonDataRaw m_SeasonData;  // read once in a season
  mutable int m_SeasonNumber = -1;
};

}  // namespace QV::Meta
