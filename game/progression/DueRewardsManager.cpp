/*
 * Hands out level and trophy road rewards through the queue of windows at home. Entering the menu
 * sets m_IsRoadDue, isDue() reports what waits, and each Show() deals with one kind: a level, then
 * the road, then the modes that the road unlocked. Rewards reach the screen as published events.
 */
#include "game/progression/DueRewardsManager.h"

#include "engine/core/ComponentClass.h"
#include "game/flow/events/FlowEvents.h"
#include "game/progression/TrophyRoadManager.h"

namespace QV::Meta {

COMPONENT(DueRewardsManager)

void DueRewardsManager::Construct(PlayerManager& playerManager, LocalizationModule& texts,
                                  TrophyRoadManager& trophyRoad) {
  m_PlayerManager = playerManager;
  m_Localization = texts;
  m_TrophyRoad = trophyRoad;
}

engine::Task<> DueRewardsManager::InitAsync() {
  Hear<Events::GameFlowEnterMenu>([this](auto&) {
    m_IsInMenu = true;
    m_IsRoadDue = m_TrophyRoad->isUnlocked() && m_TrophyRoad->rewardsToClaim() > 0;  // trophies come from battles
  });
  Hear<Events::GameFlowLeaveMenu>([this](auto&) { m_IsInMenu = false; });
  co_return;
}

bool DueRewardsManager::isDue() const {
  return m_PlayerManager->data.IsLevelUpAvailable() || m_IsRoadDue || !m_Modes.groups.empty();
}

engine::Task<bool> DueRewardsManager::Show() {
  bool isClaimed = true;
  // A claimed level ends this call, and the road waits for the next Show(). If the claim fails,
  // the road or the modes still get their turn, but the result stays false.
  if (m_PlayerManager->data.IsLevelUpAvailable()) {
    isClaimed = co_await ClaimNextLevel();
    if (isClaimed) co_return true;
  }
  // The flag is cleared before the wait, so the road is walked once for each time the player
  // enters the menu.
  if (std::exchange(m_IsRoadDue, false)) co_await ClaimTrophyRoad();
  else if (!m_Modes.groups.empty()) m_EventAggregator->Publish(std::exchange(m_Modes, {}));
  co_return isClaimed;
}

engine::Task<bool> DueRewardsManager::ClaimNextLevel() {
  PlayerData& data = m_PlayerManager->data;
  auto rewards = co_await data.DoLevelUpAsync();
  if (rewards) ShowRewards(*rewards, m_Localization->LocalizeFormat("ID_LevelXReached", data.playerLevel()));
  co_return rewards.has_value();
}

engine::Task<> DueRewardsManager::ClaimTrophyRoad() {
  // Stops at the first level not reached, or as soon as the player leaves the menu; what is left
  // waits for his next visit.
  for (int level = 0; m_IsInMenu && m_TrophyRoad->IsReached(level); level++) {
    auto rewards = co_await m_TrophyRoad->ClaimReward(level);
    int trophies = m_TrophyRoad->TrophiesForLevel(level);
    // A level that yields nothing is passed over, as later ones may still have a reward.
    if (!rewards) continue;
    std::erase_if(*rewards, [&](const RewardDataRaw& reward) {  // they have a dialog of their own
      // Filling m_Modes makes isDue() true, so a later Show() announces them. If a level gave only
      // mode slots, the list ends up empty and ShowRewards() publishes nothing.
      if (reward.type == RewardType::ModeSlot) m_Modes.groups.push_back(reward.param);
      return reward.type == RewardType::ModeSlot;
    });
    ShowRewards(*rewards, m_Localization->LocalizeFormat("ID_XTrophies", trophies));
  }
}

// A player who is on his way into the next battle already has them all the same.
void DueRewardsManager::ShowRewards(const std::vector<RewardDataRaw>& rewards, const std::string& title) {
  if (m_IsInMenu && !rewards.empty()) m_EventAggregator->Publish(Events::RewardsGranted{rewards, title});
}

}  // namespace QV::Meta
