#pragma once
// Something that listeners are told about: `button->clicked.add(this, [this] { close(); })`. They are called in the
// order of adding. A listener that is removed, or whose owner is destroyed, isn't called any more, not even by a call
// that is under way; a listener that is added meanwhile hears the next call. What a listener throws is logged, and the
// others are called.

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Ref.h"

namespace engine {

class Component;
struct Operation;

class Subscription {
 public:
  Subscription() = default;
  void end();

 private:
  friend class AnyEvent;
  struct State {
    Handle owner;
    bool isOwned = false, isOn = true;
    bool hears() const { return isOn && (!isOwned || owner.isAlive()); }
  };
  std::weak_ptr<State> m_State;
};

// A listener from a *.template file, such as `clicked=close`: it calls an operation of a component (Operation.h).
struct Wire {
  Ref<Component> target;
  const Operation* operation = nullptr;
  std::shared_ptr<void> with;  // the operation's argument; none: the event's own argument is passed on
};

// The base of all events, whatever their arguments are: it keeps the listeners. Only the event itself knows the type of
// a listener's call.
class AnyEvent {
 public:
  bool hasListeners() const;
  void clear();
  std::vector<Wire> wires() const;
  void disconnect();  // removes the listeners that connect() added; those of add() stay

 protected:
  struct Listener : Subscription::State {
    virtual ~Listener();
    std::optional<Wire> wire;
  };
  void connect(std::shared_ptr<Listener> listener, const Wire& wire);
  static void call(const Wire& wire, const void* told);
  Subscription add(std::shared_ptr<Listener> listener, const Referable* owner);
  void tell(const std::function<void(Listener&)>& call);

 private:
  std::vector<std::shared_ptr<Listener>> m_Listeners;
};

template <class... Args> class Event : public AnyEvent {
 public:
  using Call = std::function<void(Args...)>;
  Subscription add(Call call) { return add(nullptr, std::move(call)); }
  Subscription add(const Referable* owner, Call call) {
    auto listener = std::make_shared<Hearing>();
    listener->call = std::move(call);
    return AnyEvent::add(std::move(listener), owner);
  }
  void connect(const Wire& wire) {
    auto listener = std::make_shared<Hearing>();
    listener->call = [wire](Args... args) {
      const void* told[] = {&args..., nullptr};
      AnyEvent::call(wire, told[0]);
    };
    AnyEvent::connect(std::move(listener), wire);
  }
  static const std::type_info* told() {  // type of the only argument; none, if there isn't exactly one
    if constexpr (sizeof...(Args) == 1) return (&typeid(Args), ...);
    else return nullptr;
  }
  void operator()(Args... args) {
    tell([&](Listener& listener) { static_cast<Hearing&>(listener).call(args...); });
  }

 private:
  struct Hearing : Listener {
    Call call;
  };
};

}  // namespace engine
