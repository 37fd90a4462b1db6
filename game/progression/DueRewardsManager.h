#pragma once
// Gives the player at home what he has reached: for his levels, and along the trophy road.

#include "game/flow/events/IDueAtHome.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/player/PlayerManager.h"

namespace QV::Meta {

class TrophyRoadManager;

class DueRewardsManager : public GameManager, public IDueAtHome {
 public:
  void Construct(PlayerManager& playerManager, LocalizationModule& texts, TrophyRoadManager& trophyRoad);
  engine::Task<> InitAsync() override;

  DueOrder order() const override { return DueOrder::Level; }
  bool isDue() const override;
  engine::Task<bool> Show() override;

 private:
  engine::Task<bool> ClaimNextLevel();  // false: it failed
  engine::Task<> ClaimTrophyRoad();
  void ShowRewards(const std::vector<RewardDataRaw>& rewards, const std::string& title);

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<TrophyRoadManager> m_TrophyRoad;
  Events::ModesUnlocked m_Modes;  // and not told yet
  bool m_IsInMenu = false, m_IsRoadDue = false;
};

}  // namespace QV::Meta
