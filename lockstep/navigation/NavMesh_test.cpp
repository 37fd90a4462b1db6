#include "lockstep/navigation/NavMesh.h"

#include <doctest/doctest.h>

namespace {
constexpr uint64_t ALL = ~uint64_t(0);

NavPolygon box(int left, int bottom, int right, int top, int region = -1) {
  return {{{left, bottom}, {right, bottom}, {right, top}, {left, top}}, region};
}

// Two rooms, 10 by 10 each, side by side; a doorway of region 3 between them, and a far room without a way in.
//
//   +-------+ +-------+   +----+
//   |   A   +-+   B   |   | C  |
//   |   s   door   g  |   |    |
//   +-------+-+-------+   +----+
const std::vector<NavPolygon> ROOMS{box(0, 0, 10, 10), box(10, 4, 12, 6, 3), box(12, 0, 22, 10), box(30, 0, 34, 10)};

std::string path(const NavMesh& mesh, Vec2 start, Vec2 goal, uint64_t regions, PathResult expected) {
  std::vector<Vec2> corners;
  CHECK(text(mesh.findPath(start, goal, regions, corners)) == text(expected));
  std::string result;
  for (Vec2 corner : corners) result += (result.empty() ? "" : " ") + corner.x.text() + "," + corner.y.text();
  return result;
}
}  // namespace

TEST_CASE("a path turns at the corners in its way, and nowhere else") {
  NavMesh mesh(ROOMS);
  struct Case {
    Vec2 start, goal;
    uint64_t regions;
    PathResult result;
    std::string corners;
  } const cases[] = {
      {{1, 5}, {20, 5}, ALL, PathResult::Found, "20,5"},
      {{1, 9}, {20, 9}, ALL, PathResult::Found, "10,6 12,6 20,9"},
      {{1, 9}, {14, 1}, ALL, PathResult::Found, "12,4 14,1"},
      {{3, 3}, {3, 3}, ALL, PathResult::Found, "3,3"},
      {{1, 5}, {20, 5}, ALL & ~uint64_t(8), PathResult::Partial, "10,5"},  // the door is shut
      {{1, 5}, {32, 5}, ALL, PathResult::Partial, "22,5"},                 // no way to the far room
      {{-2, 5}, {20, 12}, ALL, PathResult::Found, "12,6 20,10"},       // both are moved onto the mesh
      {{1, 50}, {5, 5}, ALL, PathResult::NoStart, ""},
      {{5, 5}, {1, 50}, ALL, PathResult::NoGoal, ""},
  };
  for (const Case& c : cases) CHECK(path(mesh, c.start, c.goal, c.regions, c.result) == c.corners);
}

TEST_CASE("points on, beside and far from a mesh") {
  NavMesh mesh(ROOMS);
  CHECK(mesh.contains({10, 5}, ALL));
  CHECK(mesh.contains({11, 5}, ALL));
  CHECK_FALSE(mesh.contains({11, 5}, ~uint64_t(8)));
  CHECK_FALSE(mesh.contains({11, 3}, ALL));
  CHECK(mesh.closestPoint({11, 3.5_fp}, 5, ALL) == Vec2{11, 4});
  CHECK(mesh.closestPoint({11, 5}, 5, ~uint64_t(8)) == Vec2{10, 5});
  CHECK(mesh.closestPoint({5, 16}, 5, ALL) == std::nullopt);
  CHECK(mesh.clampToBounds({100, -3}) == Vec2{34, 0});
}
