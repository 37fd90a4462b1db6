#include "lockstep/physics/Shapes.h"

PlacedShape::PlacedShape(const Shape2D& shape, Vec2 position, Fixed rotation) : kind(shape.kind), center(position), extents(shape.extents), right{1, 0}, up{0, 1} {
  if (kind == Shape2D::CIRCLE || rotation == 0) return;
  right = rotate({1, 0}, rotation);
  up = {-right.y, right.x};
}

static Fixed reachAlong(const PlacedShape& shape, Vec2 axis) {
  if (shape.kind == Shape2D::CIRCLE) return shape.extents.x;
  return fixed::abs(dot(shape.right, axis)) * shape.extents.x + fixed::abs(dot(shape.up, axis)) * shape.extents.y;
}

Vec2 PlacedShape::reach() const { return {reachAlong(*this, {1, 0}), reachAlong(*this, {0, 1})}; }

static std::optional<Contact> circles(const PlacedShape& a, const PlacedShape& b) {
  Vec2 way = b.center - a.center;
  Fixed limit = a.extents.x + b.extents.x;
  // On raw values: squares of short ways would otherwise round to nothing.
  if (way.x.raw * way.x.raw + way.y.raw * way.y.raw >= limit.raw * limit.raw) return std::nullopt;
  Fixed length = way.length();
  Vec2 normal = length == 0 ? Vec2{1, 0} : way / length;
  return Contact{normal, limit - length, a.center + normal * a.extents.x};
}

static std::optional<Contact> boxAndCircle(const PlacedShape& box, const PlacedShape& circle) {
  Vec2 way = circle.center - box.center;
  Vec2 local{dot(way, box.right), dot(way, box.up)};
  Vec2 inside{fixed::clamp(local.x, -box.extents.x, box.extents.x), fixed::clamp(local.y, -box.extents.y, box.extents.y)};
  auto world = [&box](Vec2 v) { return box.right * v.x + box.up * v.y; };
  Vec2 out = local - inside;
  Fixed radius = circle.extents.x;
  if (out == Vec2()) {  // the centre lies in the box: out by the nearest side
    Vec2 room = box.extents - Vec2{fixed::abs(local.x), fixed::abs(local.y)};
    bool sideways = room.x < room.y;
    Vec2 normal = sideways ? Vec2{local.x < 0 ? -1 : 1, 0} : Vec2{0, local.y < 0 ? -1 : 1};
    return Contact{world(normal), radius + (sideways ? room.x : room.y), circle.center};
  }
  if (out.x.raw * out.x.raw + out.y.raw * out.y.raw >= radius.raw * radius.raw) return std::nullopt;
  Fixed length = out.length();
  return Contact{world(out / length), radius - length, box.center + world(inside)};
}

static Vec2 deepestCorner(const PlacedShape& box, Vec2 direction) {
  Fixed x = dot(box.right, direction) < 0 ? -box.extents.x : box.extents.x, y = dot(box.up, direction) < 0 ? -box.extents.y : box.extents.y;
  return box.center + box.right * x + box.up * y;
}

// They are apart when a side of one of them parts them.
static std::optional<Contact> boxes(const PlacedShape& a, const PlacedShape& b) {
  Vec2 way = b.center - a.center;
  Contact contact{{}, fixed::LARGEST, {}};
  bool cornerOfA = false;
  for (const PlacedShape* sides : {&a, &b})
    for (Vec2 axis : {sides->right, sides->up}) {
      Fixed along = dot(way, axis), overlap = reachAlong(a, axis) + reachAlong(b, axis) - fixed::abs(along);
      if (overlap <= 0) return std::nullopt;
      if (overlap >= contact.depth) continue;
      contact.depth = overlap;
      contact.normal = along < 0 ? -axis : axis;
      cornerOfA = sides == &b;
    }
  contact.point = cornerOfA ? deepestCorner(a, contact.normal) : deepestCorner(b, -contact.normal);
  return contact;
}

std::optional<Contact> meet(const PlacedShape& a, const PlacedShape& b) {
  if (a.kind == Shape2D::BOX) return b.kind == Shape2D::BOX ? boxes(a, b) : boxAndCircle(a, b);
  if (b.kind == Shape2D::CIRCLE) return circles(a, b);
  std::optional<Contact> contact = boxAndCircle(b, a);
  if (contact) contact->normal = -contact->normal;
  return contact;
}

std::optional<Fixed> rayDistance(Vec2 from, Vec2 direction, const PlacedShape& shape) {
  Vec2 way = shape.center - from;
  if (shape.kind == Shape2D::CIRCLE) {
    Fixed along = dot(way, direction), aside = cross(direction, way), radius = shape.extents.x;
    if (fixed::abs(aside) >= radius) return std::nullopt;
    Fixed half = fixed::sqrt(radius * radius - aside * aside);
    if (along + half < 0) return std::nullopt;
    return fixed::max(along - half, 0);
  }
  Fixed enter = 0, leave = fixed::LARGEST;
  for (auto [axis, extent] : {std::pair{shape.right, shape.extents.x}, std::pair{shape.up, shape.extents.y}}) {
    Fixed speed = dot(direction, axis), distance = dot(way, axis);
    if (speed == 0) {
      if (fixed::abs(distance) >= extent) return std::nullopt;
      continue;
    }
    Fixed a = (distance - extent) / speed, b = (distance + extent) / speed;
    enter = fixed::max(enter, fixed::min(a, b));
    leave = fixed::min(leave, fixed::max(a, b));
  }
  return enter < leave ? std::optional(enter) : std::nullopt;
}
