#pragma once
#include "game/flow/events/AdEvents.h"
#include "game/flow/player/PlayerPart.h"

namespace QV::Meta {

struct AdsDataRaw {
  bool rewardedSkip = false;  // he has bought them off
};

// Shows one advertisement at a time. Here it is a short presentation of the game's own; a store build puts the
// platform's in its place.
class AdsManager : public GameManager, public PlayerPart<AdsManager, AdsDataRaw>, public IAds {
 public:
  using GameManager::disposables;
  void Construct(PlayerManager& playerManager);

  bool skipRewardedAd() const { return m_RawData.rewardedSkip; }
  bool haveRewardedAd() const override { return skipRewardedAd() || !m_Reward; }
  bool ShowRewardedAd(const std::string& placement, std::shared_ptr<AdRewardBase> reward) override;
  void Finish(bool isWatched);  // the dialog says so

 private:
  void SetRewardedSkipped();
  std::shared_ptr<AdRewardBase> m_Reward;  // for the one that runs
};

}  // namespace QV::Meta
