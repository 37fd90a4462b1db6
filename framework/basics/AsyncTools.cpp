/*
 * Every wait here ends up in WaitUntil, which finishes when its condition holds or the
 * cancellation is set. The timed waits fix their end when they are called and compare a clock with
 * it.
 */
#include "framework/basics/AsyncTools.h"

#include <chrono>

#include "engine/core/Time.h"

namespace Corvane::Core {

engine::Task<> AsyncTools::WaitUntil(std::function<bool()> predicate, Cancellation cancellation) {
  std::function<bool()> isOver = [predicate = std::move(predicate), cancellation] {
    // Cancellation is asked first, so the predicate isn't called any more once it is set.
    return cancellation.isCancelled() || predicate();
  };
  co_await engine::until(isOver);
}

engine::Task<> AsyncTools::Wait(int milliseconds, bool ignoreTimeScale, Cancellation cancellation) {
  auto now = ignoreTimeScale ? engine::Time::unscaledNow : engine::Time::now;
  // Dividing by 1000.0 keeps fractions: 300 milliseconds become 0.3 seconds, not 0.
  return WaitUntil([now, end = now() + milliseconds / 1000.0] { return now() >= end; }, std::move(cancellation));
}

engine::Task<> AsyncTools::WaitClassic(int milliseconds, Cancellation cancellation) {
  using Clock = std::chrono::steady_clock;
  return WaitUntil([end = Clock::now() + std::chrono::milliseconds(milliseconds)] { return Clock::now() >= end; },
                   std::move(cancellation));
}

}  // namespace Corvane::Core
