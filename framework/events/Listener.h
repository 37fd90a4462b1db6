#pragma once
#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "framework/events/EventAggregator.h"

namespace Corvane::Core {

// The base class of services, menus and windows, with which they subscribe to events. The subscriptions end when
// `disposables` are cleared.
//
//   hear<LevelUp>([this](auto& level) { celebrate(level); });
//   hear(m_Modes->ModesChanged, [this] { Initialize(); });
class Listener : public engine::Component {
 public:
  ~Listener() override;
  CompositeDisposable disposables;

 protected:
  template <class Event, class Handler>
  void hear(Handler handler, std::source_location place = std::source_location::current()) {
    hear(OnEvent<Event>(), std::move(handler), place);
  }
  template <class Source, class Handler>
  void hear(Source&& source, Handler handler, std::source_location place = std::source_location::current()) {
    if constexpr (std::is_base_of_v<engine::AnyEvent, std::remove_cvref_t<Source>>) {
      auto heard = std::make_shared<engine::Subscription>(source.add(this, std::move(handler)));
      disposables.Add(Disposable([heard] { heard->end(); }));
    } else {
      source.Subscribe(this, std::move(handler), place).addTo(disposables);
    }
  }
  template <class T> EventStream<T> OnEvent() const { return m_EventAggregator->GetEvent<T>(); }

  engine::Ref<EventAggregator> m_EventAggregator;
};

}  // namespace Corvane::Core
