#include "game/progression/AdsManager.h"

#include "engine/core/ComponentClass.h"

namespace QV::Meta {

COMPONENT(AdsManager)

void AdsManager::Construct(PlayerManager& playerManager, ICoreAdProvider* provider) {
  receive(playerManager, "playerData/adsData");
  m_AdProvider = provider;
  playerManager.data.OnReward(RewardType::SkipRewardedAd, this, [this](const RewardDataRaw&) {
    m_RawData.rewardedSkip = true;
    tellState();
  });
}

engine::Task<bool> AdsManager::ShowRewardedAd(std::string place) {
  if (!haveRewardedAd()) co_return false;
  bool isWatched = m_RawData.rewardedSkip;
  if (!isWatched) {
    isWatched = co_await m_AdProvider->ShowRewardAd(place);
    tellState();
  }
  if (isWatched) m_EventAggregator->Publish(Events::AdRewardEvent{place});
  co_return isWatched;
}

}  // namespace QV::Meta
