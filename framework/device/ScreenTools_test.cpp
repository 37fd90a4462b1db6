/*
 * Takes one queue through its life: a request in force, one refused, one waiting and one forced to
 * the front, then disposes of them until the system's setting returns.
 */
#include "framework/device/ScreenTools.h"

#include <doctest/doctest.h>

#include "engine/core/Device.h"

using namespace Corvane::Core;

TEST_CASE("the first request keeps the screen on, then the next one, then the system decides") {
  ScreenTools::ScreenSleepRequest loading, waiting, forgotten, urgent;
  int& sleep = engine::Screen::get().sleepAfter;
  CHECK(ScreenTools::TrySetSleepTimeout(loading, -1, false));
  CHECK_FALSE(ScreenTools::TrySetSleepTimeout(forgotten, 5, false));
  CHECK_FALSE(ScreenTools::TrySetSleepTimeout(waiting, 30, true));
  forgotten.Dispose();
  CHECK(sleep == -1);
  ScreenTools::ForceSetSleepTimeout(urgent, 60, false);
  CHECK(sleep == 60);
  urgent.Dispose();
  // Disposing twice mustn't remove `loading`, which is in front by now.
  urgent.Dispose();
  CHECK(sleep == -1);
  loading.Dispose();
  CHECK(sleep == 30);
  waiting.Dispose();
  CHECK(sleep == -2);
}
