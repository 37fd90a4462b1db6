#pragma once
// Keeps components that are used again instead of made anew: the one that was given back first is handed out first. A
// derived class says how an instance is made, and what happens to it when it goes out and comes back.

#include <deque>

#include "engine/core/Object.h"
#include "engine/core/Task.h"

namespace engine {

class ComponentPool : public Referable {
 public:
  virtual Component* Rent();                 // null if no instance can be made
  virtual void Return(Component* instance);  // throws std::invalid_argument for null
  int idleCount() const { return int(m_Idle.size()); }

  // Makes `perFrame` instances in each frame, until `count` are idle. Each new one goes through Return(), like one that
  // comes back.
  Task<> PreloadAsync(int count, int perFrame);
  void cancelPreload() { m_Preload++; }
  void Clear();            // calls OnClear for all that are idle
  void Shrink(int count);  // destroys idle instances until only `count` are left

 protected:
  virtual Component* CreateInstance() = 0;
  virtual void OnBeforeRent(Component* instance) { instance->object().setActive(true); }
  virtual void OnBeforeReturn(Component* instance) { instance->object().setActive(false); }
  virtual void OnClear(Component* instance) { instance->object().destroy(); }

 private:
  std::deque<Ref<Component>> m_Idle;  // other code may destroy idle instances; Rent skips those
  int m_Preload = 0;
};

}  // namespace engine
