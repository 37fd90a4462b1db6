#pragma once
// Spreads work that a loading screen hides, such as loading a match, over many frames: each gives it a few
// milliseconds.
//
//   LoadingShare share;
//   for (const Thing& thing : things) {
//     make(thing);
//     co_await share.pause();
//   }

#include <chrono>

#include "engine/core/Task.h"

namespace QV::Game {

class LoadingShare {
 public:
  // Waits for the next frame if this one's share is used up; else goes on at once.
  engine::Routine pause() {
    if (Clock::now() - m_Begin <= LONGEST_IN_A_PICTURE) co_return;
    co_await engine::nextFrame();
    m_Begin = Clock::now();
  }

 private:
  using Clock = std::chrono::steady_clock;
  static constexpr std::chrono::milliseconds LONGEST_IN_A_PICTURE{5};

  Clock::time_point m_Begin = Clock::now();
};

}  // namespace QV::Game
