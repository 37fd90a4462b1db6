#pragma once
#include "framework/events/Observable.h"

namespace Corvane::Core {

// Who keeps the screen on. Each wish is a request: the first one is in force, and disposing it lets the next one have
// its way, or the system, when there is none. Time-outs are seconds without a touch; -1: never, -2: as the system is
// set.
struct ScreenTools {
  using ScreenSleepRequest = Disposable;

  // False: somebody else's request is in force; this one waits behind it, or is forgotten.
  static bool TrySetSleepTimeout(ScreenSleepRequest& request, int sleepTimeout, bool putToQueueIfBusy);
  static void ForceSetSleepTimeout(ScreenSleepRequest& request, int sleepTimeout, bool clearQueue);
};

}  // namespace Corvane::Core
