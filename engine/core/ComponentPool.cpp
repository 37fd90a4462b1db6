/*
 * Hands out idle components from the front of a queue and takes them back at its end, making new
 * ones only when no living one is idle.
 */
#include "engine/core/ComponentPool.h"

#include <stdexcept>

namespace engine {

Component* ComponentPool::Rent() {
  Component* instance = nullptr;
  while (!instance && !m_Idle.empty()) {
    instance = m_Idle.front().get();
    m_Idle.pop_front();
  }
  if (!instance) instance = CreateInstance();
  if (instance) OnBeforeRent(instance);
  return instance;
}

void ComponentPool::Return(Component* instance) {
  if (!instance) throw std::invalid_argument("nothing was given back to a pool");
  OnBeforeReturn(instance);
  m_Idle.push_back(instance);
}

Task<> ComponentPool::PreloadAsync(int count, int perFrame) {
  // Each preload remembers its own number. A later PreloadAsync() or cancelPreload() raises
  // m_Preload, so an earlier one ends when it next wakes.
  int preload = ++m_Preload;
  while (idleCount() < count) {
    co_await nextFrame();
    if (preload != m_Preload) co_return;
    for (int i = 0; i < perFrame && idleCount() < count; i++) {
      Component* instance = CreateInstance();
      if (!instance) co_return;
      Return(instance);
    }
  }
}

void ComponentPool::Clear() { Shrink(0); }

void ComponentPool::Shrink(int count) {
  while (idleCount() > count) {
    if (Component* instance = m_Idle.back().get()) OnClear(instance);
    m_Idle.pop_back();
  }
}

}  // namespace engine
