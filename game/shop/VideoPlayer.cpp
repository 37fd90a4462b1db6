/*
 * Asks for a video by publishing an event, then waits until finish reports the outcome or a minute
 * has passed.
 */
#include "game/shop/VideoPlayer.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"

namespace QV::Meta {

COMPONENT(VideoPlayer)

engine::Task<VideoPlayer::Shown> VideoPlayer::Show(Format) {
  m_IsRunning = true;
  m_IsWatched = false;
  m_EventAggregator->Publish(Events::ShowAd{});
  constexpr double LONGEST = 60;  // seconds, in case AdDialog didn't open
  const double latest = engine::Time::unscaledNow() + LONGEST;
  co_await engine::until([&] { return !m_IsRunning || engine::Time::unscaledNow() > latest; });
  m_IsRunning = false;
  Shown shown;
  shown.earnedReward = m_IsWatched;
  co_return shown;
}

void VideoPlayer::finish(bool isWatched) {
  // Only the first call during a show counts; one after the timeout changes nothing.
  if (std::exchange(m_IsRunning, false)) m_IsWatched = isWatched;
}

}  // namespace QV::Meta
