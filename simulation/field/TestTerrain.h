#pragma once
// A small map for tests.

#include "simulation/field/GameMapData.h"

struct TestTerrain {
  static MapArea square(Fixed half) { return {{-half, -half}, {-half, half}, {half, -half}, {half, half}, {}}; }

  // A block 3 units high, a ramp that climbs to it, and a bridge that one can walk under.
  static std::unique_ptr<GameMapData> make() {
    auto map = std::make_unique<GameMapData>();
    map->Id = {7};
    map->mapAreaDefinition = square(50);
    map->setHeightAreas(
        {{.box = Shape2D::box({2, 2}), .center = {10, 0}, .fromHeight = 1, .sideHeigh = 3, .middleHeigh = 3},
         {.box = Shape2D::box({4, 2}), .center = {4, 0}, .fromHeight = 0, .sideHeigh = 3, .middleHeigh = 0},
         {.box = Shape2D::box({2, 10}), .center = {-10, 0}, .fromHeight = 4, .sideHeigh = 5, .middleHeigh = 5}});
    return map;
  }
};
