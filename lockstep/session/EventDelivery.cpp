#include "lockstep/session/EventDelivery.h"

Subscription EventDelivery::subscribe(int16_t id, Handler handler) {
  auto kept = std::make_shared<Handler>(std::move(handler));
  m_Handlers[id].push_back(kept);
  return kept;
}

void EventDelivery::deliver(const std::vector<RaisedEvent>& events, int32_t verifiedTick) {
  for (const RaisedEvent& event : events) {
    if (!event.synced && !m_Told.insert({event.tick, event.id, event.hash}).second) continue;
    tell(ALL, event);
    tell(event.id, event);
  }
  m_Told.erase(m_Told.begin(), m_Told.lower_bound({verifiedTick + 1, INT16_MIN, INT32_MIN}));
}

void EventDelivery::tell(int16_t listeners, const RaisedEvent& event) {
  auto found = m_Handlers.find(listeners);
  if (found == m_Handlers.end()) return;
  std::erase_if(found->second, [](auto& handler) { return handler.expired(); });
  for (size_t i = 0; i < found->second.size(); i++) {  // a handler may subscribe others
    std::shared_ptr<Handler> handler = found->second[i].lock();
    if (!handler) continue;
    try {
      (*handler)(event);
    } catch (const std::exception& failure) {
      if (log) log("A listener to event " + std::to_string(event.id) + " failed: " + failure.what());
    }
  }
}
