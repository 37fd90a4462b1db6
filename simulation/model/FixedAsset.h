#pragma once

#include "lockstep/state/Assets.h"
#include "simulation/model/Frame.h"

// An asset that every match has under its class's own number: assetOf<HeroConfigs>(f). If it is missing, rules get an
// empty one.
template <class T> const T& assetOf(const Frame& f) {
  static const T empty{};
  const T* found = f.assets.find<T>(T::ID);
  return found ? *found : empty;
}
