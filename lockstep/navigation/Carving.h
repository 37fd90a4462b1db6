#pragma once
// Makes the polygons of a mesh from simple shapes: add ground, remove what stands on it, and mark the places that can
// be opened and closed during a match.
//
//   Carving ground;
//   ground.add(boxShape({0, 0}, {50, 30}));
//   ground.remove(boxShape(wall.center, wall.halfExtents, wall.rotation, AGENT_RADIUS));
//   ground.mark(circleShape(barrel.position, barrel.radius, AGENT_RADIUS), barrel.region);
//   NavMesh mesh(ground.polygons());

#include "lockstep/navigation/NavMesh.h"

using Shape = std::vector<Vec2>;  // convex, counter-clockwise

// Both shapes grow by `margin` on all sides, so that an agent of that radius passes round them. Corners stay sharp:
// paths get a little longer by it, but rounded corners would take twice as many polygons.
Shape boxShape(Vec2 center, Vec2 halfExtents, Fixed rotation = 0, Fixed margin = 0);
Shape circleShape(Vec2 center, Fixed radius, Fixed margin = 0);

class Carving {
 public:
  void add(Shape shape) { m_Polygons.push_back({std::move(shape)}); }  // must not overlap ground that was added before
  void remove(const Shape& shape) { cut(shape, {}); }
  void mark(const Shape& shape, int region) { cut(shape, region); }

  std::vector<NavPolygon> polygons() const;  // as few as possible

 private:
  void cut(const Shape& shape, std::optional<int> region);

  std::vector<NavPolygon> m_Polygons;
};
