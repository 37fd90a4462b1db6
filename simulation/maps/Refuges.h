#pragma once
// Places of a map where nobody can be hit. Shots fly level: whoever stands higher than they fly over all ground from
// which one could shoot at him is safe there for ever, and needn't play.

#include "simulation/field/GameMapData.h"

struct Refuge {
  Vec2 at;
  Fixed high;  // of his feet
};
std::vector<Refuge> refugesOn(const Assets& assets, const GameMapData& map);
