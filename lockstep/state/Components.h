#pragma once
// The component types of a process: registered once, in an order that every participant shares, then read only.
// A type's number is its place in that order; 0 names no component.

#include <string_view>
#include <vector>

#include "lockstep/state/Record.h"

class FrameBase;

struct ComponentType {
  std::string_view name;
  uint32_t size = 0;
  bool singleton = false;  // at most one in a frame
  void (*serialize)(void* component, FrameSerializer&) = nullptr;
  void (*construct)(void* component) = nullptr;  // writes the default value
  void (*onRemoved)(FrameBase&, EntityRef, void* component) = nullptr;
};

template <class T> inline uint16_t componentId = 0;
template <class T> inline const uint16_t& componentId<const T> = componentId<T>;

class Components {
 public:
  // Runs `registerAll` once per process; callers that arrive meanwhile wait. `registerAll` also has to register
  // the components of lockstep that the game uses, for example by registerPhysicsComponents().
  static void setUp(void (*registerAll)());

  template <class T> static void add(std::string_view name, void (*onRemoved)(FrameBase&, EntityRef, void*) = nullptr) {
    static_assert(std::is_trivially_copyable_v<T> && alignof(T) <= 8);
    static_assert(listsAllFields<T>(), "FIELDS must name every field, in the order of their declaration");
    componentId<T> =
        append({name, sizeof(T), false, [](void* c, FrameSerializer& s) { serialize(*static_cast<T*>(c), s); },
                [](void* c) { new (c) T{}; }, onRemoved});
  }
  template <class T> static void addSingleton(std::string_view name) {
    add<T>(name);
    markSingleton(componentId<T>);
  }

  static int count();  // the highest number of a component type, plus 1
  static const ComponentType& type(int id);

 private:
  static uint16_t append(const ComponentType& type);
  static void markSingleton(int id);
};
