#include "framework/core/EventAggregator.h"

#include <mutex>
#include <stdexcept>
#include <typeindex>

#include "engine/core/ClassName.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/core/Listener.h"

namespace Corvane::Core {

COMPONENT(Listener)

const void* PublishedEvent::base(const std::type_info& type, const void* (*find)(const PublishedEvent&)) const {
  static std::mutex mutex;
  static std::map<std::pair<std::type_index, std::type_index>, std::optional<ptrdiff_t>>
      offsets;  // none: no base of it
  std::lock_guard lock(mutex);
  auto [known, isNew] = offsets.try_emplace({*m_Type, type});
  if (isNew)
    if (const void* found = find(*this))
      known->second = static_cast<const char*>(found) - static_cast<const char*>(m_Event);
  return known->second ? static_cast<const char*>(m_Event) + *known->second : nullptr;
}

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
  m_IsDisposed = true;
  m_EventsSubject.OnCompleted();
}

}  // namespace Corvane::Core
