#pragma once
// For what is made while a cover hides it: some time of each picture, and the rest in the next ones.
//
//   LoadingShare share;
//   for (const Thing& thing : things) {
//     make(thing);
//     if (!share.isUsedUp()) continue;
//     co_await nextFrame();
//     share = {};
//   }

#include <chrono>

namespace QV::Game {

class LoadingShare {
 public:
  bool isUsedUp() const { return Clock::now() - m_Begin > MOST; }

 private:
  using Clock = std::chrono::steady_clock;
  static constexpr std::chrono::milliseconds MOST{5};

  Clock::time_point m_Begin = Clock::now();
};

}  // namespace QV::Game
