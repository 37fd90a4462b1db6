#pragma once
// What a frame tells the outside while it is simulated. An event is a record of values; nothing in the state depends on
// it. Synced events are raised on verified frames only; the others on every simulated frame. Whoever delivers events
// must not tell them twice if a frame is simulated again: tick, number and value hash show whether it is the same
// event.

#include <cstddef>
#include <vector>

#include "lockstep/state/Record.h"

struct RaisedEvent {
  int32_t tick;
  int16_t id;
  bool synced;
  int32_t hash;
  alignas(8) std::array<std::byte, 136> value;  // the event's record

  template <class Event> const Event& as() const { return *reinterpret_cast<const Event*>(value.data()); }
};

// An event record names its kind: `static constexpr EventKind KIND{12, SYNCED, 89};`
struct EventKind {
  int16_t id;
  bool synced;
  int32_t hashSeed;
};
inline constexpr bool SYNCED = true, EVERY_FRAME = false;

// A hash of the fields that FIELDS names, in its order. Events that differ only in other fields count as the same.
template <Record Event> constexpr int32_t eventHash(const Event& event) {
  return event.withFields([](const auto&... fields) {
    int32_t h = Event::KIND.hashSeed;
    ((h = h * 31 + valueHash(fields)), ...);
    return h;
  });
}

class EventQueue {
 public:
  template <class Event> void add(int32_t tick, const Event& event) {
    static_assert(std::is_trivially_copyable_v<Event> && sizeof(Event) <= sizeof(RaisedEvent::value));
    RaisedEvent& raised =
        m_Events.emplace_back(RaisedEvent{tick, Event::KIND.id, Event::KIND.synced, eventHash(event), {}});
    std::memcpy(raised.value.data(), &event, sizeof event);
  }
  std::vector<RaisedEvent> take() { return std::exchange(m_Events, {}); }

 private:
  std::vector<RaisedEvent> m_Events;
};
