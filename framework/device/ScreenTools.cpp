/*
 * Keeps a queue of requests and, after a change, writes the front one's time-out to the engine, or
 * -2 when none is left. A request is recognised by its shared pointer, not its number, so two
 * requests for 30 seconds stay distinct.
 */
#include "framework/device/ScreenTools.h"

#include <list>

#include "engine/core/Device.h"

namespace Corvane::Core {

static std::list<std::shared_ptr<int>> s_SleepRequests;  // the time-out of each request; the first is in force

static void apply() { engine::Screen::get().sleepAfter = s_SleepRequests.empty() ? -2 : *s_SleepRequests.front(); }

static Disposable requestFor(const std::shared_ptr<int>& timeout) {
  return Disposable([timeout] {
    // A request that was never queued, or was cleared or disposed before, removes nothing and
    // leaves the setting alone.
    if (s_SleepRequests.remove(timeout) > 0) apply();
  });
}

bool ScreenTools::TrySetSleepTimeout(ScreenSleepRequest& request, int sleepTimeout, bool putToQueueIfBusy) {
  auto timeout = std::make_shared<int>(sleepTimeout);
  request = requestFor(timeout);
  bool isFree = s_SleepRequests.empty();
  if (isFree || putToQueueIfBusy) s_SleepRequests.push_back(timeout);
  apply();
  return isFree;
}

void ScreenTools::ForceSetSleepTimeout(ScreenSleepRequest& request, int sleepTimeout, bool clearQueue) {
  auto timeout = std::make_shared<int>(sleepTimeout);
  request = requestFor(timeout);
  if (clearQueue) s_SleepRequests.clear();
  s_SleepRequests.push_front(timeout);
  apply();
}

}  // namespace Corvane::Core
