/*
 * Finds the size of things among the frame's assets by path, falling back on one shared default
 * instead of null.
 */
#include "simulation/model/GameObjects.h"

#include "simulation/model/Frame.h"

const DynamicGameobjectDefinition& gameObject(const Frame& f, std::string_view path) {
  // Static, because callers get a reference to it.
  static const DynamicGameobjectDefinition plain;
  auto* found = f.assets.find<DynamicGameobjectDefinition>(path);
  return found ? *found : plain;
}

const DynamicGameobjectDefinition& characterDefinition(const Frame& f) {
  return gameObject(f, "Resources/DB/Player/PlayerCharacterConfig");
}
