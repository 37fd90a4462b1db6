/*
 * Runs a rewarded advertisement from request to reward. ShowRewardedAd keeps the reward and
 * publishes ShowAd, and Finish pays it out or lets it fail. Players who have the skip get the
 * reward at once.
 */
#include "game/shop/AdsManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

template <class Each> void fields(AdsDataRaw& r, Each each) { each("rewardedSkip", r.rewardedSkip); }
JSON_RECORD(AdsDataRaw)

COMPONENT(AdsManager)

void AdsManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/adsData");
  playerManager.data.OnReward(RewardType::SkipRewardedAd, this, [this](const RewardDataRaw&) { SetRewardedSkipped(); });
}

void AdsManager::SetRewardedSkipped() {
  m_RawData.rewardedSkip = true;
  m_EventAggregator->Publish(Events::SkipAdsReceived{});
}

bool AdsManager::ShowRewardedAd(const std::string& placement, std::shared_ptr<AdRewardBase> reward) {
  if (!haveRewardedAd()) return false;
  engine::logInfo("#ADS# " + placement);
  m_Reward = std::move(reward);
  if (skipRewardedAd()) Finish(true);
  else m_EventAggregator->Publish(Events::ShowAd{});
  return true;
}

void AdsManager::Finish(bool isWatched) {
  // Emptied before the reward runs, so that Process can already ask for the next advertisement,
  // and a second Finish does nothing.
  const auto reward = std::exchange(m_Reward, nullptr);
  if (!reward) return;
  if (isWatched) {
    reward->Process();
    m_EventAggregator->Publish(AdRewardEvent{reward});
  } else {
    reward->Fail();
  }
}

}  // namespace QV::Meta
