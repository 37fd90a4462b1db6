#pragma once
// Videos that players watch for a reward: `bool isWatched = co_await m_AdsManager->ShowRewardedAd("battle_crate");`
// Whoever has bought his way out of them gets his rewards at once.

#include "game/flow/events/HomeEvents.h"
#include "game/flow/player/PlayerPart.h"

namespace QV::Events {
struct AdRewardedStateChanged : MainScreenButtonsChanged {
  bool isAvailable;
};
struct AdRewardEvent {  // one was seen to its end
  std::string place;
};
}  // namespace QV::Events

namespace QV::Meta {

// What a platform with advertisements offers. This one has none.
struct ICoreAdProvider {
  virtual ~ICoreAdProvider() = default;
  virtual bool isRewardedAdAvailable() const = 0;
  virtual engine::Task<bool> ShowRewardAd(std::string place) = 0;  // true: seen to its end
};

struct AdsData {
  struct BattleInterstitial {  // the ones that come by themselves after battles
    bool denyByPurchase = false;
  };
  bool rewardedSkip = false;
  BattleInterstitial battleInterstitialData;
};

class AdsManager : public GameManager, public PlayerPart<AdsManager, AdsData> {
 public:
  void Construct(PlayerManager& playerManager, ICoreAdProvider* provider);
  bool haveRewardedAd() const {
    return m_RawData.rewardedSkip || (m_AdProvider && m_AdProvider->isRewardedAdAvailable());
  }
  engine::Task<bool> ShowRewardedAd(std::string place);
  bool skipRewardedAd() const { return m_RawData.rewardedSkip; }
  bool battleInterstitialAllowed() const { return !m_RawData.battleInterstitialData.denyByPurchase; }
  void SetNoAdsPurchased() { m_RawData.battleInterstitialData.denyByPurchase = true; }

 private:
  void tellState() { m_EventAggregator->Publish(Events::AdRewardedStateChanged{{}, haveRewardedAd()}); }
  ICoreAdProvider* m_AdProvider = nullptr;
};

}  // namespace QV::Meta
