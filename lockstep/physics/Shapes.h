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
  Vec2 center, extents;
  Vec2 right, up;  // the sides of a box

  PlacedShape(const Shape2D& shape, Vec2 position, Fixed rotation);
  Vec2 reach() const;  // half the size of the upright box around it
};

struct Contact {
  Vec2 normal;  // from the first to the second
  Fixed depth;
  Vec2 point;
};

// Shapes that only touch don't meet.
std::optional<Contact> meet(const PlacedShape& a, const PlacedShape& b);

// How far a ray goes until it meets the shape; 0 when it starts inside. `direction` is a unit vector.
std::optional<Fixed> rayDistance(Vec2 from, Vec2 direction, const PlacedShape& shape);
