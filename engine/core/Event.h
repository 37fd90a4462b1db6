#pragma once
// Something that listeners are told about: `button->clicked.add(this, [this] { close(); })`. They are called in the
// order of adding. One that is removed, or whose owner is destroyed, isn't called any more, not even by a call that is
// under way; one that is added meanwhile hears the next. What one throws is logged, and the others are called.

#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Log.h"
#include "engine/core/Ref.h"

namespace engine {

class Subscription {
 public:
  Subscription() = default;
  explicit Subscription(std::weak_ptr<bool> isOn) : m_IsOn(std::move(isOn)) {}
  void end() {
    if (auto isOn = m_IsOn.lock()) *isOn = false;
  }

 private:
  std::weak_ptr<bool> m_IsOn;
};

template <class... Args> class Event {
 public:
  Subscription add(std::function<void(Args...)> listener) { return add(Handle(), false, std::move(listener)); }
  Subscription add(const Referable* owner, std::function<void(Args...)> listener) {
    return add(Handle(owner), true, std::move(listener));
  }
  void clear() {
    for (auto& listener : m_Listeners) listener->isOn = false;
    m_Listeners.clear();
  }
  bool hasListeners() const {
    return std::any_of(m_Listeners.begin(), m_Listeners.end(), [](auto& listener) { return listener->hears(); });
  }

  void operator()(Args... args) {
    std::erase_if(m_Listeners, [](auto& listener) { return !listener->hears(); });
    auto present = m_Listeners;  // a listener may add others, or destroy this
    for (auto& listener : present)
      if (listener->hears()) try {
          listener->call(args...);
        } catch (...) {
          logCaught("a listener");
        }
  }

 private:
  struct Listener {
    std::function<void(Args...)> call;
    Handle owner;
    bool isOwned, isOn = true;
    bool hears() const { return isOn && (!isOwned || owner.isAlive()); }
  };
  Subscription add(Handle owner, bool isOwned, std::function<void(Args...)> call) {
    auto listener = std::make_shared<Listener>(Listener{std::move(call), owner, isOwned});
    m_Listeners.push_back(listener);
    return Subscription(std::shared_ptr<bool>(listener, &listener->isOn));
  }
  std::vector<std::shared_ptr<Listener>> m_Listeners;
};

}  // namespace engine
