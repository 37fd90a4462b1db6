#pragma once
// Advertisements: those that players watch for a reward, and one that comes by itself now and then after a battle.
//
//   const bool isWatched = co_await m_AdsManager->ShowRewardedAd("battle_crate");
//
// Whoever has bought his way out of them gets his rewards at once.

#include "framework/ads/ICoreAdProvider.h"
#include "game/flow/events/HomeEvents.h"
#include "game/flow/player/PlayerPart.h"

namespace QV::Events {
struct AdRewardedStateChanged : MainScreenButtonsChanged {
  explicit AdRewardedStateChanged(bool isAvailable) : isAvailable(isAvailable) {}
  bool isAvailable;
};
struct AdRewardEvent {  // one was seen to its end
  std::string place;
};
struct AdClosed {  // a rewarded one
  std::string place;
  bool success = false, wasSkipped = false;  // skipped: he has bought his way out of it
  std::optional<Corvane::Core::AdRevenue> revenue;
};
struct AdInterstitialDone {
  Corvane::Core::ShowInterstitialResponse status;
  std::optional<Corvane::Core::AdRevenue> revenue;
};
struct SkipAdsReceived {};  // from now on he needs to watch none
}  // namespace QV::Events

namespace QV::Meta {

struct AdsData {
  struct BattleInterstitial {           // those that come by themselves
    int32_t lastShowedBattleCount = 0;  // how many battles he had played by then
    int64_t nextShowTime = 0;           // none before, in seconds of the server's clock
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
  void AskForRewardedAd();  // one may be wanted soon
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
  bool m_WasSkipping = false;  // before the latest download
};

}  // namespace QV::Meta
