/*
 * Computes the polygons on which characters of a given radius can walk. It starts from the map's
 * rectangle, takes out solid obstacles, then cuts thin strips along the sides of platforms and
 * ramps, so that their tops stay walkable but can be entered only through the openings left. For
 * each platform side, the touching terraces are turned into gaps, and what lies between the gaps
 * is removed. Areas with a region are marked at the end, not removed.
 */
#include "simulation/maps/MapGround.h"

#include <algorithm>

namespace {
struct Side {
  Vec2 middle, outward, along;  // middle of the side; the two others are unit vectors
  Fixed half;
};
// Positions along a side, measured from its middle: the side itself runs from -half to half, but a
// gap may reach beyond that.
struct Gap {
  Fixed from, to;
};
constexpr Fixed THICKNESS = 0.05_fp, SAME_LINE = 0.4_fp;
}  // namespace

// The order matters to cutRamp(): 0 is the upper end of a ramp, 1 the lower end, 2 and 3 its long
// sides.
static std::array<Side, 4> sidesOf(const Terrace& terrace) {
  Vec2 right = terrace.right(), up = terrace.up(), size = terrace.box.extents;
  return {{{terrace.center + right * size.x, right, up, size.y},
           {terrace.center - right * size.x, -right, up, size.y},
           {terrace.center + up * size.y, up, right, size.x},
           {terrace.center - up * size.y, -up, right, size.x}}};
}

// The ramp's upper end must lie within SAME_LINE of a side, between that side's corners, and the
// ramp must point inwards, at most about 25 degrees off the perpendicular.
bool leadsOnto(const Terrace& ramp, const Terrace& platform) {
  if (!ramp.isRamp() || platform.isRamp() || fixed::abs(ramp.high - platform.high) > STEP_UP) return false;
  for (const Side& side : sidesOf(platform)) {
    Vec2 end = ramp.topEnd() - side.middle;
    if (fixed::abs(dot(end, side.outward)) <= SAME_LINE && fixed::abs(dot(end, side.along)) < side.half &&
        dot(ramp.right(), side.outward) < -0.9_fp)
      return true;
  }
  return false;
}

// The stretch of a side that the other terrace covers, if it touches it.
static std::optional<Gap> covered(const Side& side, const Terrace& other) {
  Vec2 right = other.right() * other.box.extents.x, up = other.up() * other.box.extents.y;
  Gap gap{fixed::LARGEST, -fixed::LARGEST};
  Fixed nearest = fixed::LARGEST, farthest = -fixed::LARGEST;
  for (Vec2 corner : {right + up, right - up, up - right, -right - up}) {
    Vec2 local = other.center + corner - side.middle;
    gap = {fixed::min(gap.from, dot(local, side.along)), fixed::max(gap.to, dot(local, side.along))};
    nearest = fixed::min(nearest, dot(local, side.outward));
    farthest = fixed::max(farthest, dot(local, side.outward));
  }
  // The other terrace must begin no more than SAME_LINE outside the side and reach farther out
  // than that; one that lies wholly inside opens nothing.
  if (nearest > SAME_LINE || farthest <= SAME_LINE || gap.to <= -side.half || gap.from >= side.half)
    return std::nullopt;
  return gap;
}

static void removeStretch(Carving& ground, const Side& side, Fixed from, Fixed to, Fixed margin) {
  if (to - from <= THICKNESS) return;
  Fixed turned = signedAngle(Vec2::right(), side.along);
  ground.remove(boxShape(side.middle + side.along * ((from + to) / 2), {(to - from) / 2, THICKNESS}, turned, margin));
}

static void cutPlatform(Carving& ground, const Terrace& platform, const std::vector<Terrace>& terraces, Fixed margin) {
  // The platform is recognized by its address, so it must be an element of `terraces` and not a
  // copy.
  auto opens = [&](const Terrace& other) {
    if (&other == &platform || other.floats()) return false;
    return other.isRamp() ? leadsOnto(other, platform) || (fixed::abs(other.low - platform.high) <= STEP_UP)
                          : other.high == platform.high;
  };
  for (const Side& side : sidesOf(platform)) {
    std::vector<Gap> gaps;
    for (const Terrace& other : terraces)
      if (opens(other))
        if (auto gap = covered(side, other)) gaps.push_back(*gap);
    std::sort(gaps.begin(), gaps.end(), [](const Gap& a, const Gap& b) { return a.from < b.from; });
    Fixed from = -side.half;
    for (const Gap& gap : gaps) {
      removeStretch(ground, side, from, gap.from, margin);
      // Gaps may overlap, so `from` must not move back. With half = 5 and gaps -3 to 1 and -1 to
      // 0, only -5 to -3 and 1 to 5 are cut.
      from = fixed::max(from, gap.to);
    }
    removeStretch(ground, side, from, side.half, margin);
  }
}

// A ramp's sides are walls where they are too high to step over.
static void cutRamp(Carving& ground, const Terrace& ramp, const std::vector<Terrace>& terraces, Fixed margin) {
  // A ramp 10 long that rises by 2 can be stepped onto along its lowest 2 units, so its sides are
  // cut from -3 to 5. If it rises by less than STEP_UP, nothing is cut.
  Fixed length = ramp.box.extents.x * 2, open = length * STEP_UP / (ramp.high - ramp.low);
  auto sides = sidesOf(ramp);
  for (int i : {2, 3}) removeStretch(ground, sides[size_t(i)], open - length / 2, length / 2, margin);
  // A deck does not count here, so a ramp that leads only to a deck is closed at its upper end.
  bool ends = std::any_of(terraces.begin(), terraces.end(),
                          [&](const Terrace& other) { return !other.floats() && leadsOnto(ramp, other); });
  if (!ends) removeStretch(ground, sides[0], -sides[0].half, sides[0].half, margin);
}

std::vector<NavPolygon> walkableGround(Vec2 halfSize, const std::vector<MapObstacle>& obstacles,
                                       const std::vector<Terrace>& terraces, Fixed margin) {
  Carving ground;
  ground.add(boxShape({}, halfSize - Vec2{margin, margin}));
  auto shapeOf = [margin](const MapObstacle& obstacle) {
    Fixed room = obstacle.isGround ? Fixed() : margin;
    return obstacle.shape.kind == Shape2D::BOX
               ? boxShape(obstacle.center, obstacle.shape.extents, obstacle.rotation, room)
               : circleShape(obstacle.center, obstacle.shape.radius(), room);
  };
  for (const MapObstacle& obstacle : obstacles)
    if (obstacle.region < 0) ground.remove(shapeOf(obstacle));
  for (const Terrace& terrace : terraces) {
    // The ground below a deck stays open.
    if (terrace.floats()) continue;
    if (terrace.isRamp()) cutRamp(ground, terrace, terraces, margin);
    else if (terrace.high > STEP_UP) cutPlatform(ground, terrace, terraces, margin);
  }
  for (const MapObstacle& obstacle : obstacles)
    if (obstacle.region >= 0) ground.mark(shapeOf(obstacle), obstacle.region);
  return ground.polygons();
}
