/*
 * Drives MobileAdsProvider through consent, loading, showing and failing, with a scripted platform
 * in place of a real one. The tests set the platform's fields, step the engine so that waiting
 * tasks can go on, and then compare what the platform was asked for with what the provider
 * reports. Screen holds the engine, the platform and the provider that a test shares.
 */
#include "framework/ads/MobileAdsProvider.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"

using namespace Corvane::Core;
using Format = IMobileAds::Format;

namespace {
// Load takes a frame, so that tests can ask again while it runs, and Show stays open until
// isClosed is set. since returns the ids loaded since its last call and forgets them.
struct Platform : IMobileAds {
  engine::Task<> Initialize() override {
    begun++;
    co_return;
  }
  engine::Task<std::string> Load(Format, std::string unitId) override {
    loads += unitId + " ";
    co_await engine::nextFrame();
    co_return failure;
  }
  bool canShow(Format) const override { return !isOld; }
  engine::Task<Shown> Show(Format) override {
    co_await engine::until([this] { return isClosed; });
    co_return end;
  }
  void ShowBanner(bool isShown) override { banner += isShown ? "shown " : "hidden "; }
  std::string since() { return std::exchange(loads, ""); }

  int begun = 0;
  std::string loads, failure, banner;
  bool isOld = false, isClosed = false;
  Shown end;
};

struct Screen {
  void step() {
    for (int i = 0; i < 4; i++) engine.step(0.1);
  }
  void begin() {
    // With no consent module to register with, the test itself calls AcceptConsent.
    ads.Construct(&platform, nullptr, nullptr);
    ads.rewardedAdId = "gift";
    ads.interstitialAdId = "pause";
    step();
    CHECK(platform.begun == 0);  // nobody has agreed yet
    ads.AcceptConsent({});
    step();
  }

  template <class T> T resultOf(const engine::Task<T>& task) {
    // Stops the test if the task is still waiting, as there is no result to read yet.
    REQUIRE(task.isDone());
    return task.result();
  }

  HeardLog log;
  engine::Engine engine;
  Platform platform;
  MobileAdsProvider& ads = engine::Object::create("Ads").add<MobileAdsProvider>();
};
}  // namespace

TEST_CASE_FIXTURE(Screen,
                  "advertisements are loaded once the player has agreed, and anew when they were seen or grew old") {
  // Comes before consent, so it must not reach the platform: the single "gift " below is from
  // begin.
  ads.CacheRewardedAdIfNeeded();
  CHECK_FALSE(ads.isRewardedAdAvailable());
  begin();
  CHECK(platform.since() == "gift ");
  CHECK(ads.isRewardedAdAvailable());
  // The second call finds the slot still loading, hence one "pause " and not two.
  for (int i = 0; i < 2; i++) ads.CacheInterstitialAdIfNeeded();
  step();
  CHECK(platform.since() == "pause ");
  // The advertisement stays marked as loaded, but canShow now denies it, so asking again loads
  // "gift" a second time.
  platform.isOld = true;
  CHECK_FALSE(ads.isRewardedAdAvailable());
  ads.CacheRewardedAdIfNeeded();
  step();
  platform.isOld = false;
  CHECK(platform.since() == "gift ");

  platform.end = {.earnedReward = true, .revenue = AdRevenue{1500, "EUR", "Estimated", "somebody"}};
  auto seen = ads.ShowRewardAd("shop");
  step();
  // The interstitial is loaded; it is unavailable only because the rewarded one is still open.
  CHECK_FALSE(ads.isInterstitialAdAvailable());  // only one advertisement is shown at a time
  platform.isClosed = true;
  step();
  CHECK(resultOf(seen).success);
  CHECK(resultOf(seen).revenue->value == 1500);
  // Nobody asked for this load: ShowRewardAd starts it by itself after the showing.
  CHECK(platform.since() == "gift ");
  CHECK(ads.isInterstitialAdAvailable());
}

TEST_CASE_FIXTURE(Screen, "without an advertisement nothing is shown, and one that fails pays nothing") {
  platform.failure = "no network";
  begin();
  CHECK_FALSE(ads.isRewardedAdAvailable());
  CHECK_FALSE(resultOf(ads.ShowRewardAd("shop")).success);
  CHECK(resultOf(ads.ShowInterstitial()).response == ShowInterstitialResponse::NoAd);
  platform.failure = "";
  platform.isClosed = true;
  ads.CacheInterstitialAdIfNeeded();
  step();
  // Revenue is set along with the error to prove that the provider discards it.
  platform.end = {.error = "no picture", .revenue = AdRevenue{}};
  auto failed = ads.ShowInterstitial();
  step();
  CHECK(resultOf(failed).response == ShowInterstitialResponse::FailedToShow);
  CHECK_FALSE(resultOf(failed).revenue);
  // One warning each for the rewarded load that failed, the two requests without an advertisement,
  // and the interstitial that couldn't be displayed.
  CHECK(log.problems.size() == 4);
}

TEST_CASE_FIXTURE(Screen, "a banner comes and goes as often as it is wanted, once it is there") {
  ads.bannerAdId = "strip";
  begin();
  CHECK_FALSE(ads.ShowBanner());
  ads.CacheBannerAdIfNeeded();
  step();
  for (int i = 0; i < 2; i++) {
    CHECK(ads.ShowBanner());
    // The second call must not reach the platform, so the history has one "hidden" per "shown".
    for (int j = 0; j < 2; j++) ads.HideBanner();
  }
  CHECK(platform.banner == "shown hidden shown hidden ");
  int64_t paid = 0;
  ads.BannerPayed.add([&](const AdRevenue& revenue) { paid += revenue.value; });
  platform.bannerPaid(AdRevenue{.value = 7});
  CHECK(paid == 7);
}
