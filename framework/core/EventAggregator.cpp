/*
 * Passes events on to a subject until Dispose ends it. OnNext lets exceptions through to its
 * caller, while publish logs them, even the one that OnNext throws after disposal.
 */
#include "framework/core/EventAggregator.h"

#include <stdexcept>

#include "engine/core/ClassName.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/core/Listener.h"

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

void EventAggregator::Dispose() {
  // Set first, so that whoever publishes in answer to the completion is already refused.
  m_IsDisposed = true;
  m_EventsSubject.OnCompleted();
}

}  // namespace Corvane::Core
