#pragma once
// Places of a map where nobody can be hit. Shots fly level: whoever stands above every shot that could be fired at him
// is safe there for ever, and needn't play.

#include "simulation/field/GameMapData.h"

struct Refuge {
  Vec2 at;
  Fixed high;  // height of the player's feet
};
std::vector<Refuge> refugesOn(const Assets& assets, const GameMapData& map);
