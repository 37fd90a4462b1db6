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
  if (m_RawData.rewardedSkip) co_return true;
  if (!haveRewardedAd()) co_return false;
  const bool isWatched = co_await m_AdProvider->ShowRewardAd(std::move(place));
  tellState();
  co_return isWatched;
}

}  // namespace QV::Meta
