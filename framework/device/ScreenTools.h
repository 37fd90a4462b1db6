#pragma once
#include "framework/events/Observable.h"

namespace Corvane::Core {

// Decides how long the screen stays on without a touch: seconds; -1: for ever, -2: as the system is set. Whoever wants
// something else than the system holds a request. The first request is in force; once it is disposed, the next one is.
struct ScreenTools {
  using ScreenSleepRequest = Disposable;

  // False: somebody else's request is in force; this one waits behind it, or is forgotten.
  static bool TrySetSleepTimeout(ScreenSleepRequest& request, int sleepTimeout, bool putToQueueIfBusy);
  static void ForceSetSleepTimeout(ScreenSleepRequest& request, int sleepTimeout, bool clearQueue);
};

}  // namespace Corvane::Core
