#pragma once

#include "lockstep/physics/Physics.h"

class Frame;

namespace ProximityHelper {
inline constexpr Fixed ROOM = 2;  // least distance of a new item from walls and other items

// Whether a wall or an item within ROOM reaches above the height `from`. For a position on a platform, pass the
// platform's height: else the platform itself would count as a wall.
bool CheckIfSomethingIsNear(Frame& f, Vec2 position, Fixed from = -1);
bool CheckIfPlayerIsNear(Frame& f, Vec2 position);  // within 15 units

// Whether a point lies within `distance` of a box, such as a car. Other shapes are never near.
inline bool IsPointNearCollider(Vec2 point, const Collider2D& collider, const Transform2D& transform, Fixed distance) {
  if (collider.shape.kind != Shape2D::BOX) return false;
  Vec2 local = rotate(point - transform.Position, -transform.Rotation);
  return fixed::abs(local.x) < distance + collider.shape.extents.x &&
         fixed::abs(local.y) < distance + collider.shape.extents.y;
}

// The same for a point at a height. It may lie up to `yLimit` above or below the box.
inline bool IsPointNearCollider(Vec2 point, Fixed h, const Collider2D& collider, const Transform2D& transform,
                                const TransformVertical& vertical, Fixed distance, Fixed yLimit) {
  return h + yLimit >= vertical.Position && h <= vertical.Top() + yLimit &&
         IsPointNearCollider(point, collider, transform, distance);
}
}  // namespace ProximityHelper
