#include "lockstep/session/EventDelivery.h"

EventSubscription EventDelivery::subscribe(Handlers& handlers, Handler handler) {
  auto kept = std::make_shared<Handler>(std::move(handler));
  handlers.push_back(kept);
  return kept;
}

void EventDelivery::deliver(const std::vector<RaisedEvent>& events, int32_t verifiedTick) {
  for (const RaisedEvent& event : events) {
    if (event.synced || m_Told.insert({event.tick, event.id, event.hash}).second) {
      tell(m_Handlers[ALL], event);
      tell(m_Handlers[event.id], event);
    }
    if (event.tick <= verifiedTick) tell(m_OfVerified[event.id], event);  // later ticks are only predicted
  }
  m_Told.erase(m_Told.begin(), m_Told.lower_bound({verifiedTick + 1, INT16_MIN, INT32_MIN}));
}

void EventDelivery::tell(Handlers& handlers, const RaisedEvent& event) {
  std::erase_if(handlers, [](auto& handler) { return handler.expired(); });
  for (size_t i = 0; i < handlers.size(); i++) {  // by index, as a handler may subscribe another one
    std::shared_ptr<Handler> handler = handlers[i].lock();
    if (!handler) continue;
    try {
      (*handler)(event);
    } catch (const std::exception& failure) {
      if (log) log("A listener to event " + std::to_string(event.id) + " failed: " + failure.what());
    }
  }
}
