#pragma once
#include "framework/events/Observable.h"

namespace Corvane::Core {

// Decides after how many seconds without a touch the screen goes dark; -1: never, -2: as set in the system. Code that
// needs another time than the system's makes a request. The first request is in force; when it is disposed, the next
// one in the queue is.
struct ScreenTools {
  using ScreenSleepRequest = Disposable;

  // False: somebody else's request is in force; this one waits behind it, or is forgotten.
  static bool TrySetSleepTimeout(ScreenSleepRequest& request, int sleepTimeout, bool putToQueueIfBusy);
  static void ForceSetSleepTimeout(ScreenSleepRequest& request, int sleepTimeout, bool clearQueue);
};

}  // namespace Corvane::Core
