#pragma once
// Spreads work that a loading screen hides, such as loading a match, over many frames: each gives it a few
// milliseconds or, in a repeatable run (ScriptedRun.h), a fixed number of things.
//
//   LoadingShare share;
//   for (const Thing& thing : things) {
//     make(thing);
//     co_await share.pause();
//   }

#include <chrono>

#include "engine/core/ScriptedRun.h"

namespace QV::Game {

class LoadingShare {
 public:
  // Waits for the next frame if this one's share is used up; else goes on at once.
  engine::Routine pause() {
    m_Made++;
    const bool isUsedUp = engine::ScriptedRun::isRepeatable ? m_Made % MOST_IN_A_PICTURE == 0
                                                            : Clock::now() - m_Begin > LONGEST_IN_A_PICTURE;
    if (!isUsedUp) co_return;
    co_await engine::nextFrame();
    m_Begin = Clock::now();
  }

 private:
  using Clock = std::chrono::steady_clock;
  static constexpr std::chrono::milliseconds LONGEST_IN_A_PICTURE{5};
  static constexpr int MOST_IN_A_PICTURE = 30;  // they take about as long

  Clock::time_point m_Begin = Clock::now();
  int m_Made = 0;
};

}  // namespace QV::Game
