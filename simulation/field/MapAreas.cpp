/*
 * Tests, clamps and draws points in the map's quadrangle and in turned spawn rectangles. The side
 * tests compare a point with the area's middle, so they work for either order of corners. Random
 * points come from the triangles if there are some, otherwise from the sides that meet at leftTop,
 * and a shrinking zone can then pull them into its circle. Each draw advances the caller's random
 * session, so the number and order of draws matter to whatever uses it next.
 */
#include "simulation/field/MapAreas.h"

#include "simulation/model/MapState.h"

// Projects onto the endless line, so the result can lie beyond both ends of the side.
static Vec2 nearestOnLine(Vec2 from, Vec2 direction, Vec2 pos) {
  Vec2 along = direction.normalized();
  return from + along * dot(pos - from, along);
}

// `direction` reaches from one end to the other, so its length matters. From (0, 0) with direction
// (10, 0), the position (12, 3) gives (10, 0).
Vec2 NearestPointToLineSegment(Vec2 from, Vec2 direction, Vec2 pos) {
  Vec2 along = direction.normalized();
  return from + along * fixed::clamp(dot(pos - from, along), 0, direction.length());
}

// Whether the line through a and b separates p from `middle`. It works for corners listed clockwise and
// counter-clockwise.
static bool outside(Vec2 a, Vec2 b, Vec2 p, Vec2 middle) {
  // Reversing a and b flips both signs, which leaves the answer alone. A point on the line has
  // side 0 and is not outside.
  Fixed side = cross(b - a, p - a), inner = cross(b - a, middle - a);
  return inner < 0 ? side > 0 : side < 0;
}

bool MapArea::IsInside(Vec2 p) const {
  // Players send positions too; far outside, the products below would wrap.
  auto [left, right] = std::minmax({leftTop.x, leftBottom.x, rightTop.x, rightBottom.x});
  auto [bottom, top] = std::minmax({leftTop.y, leftBottom.y, rightTop.y, rightBottom.y});
  if (p.x < left || p.x > right || p.y < bottom || p.y > top) return false;
  Vec2 middle = GetMiddlePoint();
  return !outside(leftTop, leftBottom, p, middle) && !outside(leftBottom, rightBottom, p, middle) &&
         !outside(rightBottom, rightTop, p, middle) && !outside(rightTop, leftTop, p, middle);
}

// Sides are chosen by the original p, but the moves add up in `result`. Beyond a corner of a
// square that reaches to 10, (12, 12) goes to (10, 12) and then to (10, 10).
Vec2 MapArea::ClamToInside(Vec2 p) const {
  Vec2 result = p, middle = GetMiddlePoint();
  const Vec2 corners[] = {leftTop, leftBottom, rightBottom, rightTop, leftTop};
  for (int i = 0; i < 4; i++)
    if (outside(corners[i], corners[i + 1], p, middle))
      result = nearestOnLine(corners[i], corners[i + 1] - corners[i], result);
  return result;
}

void MapArea::GetGridValues(int index, bool line, Vec2& start, Vec2& firstDir, Vec2& secondDir) const {
  const Vec2 corners[] = {leftTop, leftBottom, rightTop, rightBottom};
  // In this order of corners, one step forward from an even index or back from an odd one stays on
  // the same left or right side, and two steps lead across. The diagonal is never taken. Index 3
  // with `line` gives rightTop first, then leftBottom.
  int step = index % 2 == 0 ? 1 : -1;
  start = corners[index];
  firstDir = (corners[(index + (line ? step : 2 * step) + 4) % 4] - start).normalized();
  secondDir = (corners[(index + (line ? 2 * step : step) + 4) % 4] - start).normalized();
}

// A random part of a side, never quite at its ends.
static Fixed drawShare(RandomSession& rng) { return rng.nextFixed(0.01_fp, Fixed::fromRaw(64881)); }

