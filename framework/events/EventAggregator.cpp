/*
 * Carries all events through one subject. Publish() wraps an event and sends it on, logging what a
 * subscriber throws; subscribe() turns a typed stream's filter and handler into an observer of
 * that subject.
 */
#include "framework/events/EventAggregator.h"

#include <stdexcept>

#include "engine/core/ClassName.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/events/Listener.h"

namespace Corvane::Core {

COMPONENT(Listener)

void EventAggregator::OnNext(const PublishedEvent& event) {
  if (m_IsDisposed) throw std::logic_error("the event bus is disposed");
  m_EventsSubject.OnNext(event);
}

void EventAggregator::publish(const PublishedEvent& event) {
  try {
    OnNext(event);
  } catch (...) {
    engine::logCaught("publishing " + engine::className(event.type()));
  }
}

Disposable EventAggregator::subscribe(const engine::Referable* owner, std::source_location place, Filter filter,
                                      std::function<void(const void*)> handler) {
  // The observer needs its own Disposable, which exists only once Subscribe() has returned, so
  // both share this pointer.
  auto subscription = std::make_shared<Disposable>();
  return *subscription = Subscribe([wrapper = NullSafeWrapper(owner, place), filter = std::move(filter),
                                    handler = std::move(handler), subscription](const PublishedEvent& published) {
    const void* event = nullptr;
    try {
      event = filter(published);
    } catch (...) {
      // Ended before the error goes on to publish(), so that the predicate isn't asked again for
      // later events.
      subscription->Dispose();
      throw;
    }
    // The owner is checked after the filter: a lost owner is reported only for events that it
    // would have heard.
    if (event && wrapper.isAlive(*subscription)) handler(event);
  });
}

void EventAggregator::Dispose() {
  m_IsDisposed = true;
  m_EventsSubject.OnCompleted();
}

}  // namespace Corvane::Core
