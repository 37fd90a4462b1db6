#pragma once
// Advertisements as the game sees them: rewarded ones, which players ask for, and interstitials, which come by
// themselves. An advertisement must be loaded before it can be shown. Of each kind, only one is loaded at a time.

#include <optional>
#include <string>

#include "engine/core/Event.h"
#include "engine/core/Task.h"

namespace Corvane::Core {

struct AdRevenue {        // what the platform pays for showing one advertisement
  int64_t value = 0;      // in millionths of the currency
  std::string currency;   // "EUR"
  std::string precision;  // how exact the value is: "Estimated", "Precise"
  std::string source;     // the advertising network that delivered the advertisement
};

enum class ShowInterstitialResponse { NoAd, FailedToShow, Showed };

struct ICoreAdProvider {
  struct RewardAdEnd {
    bool success = false;  // the player watched long enough for the reward
    std::optional<AdRevenue> revenue;
  };
  struct InterstitialEnd {
    ShowInterstitialResponse response = ShowInterstitialResponse::NoAd;
    std::optional<AdRevenue> revenue;
  };
  virtual ~ICoreAdProvider() = default;

  virtual bool isRewardedAdAvailable() const = 0;
  virtual void CacheRewardedAdIfNeeded() = 0;
  virtual engine::Task<RewardAdEnd> ShowRewardAd(std::string source) = 0;

  virtual bool isInterstitialAdAvailable() const = 0;
  virtual void CacheInterstitialAdIfNeeded() = 0;
  virtual engine::Task<InterstitialEnd> ShowInterstitial() = 0;

  engine::Event<> rewardedAdUpdatedState;  // isRewardedAdAvailable may have changed
  engine::Event<const AdRevenue&> BannerPayed;
};

}  // namespace Corvane::Core
