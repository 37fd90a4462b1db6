#pragma once
// What the text of a map says: which things stand where. finishMap() computes the rest from it.

#include "simulation/maps/MapCompiler.h"
#include "simulation/maps/MapGround.h"
#include "simulation/maps/MapText.h"

struct MapDraft {
  static constexpr Fixed SKY = 100;  // above everything

  struct Marked {
    int line;
    Vec2 position;
    std::string what;
    Fixed around = 0.1_fp;  // how near to `position` a path must lead
  };

  struct ItemPlace {
    int line;
    Spawnpoint area;
  };

  Vec2 size;  // half the map's width and depth
  std::vector<StaticCollider> colliders;
  std::vector<HeightArea> heights;
  std::vector<Terrace> terraces;
  std::vector<MapObstacle> obstacles;
  std::vector<Marked> mustReach, onGround;
  std::vector<ItemPlace> itemPlaces;
  std::array<std::vector<int>, 2> stopLines;  // lines of the map's text, one for each stop of each team's path
};

// Whether a collider on one of these layers reaches into the space that `room` and `heights` describe.
bool isBlocked(const GameMapData& map, const PlacedShape& room, Band heights, uint32_t layers);

// Gives the map its border, heights, navigation meshes, paths and hash, and returns the mistakes found.
std::vector<MapMistake> finishMap(MapDraft draft, const std::string& name, CompiledMap& map);
