// Distances are compared by their squares on raw values: squares of short ones would otherwise round to nothing.

#include "lockstep/physics/Shapes.h"

// Members are initialised in the order in which the header declares them, so kind has to stand
// before upright there, and extents before reach. Upright shapes keep exact axes and skip the
// rotation.
PlacedShape::PlacedShape(const Shape2D& shape, Vec2 position, Fixed rotation)
    : kind(shape.kind),
      upright(kind == Shape2D::CIRCLE || rotation == 0),
      center(position),
      extents(shape.extents),
      right{1, 0},
      up{0, 1},
      reach(extents) {
  if (upright) return;
  right = rotate({1, 0}, rotation);
  up = {-right.y, right.x};
  // Half the size of the upright rectangle around the turned box. Extents {2, 1} turned by a
  // quarter give a reach of {1, 2}.
  reach = {fixed::abs(right.x) * extents.x + fixed::abs(up.x) * extents.y,
           fixed::abs(right.y) * extents.x + fixed::abs(up.y) * extents.y};
}

// The product keeps 32 fractional bits. A length of 1/512 has raw 128 and square 16384, which
// scaled back to 16 bits would be 0.
static int64_t rawSquare(Vec2 v) { return v.x.raw * v.x.raw + v.y.raw * v.y.raw; }
static int64_t rawSquare(Fixed a) { return a.raw * a.raw; }

// The normal points from a to b. Within the skin, shapes that don't touch yet also give a contact,
// with negative depth: radii of 1 at a distance of 2.05 and a skin of 0.1 give -0.05.
static std::optional<Contact> circles(const PlacedShape& a, const PlacedShape& b, Fixed skin) {
  Vec2 way = b.center - a.center;
  Fixed limit = a.extents.x + b.extents.x;
  if (rawSquare(way) >= rawSquare(limit + skin)) return std::nullopt;
  Fixed length = way.length();
  // Circles with the same centre have no direction between them. A fixed one avoids dividing by
  // zero and is the same on each machine.
  Vec2 normal = length == 0 ? Vec2{1, 0} : way / length;
  return Contact{normal, limit - length, a.center + normal * a.extents.x};
}

// Works along the box's own axes: the centre clamped to the extents is the box's nearest point,
// and the normal leads from there to the circle.
static std::optional<Contact> boxAndCircle(const PlacedShape& box, const PlacedShape& circle, Fixed skin) {
  Vec2 local = box.toLocal(circle.center - box.center);
  Vec2 inside{fixed::clamp(local.x, -box.extents.x, box.extents.x),
              fixed::clamp(local.y, -box.extents.y, box.extents.y)};
  Vec2 out = local - inside;
  Fixed radius = circle.extents.x;
  if (out == Vec2()) {  // the centre lies in the box: the circle leaves by the nearest side
    // With extents {2, 1}, the centre at {1.5, 0} and radius 0.5, room is {0.5, 1}: the circle
    // leaves along x with depth 0.5 + 0.5 = 1.
    Vec2 room = box.extents - Vec2{fixed::abs(local.x), fixed::abs(local.y)};
    bool sideways = room.x < room.y;
    Vec2 normal = sideways ? Vec2{local.x < 0 ? -1 : 1, 0} : Vec2{0, local.y < 0 ? -1 : 1};
    return Contact{box.toWorld(normal), radius + (sideways ? room.x : room.y), circle.center};
  }
  if (rawSquare(out) >= rawSquare(radius + skin)) return std::nullopt;
  // Straight out of a side, the length is read off without a root, and the normal comes out as
  // exactly 1 or -1 along that axis.
  Fixed length = out.x == 0 ? fixed::abs(out.y) : out.y == 0 ? fixed::abs(out.x) : out.length();
  return Contact{box.toWorld(out / length), radius - length, box.center + box.toWorld(inside)};
}

// Half the length of the box's shadow on the axis, which must have length 1 for this to be a
// distance.
static Fixed reachAlong(const PlacedShape& box, Vec2 axis) {
  return fixed::abs(dot(box.right, axis)) * box.extents.x + fixed::abs(dot(box.up, axis)) * box.extents.y;
}

static Vec2 deepestCorner(const PlacedShape& box, Vec2 direction) {
  Fixed x = dot(box.right, direction) < 0 ? -box.extents.x : box.extents.x,
        y = dot(box.up, direction) < 0 ? -box.extents.y : box.extents.y;
  return box.center + box.right * x + box.up * y;
}

