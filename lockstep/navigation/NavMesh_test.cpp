/*
 * Checks path search and point queries, first on four hand-made boxes with known answers, then on
 * six random maps where only general rules can be tested. The helper runs a search on the small
 * mesh and turns its corners into text to compare with the expected way. The random test carves
 * ground, builds a mesh from the polygons and compares a way with the way back.
 */
#include "lockstep/navigation/NavMesh.h"

#include <doctest/doctest.h>

#include "lockstep/navigation/Carving.h"
#include "lockstep/numbers/RandomSession.h"

namespace {
// One bit for each region. Clearing bit 3, as in ~uint64_t(8), shuts the doorway of region 3.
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

// The start is not among the corners and the goal comes last, so a straight way gives one corner
// and a search without start or goal an empty string.
std::string path(const NavMesh& mesh, Vec2 start, Vec2 goal, uint64_t regions, PathResult expected) {
  std::vector<Vec2> corners;
  CHECK(text(mesh.findPath(start, goal, regions, corners)) == text(expected));
  std::string result;
  for (Vec2 corner : corners) result += (result.empty() ? "" : " ") + corner.x.text() + "," + corner.y.text();
  return result;
}
}  // namespace

// From 1,9 to 14,1 the straight line would cross x = 12 at about 2.2, below the doorway. The line
// to 12,4 passes x = 10 at about 4.9, inside the doorway, so 10,4 is no corner of the path.
TEST_CASE("a path turns at the corners in its way, and nowhere else") {
  NavMesh mesh(ROOMS);
  struct Case {
    Vec2 start, goal;
    uint64_t regions;
    // A goal beside the mesh still counts as Found, because findPath compares with the goal after
    // moving it: 20,12 becomes 20,10.
    PathResult result;
    std::string corners;
  } const cases[] = {
      {{1, 5}, {20, 5}, ALL, PathResult::Found, "20,5"},
      {{1, 9}, {20, 9}, ALL, PathResult::Found, "10,6 12,6 20,9"},
      {{1, 9}, {14, 1}, ALL, PathResult::Found, "12,4 14,1"},
      {{3, 3}, {3, 3}, ALL, PathResult::Found, "3,3"},
      {{1, 5}, {20, 5}, ALL & ~uint64_t(8), PathResult::Partial, "10,5"},  // the door is shut
      {{1, 5}, {32, 5}, ALL, PathResult::Partial, "22,5"},                 // no way to the far room
      {{-2, 5}, {20, 12}, ALL, PathResult::Found, "12,6 20,10"},           // start and goal are moved onto the mesh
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
  // With the door shut, both rooms are 1 away; the tie must go to the left one.
  CHECK(mesh.closestPoint({11, 5}, 5, ~uint64_t(8)) == Vec2{10, 5});
  // The nearest ground, at 5,10, is 6 away and so out of reach.
  CHECK(mesh.closestPoint({5, 16}, 5, ALL) == std::nullopt);
  CHECK(mesh.clampToBounds({100, -3}) == Vec2{34, 0});
}

TEST_CASE("on any map, ways stay on the ground and are as short there as back") {
  RandomSession random(11);
  auto within = [&random](int low, int high) { return random.nextFixed(Fixed(low), Fixed(high)); };
  for (int map = 0; map < 6; map++) {
    Carving ground;
    ground.add(boxShape({0, 0}, {30, 30}));
    for (int i = 0; i < 30; i++) {
      Vec2 center{within(-30, 30), within(-30, 30)};
      // Half of the maps lie on a grid: walls in line are the hard case.
      if (map % 2) center = {center.x.floor(), center.y.floor()};
      Vec2 size = map % 2 ? Vec2{random.nextInt(1, 6), random.nextInt(1, 3)} : Vec2{within(1, 6), within(1, 3)};
      if (i % 6 == 0) ground.mark(circleShape(center, 1), i);
      else ground.remove(boxShape(center, size, map % 2 ? 0 : within(0, 3), 0.5_fp));
    }
    NavMesh mesh(ground.polygons());
    for (int i = 0; i < 100; i++) {
      uint64_t regions = random.nextRaw();
      // The start must lie on the mesh already: the lengths below are measured from it, and the
      // way back has to end exactly there.
      std::optional<Vec2> start = mesh.closestPoint({within(-30, 30), within(-30, 30)}, 5, regions);
      if (!start) continue;
      std::vector<Vec2> way, back;
      PathResult result = mesh.findPath(*start, {within(-30, 30), within(-30, 30)}, regions, way);
      // Without a goal the way is empty, and way.back() below would be undefined. REQUIRE ends the
      // test for the same reason when the search gave up.
      if (result == PathResult::NoGoal) continue;
      REQUIRE(result != PathResult::GaveUp);
      // The way ends where the search really arrived, so even after a Partial result the way back
      // must be Found.
      CHECK(mesh.findPath(way.back(), *start, regions, back) == PathResult::Found);
      Fixed there, here;
      Vec2 from = *start;
      for (Vec2 to : way) {
        for (int part = 1; part < 8; part++) {
          Vec2 point = lerp(from, to, Fixed::ratio(part, 8));
          // Without ground within 1 unit, the far point 99,99 makes the check fail.
          CHECK(distance(mesh.closestPoint(point, 1, regions).value_or(Vec2{99, 99}), point) < 0.01_fp);
        }
        there += distance(from, to);
        from = to;
      }
      // Here `from` still holds the last corner of the way, which is where the way back starts.
      for (Vec2 to : back) {
        here += distance(from, to);
        from = to;
      }
      CHECK_MESSAGE(fixed::abs(there - here) < 0.05_fp, "map ", map, " way ", i, ": ", there.text(), " there, ",
                    here.text(), " back");
    }
  }
}
