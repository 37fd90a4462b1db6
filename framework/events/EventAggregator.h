#pragma once
// The one event bus of the program. Any object can be an event, and its class is its type. Whoever subscribes to a
// class also hears the events of the classes derived from it, if they are PolymorphicEvents:
//
//   m_EventAggregator->Publish(HeroSelected{hero});
//   hear<HeroSelected>([this](auto& event) { show(event.hero); });  // in classes derived from Listener
//
// Publish returns after all subscribers were called. If one throws, the error is logged, and the subscribers after it
// don't get this event.

#include "framework/events/Observable.h"
#include "framework/events/PolymorphicEvent.h"

namespace Corvane::Core {

// An event of any class.
class PublishedEvent {
 public:
  template <class T> explicit PublishedEvent(const T& event) : m_Event(&event), m_Type(&typeid(event)) {
    if constexpr (std::is_base_of_v<PolymorphicEvent, T>) m_Polymorphic = &event;
  }
  const std::type_info& type() const { return *m_Type; }

  template <class T> const T* as() const {  // null: the event is no T
    if constexpr (std::is_class_v<T>)
      if (m_Polymorphic) return dynamic_cast<const T*>(m_Polymorphic);
    return *m_Type == typeid(T) ? static_cast<const T*>(m_Event) : nullptr;
  }

 private:
  const void* m_Event;
  const std::type_info* m_Type;
  const PolymorphicEvent* m_Polymorphic = nullptr;
};

template <class T> class EventStream;

class EventAggregator : public engine::Referable {
 public:
  template <class T> void Publish(const T& event) { publish(PublishedEvent(event)); }

  template <class T> EventStream<T> GetEvent(std::function<bool(const T&)> predicate = nullptr) {
    return EventStream<T>(*this, std::move(predicate));
  }
  template <class T, class Handler> Disposable Subscribe(const engine::Referable* owner, Handler handler,
                                                         std::source_location place = std::source_location::current()) {
    return GetEvent<T>().Subscribe(owner, std::move(handler), place);
  }

  // The stream of all events, for code that tells them apart itself. If a subscriber throws, OnNext throws the same
  // error.
  void OnNext(const PublishedEvent& event);
  void OnError(std::exception_ptr error) { m_EventsSubject.OnError(error); }
  void OnCompleted() { m_EventsSubject.OnCompleted(); }
  Disposable Subscribe(std::function<void(const PublishedEvent&)> observer) {
    return m_EventsSubject.Subscribe(std::move(observer));
  }
  void Dispose();

 private:
  template <class T> friend class EventStream;
  using Filter = std::function<const void*(const PublishedEvent&)>;  // returns null for events of other streams
  void publish(const PublishedEvent& event);
  // Not a template, because hundreds of places subscribe, and each would compile its own copy.
  Disposable subscribe(const engine::Referable* owner, std::source_location place, Filter filter,
                       std::function<void(const void*)> handler);

  Subject<const PublishedEvent> m_EventsSubject;
  bool m_IsDisposed = false;
};

// The events of one class. A predicate that throws ends its subscription.
template <class T> class EventStream {
 public:
  EventStream(EventAggregator& bus, std::function<bool(const T&)> predicate)
      : m_Bus(bus), m_Filter([predicate = std::move(predicate)](const PublishedEvent& published) -> const void* {
          const T* event = published.as<T>();
          return event && (!predicate || predicate(*event)) ? event : nullptr;
        }) {}

  template <class Handler> Disposable Subscribe(Handler handler) { return Subscribe(&m_Bus, std::move(handler)); }
  // The handler isn't called any more when its owner is gone.
  template <class Handler> Disposable Subscribe(const engine::Referable* owner, Handler handler,
                                                std::source_location place = std::source_location::current()) {
    return m_Bus.subscribe(owner, place, m_Filter, [handler = std::move(handler)](const void* event) mutable {
      handler(*static_cast<const T*>(event));
    });
  }

 private:
  EventAggregator& m_Bus;
  EventAggregator::Filter m_Filter;
};

}  // namespace Corvane::Core