// Boxes are apart if there is a gap between them in the direction of any side.
static std::optional<Contact> boxes(const PlacedShape& a, const PlacedShape& b, Fixed skin) {
  Vec2 way = b.center - a.center;
  Contact contact{{}, fixed::LARGEST, {}};
  bool cornerOfA = false;
  for (const PlacedShape* sides : {&a, &b})
    for (Vec2 axis : {sides->right, sides->up}) {
      Fixed along = dot(way, axis), overlap = reachAlong(a, axis) + reachAlong(b, axis) - fixed::abs(along);
      if (overlap <= -skin) return std::nullopt;
      // On a tie the earlier axis stays, so a's sides win over equal ones of b and the result
      // doesn't flicker between them.
      if (overlap >= contact.depth) continue;
      contact.depth = overlap;
      contact.normal = along < 0 ? -axis : axis;
      // The normal belongs to a side of one box, so the point is the corner of the other box that
      // reaches deepest into it.
      cornerOfA = sides == &b;
    }
  contact.point = cornerOfA ? deepestCorner(a, contact.normal) : deepestCorner(b, -contact.normal);
  return contact;
}

std::optional<Contact> meet(const PlacedShape& a, const PlacedShape& b, Fixed skin) {
  if (a.kind == Shape2D::BOX) return b.kind == Shape2D::BOX ? boxes(a, b, skin) : boxAndCircle(a, b, skin);
  if (b.kind == Shape2D::CIRCLE) return circles(a, b, skin);
  // boxAndCircle wants the box first. Turning the normal round restores the direction from a to b,
  // while depth and point hold for both orders.
  std::optional<Contact> contact = boxAndCircle(b, a, skin);
  if (contact) contact->normal = -contact->normal;
  return contact;
}

// The direction must have length 1. With way {5, 3}, direction {1, 0} and radius 5, along is 5 and
// aside 3, so the hit is at 5 - 4 = 1. A start inside the circle gives 0.
static std::optional<Fixed> rayToCircle(Vec2 way, Vec2 direction, Fixed radius) {
  if (rawSquare(way) < rawSquare(radius)) return Fixed(0);
  Fixed along = dot(way, direction), aside = cross(direction, way);
  if (along <= 0 || fixed::abs(aside) >= radius) return std::nullopt;
  return fixed::max(along - fixed::sqrt(radius * radius - aside * aside), 0);
}

static std::optional<Fixed> rayToBox(Vec2 way, Vec2 direction, Vec2 extents) {
  // Whether the whole line misses the box is known without a division.
  if (fixed::abs(cross(direction, way)) >= fixed::abs(direction.x) * extents.y + fixed::abs(direction.y) * extents.x)
    return std::nullopt;
  // The ray is inside the box where its stretches within both pairs of sides overlap. Enter stays
  // 0 for a start inside.
  Fixed enter = 0, leave = fixed::LARGEST;
  for (auto [speed, distance, extent] :
       {std::tuple{direction.x, way.x, extents.x}, std::tuple{direction.y, way.y, extents.y}}) {
    if (speed == 0) {
      if (fixed::abs(distance) >= extent) return std::nullopt;
      continue;
    }
    // Mirroring the axis leaves a single case, a ray that runs towards positive values.
    if (speed < 0) {
      speed = -speed;
      distance = -distance;
    }
    if (distance + extent <= 0) return std::nullopt;  // the box lies behind the ray's start
    if (distance > extent) enter = fixed::max(enter, (distance - extent) / speed);
    leave = fixed::min(leave, (distance + extent) / speed);
  }
  // A ray that merely grazes a corner enters and leaves at the same distance, and counts as a
  // miss.
  return enter < leave ? std::optional(enter) : std::nullopt;
}

// For a box, the ray is turned into the box's axes. Turning keeps lengths, so the distance found
// there holds in the world too.
std::optional<Fixed> rayDistance(Vec2 from, Vec2 direction, const PlacedShape& shape) {
  Vec2 way = shape.center - from;
  return shape.kind == Shape2D::CIRCLE ? rayToCircle(way, direction, shape.extents.x)
                                       : rayToBox(shape.toLocal(way), shape.toLocal(direction), shape.extents);
}