static Vec2 drawInTriangle(const MapArea& area, RandomSession& rng) {
  int sum = 0;
  for (const MapArea::Triangle& triangle : area.triangles) sum += triangle.area;
  int draw = rng.nextInt(0, sum);
  size_t chosen = 0;
  // Larger areas are drawn more often. With areas 3 and 5, a draw of 4 passes the first triangle
  // and lands in the second with 1 left.
  while (chosen + 1 < area.triangles.size() && draw >= area.triangles[chosen].area)
    draw -= area.triangles[chosen++].area;
  const MapArea::Triangle& triangle = area.triangles[chosen];
  Fixed a = drawShare(rng), b = drawShare(rng);
  // Shares that add up to more than 1 lie beyond the edge from v2 to v3. Mirroring brings them
  // back: 0.7 and 0.6 become 0.3 and 0.4.
  if (a + b > 1) {
    a = 1 - a;
    b = 1 - b;
  }
  return triangle.v1 + (triangle.v2 - triangle.v1) * a + (triangle.v3 - triangle.v1) * b;
}

Vec2 MapArea::GetRandomPointInside(RandomSession& rng, const MapAndEnviroment* zone) const {
  if (!triangles.empty()) return drawInTriangle(*this, rng);
  Fixed a = drawShare(rng), b = drawShare(rng);
  Vec2 point = leftTop + (rightTop - leftTop) * a + (leftBottom - leftTop) * b;
  const ReducingData* circle = zone ? zone->data.get<ReducingData>() : nullptr;
  if (!circle) return point;
  // When the next circle is closing or smaller than 1, the present one counts instead.
  bool next = circle->nextSafeRadius >= 1;
  Vec2 center = next ? circle->nextCenter : circle->usedCenter;
  Fixed radius = next ? circle->nextSafeRadius : circle->radius, far = distance(point, center);
  // A point outside is pulled only as far as the edge: at distance 8 from a circle of radius 5 it
  // moves by 3.
  return far > radius ? moveTowards(point, center, far - radius) : point;
}

// The distance to the farthest corner is the radius at which a circle around the point covers all
// four corners. PlayZone::InitMap() sizes its first circle by it.
Vec2 MapArea::GetRandomPointInsideWithMaxDistance(RandomSession& rng, Fixed& maxDistance) const {
  Vec2 point = GetRandomPointInside(rng);
  maxDistance = 0;
  for (Vec2 corner : {leftTop, leftBottom, rightTop, rightBottom})
    maxDistance = fixed::max(maxDistance, distance(point, corner));
  return point;
}

Vec2 MapArea::GetFarthestPointInside(RandomSession& rng, const MapAndEnviroment* zone, Vec2 self, Vec2 danger) const {
  // Away from the danger, by 5 units. If that leads off the map: to a corner next to the one that is nearest to `self`.
  struct Way {
    Vec2 corner, first, second;
  };
  const Way ways[] = {{leftTop, rightTop, leftBottom},
                      {leftBottom, rightBottom, leftTop},
                      {rightTop, rightBottom, leftTop},
                      {rightBottom, rightTop, leftBottom}};
  const Way* nearest = &ways[0];
  for (const Way& way : ways)
    if (distance(self, way.corner) <= distance(self, nearest->corner)) nearest = &way;
  // Drawn even if the point turns out to be on the map, so the random session advances equally in
  // both cases.
  bool second = rng.nextInt(0, 2);
  Vec2 point = self + (self - danger).normalized() * 5;
  if (!IsInside(point)) point = second ? nearest->second : nearest->first;

  const ReducingData* circle = zone ? zone->data.get<ReducingData>() : nullptr;
  if (!circle || sqrDistance(point, circle->nextCenter) <= circle->nextSafeRadius * circle->nextSafeRadius)
    return point;
  // Three quarters of the radius from the centre, opposite the danger. With centre (0, 0), radius
  // 20 and danger at (5, 0), that is (-15, 0).
  return circle->usedCenter - (danger - circle->usedCenter).normalized() * 0.75_fp * circle->radius;
}

bool Spawnpoint::IsInside(Vec2 position) const {
  Vec2 way = position - center;
  // Too far away, however the rectangle is turned.
  if (fixed::max(fixed::abs(way.x), fixed::abs(way.y)) > size.x + size.y + 1) return false;
  // Turning the offset back lines it up with the rectangle's own sides, so half extents are enough
  // to compare.
  Vec2 local = rotate(way, -rotation);
  return fixed::abs(local.x) <= size.x && fixed::abs(local.y) <= size.y;
}

Vec2 Spawnpoint::GetRamdomInside(RandomSession& rng) const {
  Fixed x = rng.nextFixed(-size.x, size.x), y = rng.nextFixed(-size.y, size.y);
  return center + rotate({x, y}, rotation);
}
