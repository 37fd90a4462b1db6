#pragma once
#include "framework/core/Scene.h"
#include "game/progression/AdsManager.h"

namespace QV::Events {
struct ShowAd {};  // AdDialog opens
}  // namespace QV::Events

namespace QV::Meta {

// Shows videos of the game's own where the platform has none to offer, one at a time.
class VideoPlayer : public GameManager, public ICoreAdProvider {
 public:
  bool isRewardedAdAvailable() const override { return !m_IsRunning; }
  engine::Task<bool> ShowRewardAd(std::string place) override;
  void Finish(bool isWatched);  // the dialog says so

 private:
  bool m_IsRunning = false, m_IsWatched = false;
};

}  // namespace QV::Meta
