#include "game/progression/DueRewardsManager.h"

#include "engine/core/ComponentClass.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/RewardEvents.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/TrophyRoadManager.h"

namespace QV::Meta {

COMPONENT(DueRewardsManager)

void DueRewardsManager::Construct(PlayerManager& playerManager, LocalizationModule& texts,
                                  TrophyRoadManager& trophyRoad, TrophyManager& trophies) {
  m_PlayerManager = playerManager;
  m_Localization = texts;
  m_TrophyRoad = trophyRoad;
  m_Trophies = trophies;
}

engine::Task<> DueRewardsManager::InitAsync() {
  Hear<Events::GameFlowEnterMenu>([this](auto&) {
    m_IsInMenu = true;
    if (!m_Claiming || m_Claiming->isDone()) m_Claiming = ClaimAll();
  });
  Hear<Events::GameFlowLeaveMenu>([this](auto&) { m_IsInMenu = false; });
  co_return;
}

engine::Task<> DueRewardsManager::ClaimAll() {
  if (m_Trophies->hasLastSeasonRankRewards()) {
    m_EventAggregator->Publish(Events::SeasonRankReached{});
    co_await engine::until([this] { return !m_IsInMenu || !m_Trophies->hasLastSeasonRankRewards(); });
    if (!m_IsInMenu) co_return;
  }
  for (bool isMore = true; isMore;) isMore = co_await ClaimNextLevel();
  co_await ClaimTrophyRoad();
}

engine::Task<bool> DueRewardsManager::ClaimNextLevel() {
  PlayerData& data = m_PlayerManager->data;
  if (!data.IsLevelUpAvailable()) co_return false;
  auto rewards = co_await data.DoLevelUpAsync();
  if (!rewards) co_return false;
  Show(*rewards, m_Localization->LocalizeFormat("ID_LevelXReached", data.playerLevel()));
  co_return m_IsInMenu;
}

engine::Task<> DueRewardsManager::ClaimTrophyRoad() {
  Events::ModesUnlocked modes;
  for (int level = 0; m_TrophyRoad->isUnlocked() && m_IsInMenu && m_TrophyRoad->IsReached(level); level++) {
    auto rewards = co_await m_TrophyRoad->ClaimReward(level);
    int trophies = m_TrophyRoad->TrophiesForLevel(level);
    if (!rewards) continue;
    std::erase_if(*rewards, [&](const RewardDataRaw& reward) {  // they have a dialog of their own
      if (reward.type == RewardType::ModeSlot) modes.groups.push_back(reward.param);
      return reward.type == RewardType::ModeSlot;
    });
    Show(*rewards, m_Localization->LocalizeFormat("ID_XTrophies", trophies));
  }
  if (m_IsInMenu && !modes.groups.empty()) m_EventAggregator->Publish(modes);
}

// A player who is on his way into the next battle already has them all the same.
void DueRewardsManager::Show(const std::vector<RewardDataRaw>& rewards, const std::string& title) {
  if (m_IsInMenu && !rewards.empty()) m_EventAggregator->Publish(Events::RewardsGranted{rewards, title});
}

}  // namespace QV::Meta
