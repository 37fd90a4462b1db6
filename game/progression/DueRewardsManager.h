#pragma once
// Gives the player what he has reached, when he comes home from a battle: for his levels, and along the trophy road.

#include "game/flow/player/PlayerManager.h"

namespace QV::Meta {

class TrophyManager;
class TrophyRoadManager;

class DueRewardsManager : public GameManager {
 public:
  void Construct(PlayerManager& playerManager, LocalizationModule& texts, TrophyRoadManager& trophyRoad,
                 TrophyManager& trophies);
  engine::Task<> InitAsync() override;

 private:
  engine::Task<> ClaimAll();
  engine::Task<bool> ClaimNextLevel();  // false: none is due, or it failed; then the next visit tries again
  engine::Task<> ClaimTrophyRoad();
  void Show(const std::vector<RewardDataRaw>& rewards, const std::string& title);

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<TrophyRoadManager> m_TrophyRoad;
  engine::Ref<TrophyManager> m_Trophies;
  std::optional<engine::Task<>> m_Claiming;
  bool m_IsInMenu = false;
};

}  // namespace QV::Meta
