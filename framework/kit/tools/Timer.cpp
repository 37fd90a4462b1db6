/*
 * Keeps callbacks in one list sorted by due time and runs those that are due in each frame. The
 * component that holds the list is created at the first use.
 */
#include "framework/kit/tools/Timer.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"

namespace Corvane::Core {

COMPONENT(Timer)

static Timer& instance() {
  // The reference turns empty when its engine is gone, so the next engine gets a new timer.
  static engine::Ref<Timer> instance;
  if (!instance) {
    engine::Object& timers = engine::Object::create("Timers");
    engine::Engine::current().scenes.keep(timers);
    instance = timers.add<Timer>();
  }
  return *instance;
}

void Timer::In(float inTime, std::function<void()> toInvoke, const engine::Object* parentObject) {
  if (!parentObject) return engine::logError("Timer try call timer for object in NULL parent object");
  auto& all = instance().m_Scheduled;
  double due = engine::Time::now() + inTime;
  // Searching for the upper bound puts a new item behind those due at the same time, so they run
  // in the order of their calls.
  auto place = std::upper_bound(all.begin(), all.end(), due,
                                [](double due, const ScheduledItem& item) { return due < item.invokeIn; });
  all.insert(place, {due, &parentObject->scene(), std::move(toInvoke)});
}

void Timer::In(float inTime, std::function<void()> toInvoke) { In(inTime, std::move(toInvoke), &instance().object()); }

void Timer::onFrame() {
  while (!m_Scheduled.empty() && m_Scheduled[0].invokeIn <= engine::Time::now()) {
    // The item leaves the list before its callback runs, as the callback may schedule more and so
    // move the list's items.
    ScheduledItem item = std::move(m_Scheduled[0]);
    m_Scheduled.erase(m_Scheduled.begin());
    if (item.scene) item.callback();
  }
}

}  // namespace Corvane::Core
