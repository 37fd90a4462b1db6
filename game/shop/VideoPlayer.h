#pragma once
#include "framework/ads/MobileAdsProvider.h"

namespace QV::Events {
struct ShowAd {};  // AdDialog opens
}  // namespace QV::Events

namespace QV::Meta {

// Stands in for a platform's advertisements: it shows videos of the game's own, one at a time.
class VideoPlayer : public Corvane::Core::GameManager, public Corvane::Core::IMobileAds {
 public:
  engine::Task<> Initialize() override { co_return; }
  engine::Task<std::string> Load(Format format, std::string) override {
    co_return std::string(format == Format::Banner ? "it has no banners" : "");
  }
  bool canShow(Format) const override { return !m_IsRunning; }
  engine::Task<Shown> Show(Format format) override;
  void ShowBanner(bool) override {}
  void finish(bool isWatched);  // called by AdDialog

 private:
  bool m_IsRunning = false, m_IsWatched = false;
};

}  // namespace QV::Meta
