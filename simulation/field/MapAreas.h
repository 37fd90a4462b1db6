#pragma once
// Shapes that say where one can play and spawn. Random points come from the random session that the caller passes.

#include <vector>

#include "lockstep/state/Record.h"

struct MapAndEnviroment;

// The playable ground: four corners, and triangles when it isn't a plain quadrangle.
struct MapArea {
  struct Triangle {
    Vec2 v1, v2, v3;
    int32_t area = 0;  // its weight when a random point is drawn
    FIELDS(v1, v2, v3, area)
  };
  Vec2 leftTop, leftBottom, rightTop, rightBottom;
  std::vector<Triangle> triangles;
  FIELDS(leftTop, leftBottom, rightTop, rightBottom, triangles)

  bool IsInside(Vec2 p) const;  // within the corners; the edge belongs to it
  Vec2 ClamToInside(Vec2 p) const;
  Vec2 GetMiddlePoint() const { return (leftTop + rightBottom) / 2; }
  // With a zone, the point lies in the circle to which the zone is about to shrink.
  Vec2 GetRandomPointInside(RandomSession& rng, const MapAndEnviroment* zone = nullptr) const;
  Vec2 GetRandomPointInsideWithMaxDistance(RandomSession& rng, Fixed& maxDistance) const;
  Vec2 GetFarthestPointInside(RandomSession& rng, const MapAndEnviroment* zone, Vec2 self, Vec2 danger) const;
  // A corner (0 to 3) and the directions of the two sides that meet there. `line` swaps the two directions.
  void GetGridValues(int index, bool line, Vec2& start, Vec2& firstDir, Vec2& secondDir) const;
};

// A turned rectangle.
struct Spawnpoint {
  Vec2 center;
  Fixed rotation;
  Vec2 size;  // half extents
  Fixed height;
  int32_t modeInfos = 0;
  FIELDS(center, rotation, size, height, modeInfos)

  bool IsInside(Vec2 position) const;
  Vec2 GetRamdomInside(RandomSession& rng) const;
};

struct Circle {
  Vec2 center;
  Fixed radius, hDown, hTop;
  FIELDS(center, radius, hDown, hTop)

  bool IsInside(Fixed distanceSqrt, Fixed h) const { return distanceSqrt < radius * radius && hDown <= h && h <= hTop; }
};

Vec2 NearestPointToLineSegment(Vec2 from, Vec2 direction, Vec2 pos);
