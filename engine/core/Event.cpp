#include "engine/core/Event.h"

#include "engine/core/Log.h"
#include "engine/core/Operation.h"

namespace engine {

static void forgetGone(auto& listeners) {
  std::erase_if(listeners, [](auto& listener) { return !listener->hears(); });
}

void Subscription::end() {
  if (auto state = m_State.lock()) state->isOn = false;
}

AnyEvent::Listener::~Listener() = default;

bool AnyEvent::hasListeners() const {
  return std::any_of(m_Listeners.begin(), m_Listeners.end(), [](auto& listener) { return listener->hears(); });
}

void AnyEvent::clear() {
  for (auto& listener : m_Listeners) listener->isOn = false;
  m_Listeners.clear();
}

Subscription AnyEvent::add(std::shared_ptr<Listener> listener, const Referable* owner) {
  listener->owner = Handle(owner);
  listener->isOwned = owner;
  Subscription subscription;
  subscription.m_State = listener;
  // Listeners that are gone are removed here, too, not only in tell(): some events hardly ever happen.
  if (m_Listeners.size() == m_Listeners.capacity()) forgetGone(m_Listeners);
  m_Listeners.push_back(std::move(listener));
  return subscription;
}

void AnyEvent::connect(std::shared_ptr<Listener> listener, const Wire& wire) {
  listener->wire = wire;
  add(std::move(listener), wire.target);
}

std::vector<Wire> AnyEvent::wires() const {
  std::vector<Wire> all;
  for (auto& listener : m_Listeners)
    if (listener->wire && listener->hears()) all.push_back(*listener->wire);
  return all;
}

void AnyEvent::disconnect() {
  for (auto& listener : m_Listeners)
    if (listener->wire) listener->isOn = false;
}

void AnyEvent::call(const Wire& wire, const void* told) {
  wire.operation->call(*wire.target, wire.with ? wire.with.get() : told);
}

void AnyEvent::tell(const std::function<void(Listener&)>& call) {
  forgetGone(m_Listeners);
  auto present = m_Listeners;  // a listener may add others, or destroy this event
  for (auto& listener : present)
    if (listener->hears()) try {
        call(*listener);
      } catch (...) {
        logCaught("a listener");
      }
}

}  // namespace engine
