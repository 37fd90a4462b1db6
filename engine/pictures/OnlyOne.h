#pragma once
#include "engine/core/ClassName.h"
#include "engine/core/Engine.h"

namespace engine {

// The running engine's only T, a component: made when it is first asked for, and gone with the engine.
template <class T> T& onlyOne() {
  static Ref<T> known;
  if (!known) {
    Object& object = Object::create(shortName(className(typeid(T))));
    Engine::current().scenes.keep(object);
    known = object.add<T>();
  }
  return *known;
}

}  // namespace engine
