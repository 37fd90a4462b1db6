/*
 * Takes each kind of advertisement through the same cycle: load fills a slot, show empties it, and
 * only then can it be filled again. Nothing is loaded until begin, started by the player's
 * consent, has initialized the platform. The slot's flags and m_IsShowing decide what counts as
 * available, and the public methods check that before they touch the platform.
 */
#include "framework/ads/MobileAdsProvider.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/device/SoundsManager.h"

namespace Corvane::Core {

COMPONENT(MobileAdsProvider)

void MobileAdsProvider::Construct(IMobileAds* platform, IGDPRModule* gdpr, SoundsManager* sounds) {
  m_Platform = platform;
  m_SoundsManager = sounds;
  // Without a platform, begin returns early and m_IsAdInitialized stays false. The availability
  // checks and load test that flag before they use m_Platform, so the null pointer isn't reached.
  if (platform) platform->bannerPaid.add(this, [this](const AdRevenue& revenue) { BannerPayed(revenue); });
  if (gdpr) gdpr->Add(*this);
}

engine::Task<> MobileAdsProvider::begin() {
  if (!m_Platform) co_return;
  co_await m_Platform->Initialize();
  engine::logInfo("#Ads# initialized");
  // Must come before the requests below, because load returns at once while this is false.
  m_IsAdInitialized = true;
  CacheRewardedAdIfNeeded();
  if (preloadInterstitialAfterInit) CacheInterstitialAdIfNeeded();
  if (preloadBannerAfterInit) CacheBannerAdIfNeeded();
}

// If an advertisement fails to load, there is no automatic second attempt: callers ask again when they may soon need
// it.
engine::Task<> MobileAdsProvider::load(Slot& slot) {
  if (!m_IsAdInitialized || slot.unitId.empty() || slot.isLoading) co_return;
  // isLoaded alone isn't enough: an advertisement that expired still has it set, but canShow is
  // false, so it is loaded anew.
  if (slot.isLoaded && m_Platform->canShow(slot.format)) co_return;
  // Set before the wait, so that further requests for this slot return instead of starting a
  // second load.
  slot.isLoading = true;
  const std::string error = co_await m_Platform->Load(slot.format, slot.unitId);
  slot.isLoading = false;
  slot.isLoaded = error.empty();
  if (slot.isLoaded) engine::logInfo("#Ads# " + std::string(slot.name) + " ad loaded");
  else engine::logWarning("#Ads# " + std::string(slot.name) + " ad failed to load with message: " + error);
  // Sent after a failure too, since a reload that fails takes away what was there.
  if (&slot == &m_Rewarded) rewardedAdUpdatedState();
}

engine::Task<IMobileAds::Shown> MobileAdsProvider::show(Slot& slot) {
  const auto mute = [this](bool isMuted) {
    if (!m_SoundsManager) return;
    m_SoundsManager->MuteAllSoundEffects(isMuted);
    m_SoundsManager->MuteMusic(isMuted);
  };
  // One showing uses the advertisement up, even if it fails. Were this left true, a later load
  // could take the slot for full and skip it.
  slot.isLoaded = false;
  m_IsShowing = true;
  mute(true);
  IMobileAds::Shown shown = co_await m_Platform->Show(slot.format);
  mute(false);
  m_IsShowing = false;
  if (!shown.error.empty())
    engine::logWarning("#Ads# " + std::string(slot.name) + " ad failed to display with message: " + shown.error);
  co_return shown;
}

engine::Task<ICoreAdProvider::RewardAdEnd> MobileAdsProvider::ShowRewardAd(std::string source) {
  engine::logInfo("#Ads# Show Reward Ad from " + source + " source");
  if (!isRewardedAdAvailable()) {
    engine::logWarning("#Ads# Reward ad is not ready yet.");
    co_return RewardAdEnd{};
  }
  const IMobileAds::Shown shown = co_await show(m_Rewarded);
  // Has to follow show, which cleared isLoaded. The event after it tells listeners that the old
  // advertisement is gone, and load sends another when the new one has arrived or failed.
  CacheRewardedAdIfNeeded();
  rewardedAdUpdatedState();
  co_return RewardAdEnd{shown.earnedReward, shown.revenue};
}

engine::Task<ICoreAdProvider::InterstitialEnd> MobileAdsProvider::ShowInterstitial() {
  engine::logInfo("#Ads# Show Interstitial Ad");
  if (!isInterstitialAdAvailable()) {
    engine::logWarning("#Ads# Interstitial ad is not ready yet.");
    co_return InterstitialEnd{};
  }
  const IMobileAds::Shown shown = co_await show(m_Interstitial);
  const bool isSeen = shown.error.empty();
  // Revenue reported along with an error is dropped. Unlike rewarded advertisements, interstitials
  // aren't reloaded here, so callers must call CacheInterstitialAdIfNeeded before the next one.
  co_return InterstitialEnd{isSeen ? ShowInterstitialResponse::Showed : ShowInterstitialResponse::FailedToShow,
                            isSeen ? shown.revenue : std::nullopt};
}

bool MobileAdsProvider::ShowBanner() {
  engine::logInfo(std::string("#Ads# Banner.ShowAd, isAdAvailable = ") + (isBannerAdAvailable() ? "True" : "False"));
  if (!isBannerAdAvailable()) {
    engine::logWarning("#Ads# Banner ad is not ready yet.");
    return false;
  }
  m_Platform->ShowBanner(m_IsBannerShown = true);
  return true;
}

void MobileAdsProvider::HideBanner() {
  // The exchange lets only the first call after a ShowBanner reach the platform; repeated calls do
  // nothing.
  if (!std::exchange(m_IsBannerShown, false)) return;
  engine::logInfo("#Ads# Hiding Banner Ad");
  m_Platform->ShowBanner(false);
}

}  // namespace Corvane::Core
