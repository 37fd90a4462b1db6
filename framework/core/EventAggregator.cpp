#include "framework/core/EventAggregator.h"

#include <cxxabi.h>

#include <mutex>
#include <stdexcept>
#include <typeindex>

#include "engine/core/ClassName.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/core/Listener.h"

namespace Corvane::Core {

COMPONENT(Listener)

// Most events have no base, which the class of their type_info tells at once.
static bool hasBase(const std::type_info& type) {
  return typeid(type) == typeid(abi::__si_class_type_info) || typeid(type) == typeid(abi::__vmi_class_type_info);
}

const void* PublishedEvent::base(const std::type_info& type, const void* (*find)(const PublishedEvent&)) const {
  if (!hasBase(*m_Type)) return nullptr;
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
