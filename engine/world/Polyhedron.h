#pragma once
// Closed bodies of flat faces, from which all meshes are put together. Shapes are made around 0,0,0. Their points may
// be moved freely afterwards, since normals are computed at the end.

#include <array>
#include <cstdint>
#include <vector>

#include "engine/core/Vector.h"

namespace engine {

struct Polyhedron {
  std::vector<Vector3> points;
  std::vector<std::array<uint32_t, 3>> triangles;  // clockwise, seen from outside

  static Polyhedron box(Vector3 size, float bevel);
  // A profile turned about the y axis, from one end to the other: x is the distance from the axis.
  static Polyhedron lathe(const std::vector<Vector2>& profile, int sides);
  // An outline in the x-y plane, with a thickness along z. Every point of it must be visible from its middle.
  static Polyhedron slab(const std::vector<Vector2>& outline, float thickness, float bevel);

  float volume() const;
  void turnOutside();  // makes all faces look outward, also after a mirroring

  // A point as one face sees it: faces that meet smoothly share their normal there, those at an edge don't.
  struct Corner {
    uint32_t point;
    Vector3 normal;
    Vector3 away;  // points away from the body; the same for all faces that meet there
  };
  struct Corners {
    std::vector<Corner> corners;
    std::vector<std::array<uint32_t, 3>> triangles;
  };
  Corners corners(float edgeDegrees) const;  // an edge is sharp if its faces' normals differ by more than edgeDegrees
};

}  // namespace engine
