#pragma once
#include "framework/accounts/GDPRModule.h"
#include "framework/ads/ICoreAdProvider.h"
#include "framework/modules/Scene.h"

namespace Corvane::Core {

class SoundsManager;

// A platform's advertisements. Each port brings its own implementation, whose answers come on the game's main thread.
struct IMobileAds {
  enum class Format { Rewarded, Interstitial, Banner };
  struct Shown {
    std::string error;          // why it couldn't be shown; empty: the player saw it
    bool earnedReward = false;  // the player watched it to the end, or long enough
    std::optional<AdRevenue> revenue;
  };
  virtual ~IMobileAds() = default;
  virtual engine::Task<> Initialize() = 0;
  virtual engine::Task<std::string> Load(Format format, std::string unitId) = 0;  // what went wrong; empty: it loaded
  virtual bool canShow(Format format) const = 0;        // false also if the loaded advertisement has expired
  virtual engine::Task<Shown> Show(Format format) = 0;  // ends when the player closes it

  // A banner is a strip at the lower edge of the screen. It stays there, and the platform changes the advertisement in
  // it.
  virtual void ShowBanner(bool isShown) = 0;
  engine::Event<const AdRevenue&> bannerPaid;
};

// Loads and shows the platform's advertisements. The platform is asked for nothing before the player has agreed, and
// the game is silent while an advertisement covers the screen.
class MobileAdsProvider : public GameManager, public ICoreAdProvider, public IGDPRManager {
 public:
  void Construct(IMobileAds* platform, IGDPRModule* gdpr, SoundsManager* sounds);
  void AcceptConsent(const GdprConsent&) override { (void)begin(); }

  bool isRewardedAdAvailable() const override { return isAvailable(m_Rewarded); }
  void CacheRewardedAdIfNeeded() override { (void)load(m_Rewarded); }
  engine::Task<RewardAdEnd> ShowRewardAd(std::string source) override;

  bool isInterstitialAdAvailable() const override { return isAvailable(m_Interstitial); }
  void CacheInterstitialAdIfNeeded() override { (void)load(m_Interstitial); }
  engine::Task<InterstitialEnd> ShowInterstitial() override;

  bool isBannerAdAvailable() const { return m_IsAdInitialized && m_Banner.isLoaded; }
  void CacheBannerAdIfNeeded() { (void)load(m_Banner); }
  bool ShowBanner();  // false: no banner is loaded
  void HideBanner();

  // The platform's ids of the places where advertisements are shown. A kind without an id is never loaded.
  std::string rewardedAdId, interstitialAdId, bannerAdId;
  bool preloadInterstitialAfterInit = false, preloadBannerAfterInit = false;
  FIELDS(rewardedAdId, interstitialAdId, bannerAdId, preloadInterstitialAfterInit, preloadBannerAfterInit)

 private:
  struct Slot {  // the advertisement of one kind
    IMobileAds::Format format;
    const char* name;  // in the log
    const std::string& unitId;
    bool isLoading = false, isLoaded = false;
  };
  engine::Task<> begin();
  engine::Task<> load(Slot& slot);
  engine::Task<IMobileAds::Shown> show(Slot& slot);
  bool isAvailable(const Slot& slot) const {
    return m_IsAdInitialized && slot.isLoaded && !m_IsShowing && m_Platform->canShow(slot.format);
  }

  IMobileAds* m_Platform = nullptr;
  engine::Ref<SoundsManager> m_SoundsManager;
  Slot m_Rewarded{IMobileAds::Format::Rewarded, "Reward", rewardedAdId};
  Slot m_Interstitial{IMobileAds::Format::Interstitial, "Interstitial", interstitialAdId};
  Slot m_Banner{IMobileAds::Format::Banner, "Banner", bannerAdId};
  bool m_IsAdInitialized = false, m_IsShowing = false, m_IsBannerShown = false;
};

}  // namespace Corvane::Core
