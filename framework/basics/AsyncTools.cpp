#include "framework/basics/AsyncTools.h"

#include <chrono>

#include "engine/core/Time.h"

namespace Corvane::Core {

engine::Task<> AsyncTools::WaitUntil(std::function<bool()> predicate, std::stop_token token) {
  std::function<bool()> isOver = [predicate = std::move(predicate), token] {
    return token.stop_requested() || predicate();
  };
  co_await engine::until(isOver);
}

engine::Task<> AsyncTools::Wait(int milliseconds, bool ignoreTimeScale, std::stop_token token) {
  auto now = ignoreTimeScale ? engine::Time::unscaledNow : engine::Time::now;
  return WaitUntil([now, end = now() + milliseconds / 1000.0] { return now() >= end; }, std::move(token));
}

engine::Task<> AsyncTools::WaitClassic(int milliseconds, std::stop_token token) {
  using Clock = std::chrono::steady_clock;
  return WaitUntil([end = Clock::now() + std::chrono::milliseconds(milliseconds)] { return Clock::now() >= end; },
                   std::move(token));
}

}  // namespace Corvane::Core
