#include "lockstep/navigation/Carving.h"

#include "lockstep/navigation/Geometry.h"

namespace {
constexpr Fixed THINNEST = 0.02_fp;

struct Halves {
  Shape left, right;  // the parts to the left and right of the line; either may be empty
};

Halves split(const Shape& shape, Vec2 from, Vec2 to) {
  // Corners this near to the line count as on it: so there are no slivers, and no two corners in one place.
  int64_t near = THINNEST.raw * length(from, to);
  auto sideOf = [=](Vec2 corner) {
    int64_t side = turn(from, to, corner);
    return std::abs(side) <= near ? 0 : side;
  };
  Halves halves;
  bool hasLeft = false, hasRight = false;
  Vec2 previous = shape.back();
  int64_t before = sideOf(previous);
  for (Vec2 corner : shape) {
    int64_t side = sideOf(corner);
    if ((before > 0 && side < 0) || (before < 0 && side > 0)) {
      Vec2 crossing = between(previous, corner, before, before - side);
      halves.left.push_back(crossing);
      halves.right.push_back(crossing);
    }
    if (side >= 0) halves.left.push_back(corner);
    if (side <= 0) halves.right.push_back(corner);
    hasLeft |= side > 0;
    hasRight |= side < 0;
    previous = corner;
    before = side;
  }
  if (!hasLeft) return {{}, shape};
  if (!hasRight) return {shape, {}};
  return halves;
}

// The union of two polygons that share a whole edge, if it is convex; else nothing.
Shape joined(const Shape& a, const Shape& b) {
  for (size_t i = 0; i < a.size(); i++)
    for (size_t j = 0; j < b.size(); j++) {
      if (a[i] != b[(j + 1) % b.size()] || a[(i + 1) % a.size()] != b[j]) continue;
      Shape all;
      for (size_t k = 1; k <= a.size(); k++)
        all.push_back(a[(i + k) % a.size()]);  // from one end of the edge round to the other
      for (size_t k = 2; k < b.size(); k++) all.push_back(b[(j + k) % b.size()]);
      for (size_t k = 0; k < all.size(); k++) {
        Vec2 before = all[(k + all.size() - 1) % all.size()], after = all[(k + 1) % all.size()];
        int64_t bend = turn(before, all[k], after), straight = rounding(before, after);
        if (bend < -straight) return {};
        if (bend <= straight) all.erase(all.begin() + std::ptrdiff_t(k--));
      }
      return all;
    }
  return {};
}
}  // namespace

Shape boxShape(Vec2 center, Vec2 halfExtents, Fixed rotation, Fixed margin) {
  Fixed x = halfExtents.x + margin, y = halfExtents.y + margin;
  Shape corners{{x, -y}, {x, y}, {-x, y}, {-x, -y}};
  for (Vec2& corner : corners) corner = center + (rotation == 0 ? corner : rotate(corner, rotation));
  return corners;
}

Shape circleShape(Vec2 center, Fixed radius, Fixed margin) {
  // An octagon around the circle: its sides touch it.
  Fixed far = radius + margin, near = far * 0.41421_fp;
  return {center + Vec2{far, -near}, center + Vec2{far, near},   center + Vec2{near, far},   center + Vec2{-near, far},
          center + Vec2{-far, near}, center + Vec2{-far, -near}, center + Vec2{-near, -far}, center + Vec2{near, -far}};
}

void Carving::cut(const Shape& shape, std::optional<int> region) {
  std::vector<NavPolygon> result;
  for (NavPolygon& polygon : m_Polygons) {
    Shape inside = polygon.corners;
    std::vector<NavPolygon> outside;
    for (size_t i = 0; i < shape.size() && !inside.empty(); i++) {
      Halves halves = split(inside, shape[i], shape[(i + 1) % shape.size()]);
      if (!halves.right.empty()) outside.push_back({std::move(halves.right), polygon.region});
      inside = std::move(halves.left);
    }
    if (inside.empty()) {  // the shape doesn't reach this polygon
      result.push_back(std::move(polygon));
      continue;
    }
    result.insert(result.end(), outside.begin(), outside.end());
    if (region) result.push_back({std::move(inside), *region});
  }
  m_Polygons = std::move(result);
}

std::vector<NavPolygon> Carving::polygons() const {
  std::vector<NavPolygon> result = m_Polygons;
  for (size_t i = 0; i < result.size(); i++)
    for (size_t j = i + 1; j < result.size(); j++) {
      if (result[i].region != result[j].region) continue;
      Shape both = joined(result[i].corners, result[j].corners);
      if (both.empty()) continue;
      result[i].corners = std::move(both);
      result.erase(result.begin() + std::ptrdiff_t(j));
      j = i;  // starts over: other polygons may fit together with the joined one
    }
  return result;
}
