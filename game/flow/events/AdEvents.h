#pragma once
// Advertisements that a player watches because he gets something for it.

#include <memory>
#include <string>

namespace QV::Meta {

// What he gets. Who offers it derives from this, or hears of the end by AdRewardEvent.
struct AdRewardBase {
  virtual ~AdRewardBase() = default;
  virtual void Process() {}  // he watched it to its end
  virtual void Fail() {}     // he left, or it broke off
};

struct IAds {
  virtual ~IAds() = default;
  virtual bool haveRewardedAd() const = 0;
  // False: there is none now. The placement says to whoever counts them where it was offered.
  virtual bool ShowRewardedAd(const std::string& placement, std::shared_ptr<AdRewardBase> reward) = 0;
};

struct AdRewardEvent {  // one was watched to its end
  std::shared_ptr<AdRewardBase> reward;
};

}  // namespace QV::Meta

namespace QV::Events {
struct AdRewardedStateChanged {
  bool isAvailable;
};
struct SkipAdsReceived {};  // from now on, rewards come without them
struct ShowAd {};           // its dialog opens, and tells AdsManager how it ended
}  // namespace QV::Events
