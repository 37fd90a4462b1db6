#pragma once
// Where one can walk on a map, for its navigation meshes. Everything starts as open ground; what stands there is cut
// out. One can stand on platforms too: of those only the sides are cut, with gaps where a ramp comes up or another
// platform of the same height goes on.

#include "lockstep/navigation/Carving.h"
#include "lockstep/physics/Shapes.h"

// A platform, or a ramp that rises to its right.
struct Terrace {
  // GROUND: solid, and walkers can walk on its top.
  // BLOCK: like GROUND if a ramp leads up, otherwise an obstacle.
  // DECK: a bridge; walkers can walk on top and below.
  enum Kind : uint8_t { GROUND, BLOCK, DECK };

  Shape2D box;
  Vec2 center;
  Fixed rotation;
  Fixed low, high;  // of a platform, both are its height
  Kind kind = GROUND;
  int line = 0;  // in the map's text

  bool isRamp() const { return low != high; }
  bool floats() const { return kind == DECK; }
  Vec2 right() const { return rotate(Vec2::right(), rotation); }
  Vec2 up() const { return rotate(Vec2::up(), rotation); }
  bool holds(Vec2 point) const {
    return fixed::abs(dot(point - center, right())) < box.extents.x &&
           fixed::abs(dot(point - center, up())) < box.extents.y;
  }
  Vec2 topEnd() const { return center + right() * box.extents.x; }
};

// A solid thing, or an area of ground that can be closed.
struct MapObstacle {
  Shape2D shape;
  Vec2 center;
  Fixed rotation;
  int region = -1;        // walkable only while this navigation region is open; -1: never walkable
  bool isGround = false;  // true: not a solid thing, so paths may run right along its edge
};

constexpr Fixed STEP_UP = 0.4_fp;  // the highest step that one climbs without a ramp

bool leadsOnto(const Terrace& ramp, const Terrace& platform);

// `margin` is the radius of those who walk.
std::vector<NavPolygon> walkableGround(Vec2 halfSize, const std::vector<MapObstacle>& obstacles,
                                       const std::vector<Terrace>& terraces, Fixed margin);
