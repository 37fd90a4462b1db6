/*
 * Checks the ground heights, the shrinking zone, the corner geometry and the payload's progress
 * against numbers worked out by hand. The zone tests start a match with the test terrain, call
 * InitMap(), overwrite parts of the stored circle and then advance the frame number themselves
 * before UpdateMap(). A new PlayZone for each call is enough, because the circle lives in the
 * frame's global state. The other tests need no frame.
 */
#include "simulation/field/GameMapData.h"

#include <doctest/doctest.h>

#include <set>

#include "simulation/field/PlayZone.h"
#include "simulation/field/TestTerrain.h"
#include "simulation/model/Events.h"
#include "simulation/model/TestMatch.h"
#include "simulation/model/WorldComponents.h"

TEST_CASE("the ground depends on the place and on how high one is already") {
  GameMapData map = *TestTerrain::make();
  Fixed r = 0.5_fp;
  CHECK(map.GetHeightForPosition({30, 0}, 0, r) == 0);
  CHECK(map.GetHeightForPosition({10, 0}, 0, r) == 0);  // the block there is too high a step
  // From height 2 the top at 3 is within reach, while from 0 the same place gives the ground
  // below.
  CHECK(map.GetHeightForPosition({10, 0}, 2, r) == 3);
  CHECK(fixed::abs(map.GetHeightForPosition({4, 0}, 0, 0) - 1.5_fp) < 0.01_fp);
  CHECK(map.GetHeightForPosition({-10, 5}, 0, r) == 0);  // under the bridge
  CHECK(map.GetHeightForPosition({-10, 5}, 5, r) == 5);
  CHECK(map.GetMaxYForPosition({-10, 5}, 0, 2, r) == 2);
  CHECK(map.IsNearUpperRoof({13.5_fp, 0}, 0, r, 2));
  CHECK_FALSE(map.IsNearUpperRoof({15, 0}, 0, r, 2));
  CHECK_FALSE(map.IsNearUpperRoof({10, 0}, 3, r, 2));
}

TEST_CASE("the zone shrinks in equal steps, rests at its smallest and closes") {
  TestMatch match;
  match.config.Map = match.assets.add(TestTerrain::make()).Id;
  match.config.mapSettings.kind = MapReducing{10,
                                              {.mapLastScaleStepDuration = 2,
                                               .mapScaleStepDuration = 1,
                                               .mapNoscaleTime = 1,
                                               .mapScaledownSteps = 4,
                                               .mapFirstChangeAfter = 1}};
  Frame& f = match.start<>();
  PlayZone(f).InitMap();
  ReducingData& circle = f.Global().mapData.data.reducing();
  // Replaces the random start size by round numbers: 40 shrinks by 10 a step, down to the
  // configured minimum of 10.
  circle.radius = circle.maxRadius = 40;
  circle.radisuStep = 10;
  circle.nextSafeRadius = 30;

  std::vector<int> rests;
  Fixed last = 0;
  for (int i = 0; i < 60 * 14; i++) {
    f.Number++;
    PlayZone(f).UpdateMap();
    CHECK(mapData(f).IsValidPointInside(circle.nextCenter));
    // A radius that is the same in two successive frames is a rest. Each rest is noted once,
    // however long it lasts.
    if (circle.radius == last && (rests.empty() || rests.back() != last.floor())) rests.push_back(last.floor());
    last = circle.radius;
  }
  // After 10 the next radius would be 0, which is below the minimum, so the zone closes to -1
  // instead.
  CHECK(rests == std::vector<int>{40, 30, 20, 10, -1});
  // Even the centre is unsafe now, although the square of -1 is positive.
  CHECK_FALSE(PlayZone(f).IsInSafeGround(circle.usedCenter));
  CHECK_FALSE(f.Global().spawnerInfos.has(TakeableSpawnerInfos::CAN_FULL_SPAWN));
  // InitMap() raises two events, and the steps that end at 30, 20 and 10 raise one each. The step
  // that closes the zone raises none.
  CHECK(match.raised<EventCircleSet>().size() == 5);
}

TEST_CASE("the zone's next step doesn't depend on how often its centre has turned round") {
  std::set<int64_t> centers;
  for (int turns : {0, 1, 2}) {
    TestMatch match;
    match.config.Map = match.assets.add(TestTerrain::make()).Id;
    match.config.mapSettings.kind =
        MapReducing{5, {.mapNoscaleTime = 1, .mapScaledownSteps = 8, .mapFirstChangeAfter = 1}};
    Frame& f = match.start<>();
    PlayZone(f).InitMap();
    // The same direction each time, with zero, one or two full turns added.
    f.Global().mapData.data.reducing().moveAngle = 1 + turns * fixed::TWO_PI;
    // UpdateMap() does nothing up to and including startChageFrame, so the jump has to end after
    // it.
    f.Number += 61;
    PlayZone(f).UpdateMap();
    // Raw values make the comparison exact, without a tolerance.
    centers.insert(f.Global().mapData.data.reducing().nextCenter.x.raw);
  }
  CHECK(centers.size() == 1);
}

TEST_CASE("an area's inside doesn't depend on which way round its corners were given") {
  MapArea area = TestTerrain::square(10), mirrored = area;
  // Swapping top and bottom on both sides keeps the shape but reverses the order of its corners.
  std::swap(mirrored.leftTop, mirrored.leftBottom);
  std::swap(mirrored.rightTop, mirrored.rightBottom);
  for (const MapArea& a : {area, mirrored}) {
    CHECK(a.IsInside({10, 3}));
    CHECK_FALSE(a.IsInside({11, 3}));
    CHECK_FALSE(a.IsInside({(1 << 30) - 5, 3}));  // so far away that products wrap
    CHECK(a.ClamToInside({12, 3}) == Vec2{10, 3});
  }
}

TEST_CASE("how far the mech has come on the path of its side") {
  PayloadPath path{.middlePoint = {0, 0}};
  // The first leg is 5 long, from the middle to (0, 5), and the second 15, which makes 20 in all.
  path.paths[1] = {.totalPath = 20, .checkpoints = {{{0, 5}, 5}, {{15, 5}, 15}}};
  struct {
    uint8_t side, pathPart;
    Vec2 position;
    // On part 1, (10, 5) lies 10 along the second leg: (5 + 10) / 20 = 0.75. A neutral payload has
    // come 0, wherever it stands.
    Fixed percent;
  } cases[] = {{Payload::NEUTRAL, 0, {0, 2}, 0}, {1, 0, {0, 2}, 0.1_fp}, {1, 1, {10, 5}, 0.75_fp}, {1, 1, {15, 5}, 1}};
  for (auto [side, pathPart, position, percent] : cases) {
    Fixed found = path.ComputePathPercent({.pathPart = pathPart, .side = side}, {.Position = position});
    CHECK(fixed::abs(found - percent) < 0.001_fp);
  }
}
