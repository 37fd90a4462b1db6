#pragma once
// Tells the outside which events frames have raised. A frame may be simulated several times, but its events are told
// once: until its tick is verified, an event is recognised by its tick, number and value hash. Events of a wrong
// prediction are told as well. Listeners that must not hear these subscribe to synced events, or use
// subscribeVerified().

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "lockstep/state/EventQueue.h"

using EventSubscription = std::shared_ptr<void>;  // ends when the last copy goes

class EventDelivery {
 public:
  using Handler = std::function<void(const RaisedEvent& event)>;

  // delivery.Subscribe<EventKilled>([](const EventKilled& event, int32_t tick) { ... })
  template <class Event, class Tell> [[nodiscard]] EventSubscription Subscribe(Tell tell) {
    return subscribe(m_Handlers[Event::KIND.id],
                     [tell](const RaisedEvent& event) { tell(event.as<Event>(), event.tick); });
  }
  // For statistics: tells each event exactly as often as it happened, once its tick is verified.
  template <class Event, class Tell> [[nodiscard]] EventSubscription subscribeVerified(Tell tell) {
    return subscribe(m_OfVerified[Event::KIND.id],
                     [tell](const RaisedEvent& event) { tell(event.as<Event>(), event.tick); });
  }
  // Hears all events, each before the handlers of its type.
  [[nodiscard]] EventSubscription subscribeAll(Handler tell) { return subscribe(m_Handlers[ALL], std::move(tell)); }

  void deliver(const std::vector<RaisedEvent>& events, int32_t verifiedTick);
  void forget() { m_Told.clear(); }  // called when a session begins, or begins again: no event counts as told yet

  // Gets the errors of handlers that fail. The other handlers still hear the event.
  std::function<void(const std::string&)> log;

 private:
  static constexpr int16_t ALL = -1;
  struct Name {
    int32_t tick;
    int16_t id;
    int32_t hash;
    auto operator<=>(const Name&) const = default;
  };
  using Handlers = std::vector<std::weak_ptr<Handler>>;
  static EventSubscription subscribe(Handlers& handlers, Handler handler);
  void tell(Handlers& handlers, const RaisedEvent& event);

  std::map<int16_t, Handlers> m_Handlers, m_OfVerified;  // by the event's kind
  std::set<Name> m_Told;
};
