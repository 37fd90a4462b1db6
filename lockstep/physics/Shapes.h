#pragma once
// Circles and turned boxes on the ground plane, and how they meet.

#include "lockstep/state/Record.h"

struct Shape2D {
  enum Kind : uint8_t { CIRCLE, BOX };

  Kind kind = CIRCLE;
  Vec2 extents;  // half the size; of a circle both are the radius
  FIELDS(kind, extents)

  static constexpr Shape2D circle(Fixed radius) { return {CIRCLE, {radius, radius}}; }
  static constexpr Shape2D box(Vec2 halfSize) { return {BOX, halfSize}; }
  constexpr Fixed radius() const { return extents.x; }
};

// A shape at its place, ready for many tests.
struct PlacedShape {
  Shape2D::Kind kind;
  bool upright;  // its sides are parallel to the axes
  Vec2 center, extents;
  Vec2 right, up;  // the directions of a box's sides
  Vec2 reach;      // half the size of the upright box around it

  PlacedShape(const Shape2D& shape, Vec2 position, Fixed rotation);

  Vec2 toLocal(Vec2 v) const { return upright ? v : Vec2{dot(v, right), dot(v, up)}; }
  Vec2 toWorld(Vec2 v) const { return upright ? v : right * v.x + up * v.y; }
  bool isNear(const PlacedShape& other, Fixed skin = 0) const {
    return fixed::abs(center.x - other.center.x) < reach.x + other.reach.x + skin &&
           fixed::abs(center.y - other.center.y) < reach.y + other.reach.y + skin;
  }
};

struct Contact {
  Vec2 normal;  // from the first shape to the second
  Fixed depth;  // below 0: they are apart, but not farther than the skin
  Vec2 point;
};

// Shapes that only touch don't meet. With a skin, shapes also meet if the gap between them is smaller than the skin.
std::optional<Contact> meet(const PlacedShape& a, const PlacedShape& b, Fixed skin = 0);

// How far a ray goes until it meets the shape; 0 when it starts inside. `direction` is a unit vector.
std::optional<Fixed> rayDistance(Vec2 from, Vec2 direction, const PlacedShape& shape);
