#include "game/shop/VideoPlayer.h"

#include "engine/core/ComponentClass.h"

namespace QV::Meta {

COMPONENT(VideoPlayer)

engine::Task<VideoPlayer::Shown> VideoPlayer::Show(Format) {
  m_IsRunning = true;
  m_IsWatched = false;
  m_EventAggregator->Publish(Events::ShowAd{});
  co_await engine::until([this] { return !m_IsRunning; });
  Shown shown;
  shown.earnedReward = m_IsWatched;
  co_return shown;
}

void VideoPlayer::Finish(bool isWatched) {
  if (std::exchange(m_IsRunning, false)) m_IsWatched = isWatched;
}

}  // namespace QV::Meta
