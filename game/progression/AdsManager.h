#pragma once
// Advertisements: those that players watch for a reward, and one that comes by itself now and then after a battle.
//
//   const bool isWatched = co_await m_AdsManager->ShowRewardedAd("battle_crate");
//
// Players who have bought the right to skip advertisements get their rewards at once.

#include "framework/ads/ICoreAdProvider.h"
#include "game/flow/events/HomeEvents.h"
#include "game/flow/player/PlayerPart.h"

namespace QV::Events {
struct AdRewardedStateChanged : MainScreenButtonsChanged {
  explicit AdRewardedStateChanged(bool isAvailable) : isAvailable(isAvailable) {}
  bool isAvailable;
};
struct AdRewardEvent {  // the player gets an advertisement's reward: he has watched it, or may skip it
  std::string place;
};
struct AdClosed {  // a rewarded advertisement was closed
  std::string place;
  bool success = false, wasSkipped = false;  // wasSkipped: no advertisement was shown, as the player may skip them
  std::optional<Corvane::Core::AdRevenue> revenue;
};
struct AdInterstitialDone {
  Corvane::Core::ShowInterstitialResponse status;
  std::optional<Corvane::Core::AdRevenue> revenue;
};
struct SkipAdsReceived {};  // from now on, the player gets the rewards without watching advertisements
}  // namespace QV::Events

namespace QV::Meta {

struct AdsData {
  struct BattleInterstitial {           // the advertisement that comes by itself after battles
    int32_t lastShowedBattleCount = 0;  // how many battles the player had played when it last came
    int64_t nextShowTime = 0;           // the next one doesn't come before this time of the server's clock
    bool denyByPurchase = false;
  };
  bool rewardedSkip = false;
  BattleInterstitial battleInterstitialData;
};

class AdsManager : public GameManager, public PlayerPart<AdsManager, AdsData> {
 public:
  NEEDS(m_ServerModule, m_Tables, m_AdProvider)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  bool haveRewardedAd() const {
    return m_RawData.rewardedSkip || (m_AdProvider && m_AdProvider->isRewardedAdAvailable());
  }
  engine::Task<bool> ShowRewardedAd(std::string place);
  void AskForRewardedAd();  // loads an advertisement that may be wanted soon
  bool skipRewardedAd() const { return m_RawData.rewardedSkip; }

  bool battleInterstitialAllowed() const;
  bool needShowAdAfterBattle() const;
  engine::Task<> ShowInterstitial();
  void SetNoAdsPurchased() { m_RawData.battleInterstitialData.denyByPurchase = true; }

 protected:
  void OnLoaded() override;

 private:
  int number(const char* name) const;
  void tellState();
  void AskForInterstitial();

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::OptionalRef<ICoreAdProvider> m_AdProvider;
  bool m_WasSkipping = false;  // the last known skipRewardedAd(), by which OnLoaded() notices a change
};

}  // namespace QV::Meta
