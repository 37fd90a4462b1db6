#include "game/shop/VideoPlayer.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"

namespace QV::Meta {

COMPONENT(VideoPlayer)

engine::Task<bool> VideoPlayer::ShowRewardAd(std::string place) {
  engine::logInfo("#ADS# " + place);
  m_IsRunning = true;
  m_IsWatched = false;
  m_EventAggregator->Publish(Events::ShowAd{});
  co_await engine::until([this] { return !m_IsRunning; });
  co_return m_IsWatched;
}

void VideoPlayer::Finish(bool isWatched) {
  if (std::exchange(m_IsRunning, false)) m_IsWatched = isWatched;
}

}  // namespace QV::Meta
