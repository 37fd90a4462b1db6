/*
 * Compiles small maps from strings and checks both the resulting data and how bodies move over
 * them in a running match. Yard joins a compiled map with a started match and sends single walkers
 * straight ahead; other cases look at the compiled result alone. Near the end, the maps in
 * content/maps are loaded and crowds follow found ways over them. Their folder is a relative path,
 * so the tests must run from the folder that contains it.
 */
#include "simulation/maps/MapCompiler.h"

#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>

#include "simulation/combat/FallingHelper.h"
#include "simulation/field/Layers.h"
#include "simulation/field/PhysicsSystem.h"
#include "simulation/model/TestMatch.h"

namespace {
// One piece for each way of placing: a wall, which may have doors, a hedge to hide in, and a block
// to stand on. Places and sizes in the cases below build on these numbers.
const char* PIECES = "piece wall 4x1 high 4\npiece hedge 6x2 high 2 hides\npiece block 3x3 high 2 top\n";

// A platform with a ramp from the left, and a bridge above open ground.
const char* YARD =
    "area 40x30\n"
    "platform 8,0 8x8 high 2\n"
    "ramp 1,0 6x4 high 2\n"
    "deck 0,10 8x4 high 3\n"
    "ramp -8,10 8x4 high 3\n";

struct Yard : TestMatch {
  CompiledMap map;
  // Refers to the map itself, not to the pointer, which the constructor moves into the assets.
  // `map` has to be declared first, because it is read here.
  const GameMapData& data = *map.data;

  explicit Yard(const char* text = YARD) : map(compileMap("Yard", PIECES, text)) {
    // Maps for this struct must be free of mistakes; those with mistakes are compiled without it.
    CHECK(map.mistakes.empty());
    simulation.fallSpeedUp = 20;
    for (auto& part : map.parts) assets.add(std::move(part));
    config.Map = assets.add(std::move(map.data)).Id;
    start<PhysicsSystem>();
  }

  struct Walk {
    // The greatest height reached, at least 0 as it starts there.
    Fixed highest;
    Vec2 end;
  };
  // Lets somebody go straight on for three seconds.
  Walk walkFrom(Vec2 from, Vec2 velocity) {
    Frame& f = *frame;
    EntityRef walker = f.create();
    Transform2D& transform = f.add<Transform2D>(walker, {from, 0});
    TransformVertical& vertical = f.add<TransformVertical>(walker, {0, 1.8_fp});
    FallData& fall = f.add<FallData>(walker);
    f.add<Collider2D>(walker, {.shape = Shape2D::circle(0.5_fp), .layer = 10});
    Body2D& body = f.add<Body2D>(walker);
    Walk walk{};
    // 180 ticks, at 60 a second.
    for (int i = 0; i < 180; i++) {
      // Set before each tick, so that running into something doesn't end the walk for good.
      body.velocity = velocity;
      tick();
      FallingHelper::FallUpdate(f, walker, transform, vertical, fall, 0.5_fp);
      walk.highest = fixed::max(walk.highest, vertical.Position);
    }
    walk.end = transform.Position;
    // Removed at once, so that the next walk in the same yard doesn't run into this walker.
    f.destroy(walker);
    f.commit();
    return walk;
  }
  Fixed walk(Vec2 from, Vec2 velocity) { return walkFrom(from, velocity).highest; }
  Vec2 ends(Vec2 from, Vec2 velocity) { return walkFrom(from, velocity).end; }
};
}  // namespace

TEST_CASE("one gets onto a platform by its ramp, not through its sides, and walks below a bridge") {
  Yard yard;
  // 15 units from -6 lead to 9. The ramp lies between -2 and 4 and the platform between 4 and 12,
  // so the walk ends on top, at 2.
  CHECK(yard.walk({-6, 0}, {5, 0}) == 2);
  // The platform's right side, at 12, stops this one on the ground.
  CHECK(yard.walk({19, 0}, {-5, 0}) == 0);
  // At x = 3 the slope is 5/6 of the way up, about 1.67 high.
  CHECK(yard.walk({3, 6}, {0, -5}) == 0);    // up the ramp's side, where it is too high
  // The ramp goes from -12 to -4 and the bridge from -4 to 4, so this walk ends in the bridge's
  // middle.
  CHECK(yard.walk({-15, 10}, {5, 0}) == 3);  // over the bridge
  // From y = 14 to 8, right across the space below the bridge, which spans 8 to 12.
  CHECK(yard.walk({1, 14}, {0, -2}) == 0);   // below the bridge
}

TEST_CASE("whoever comes down on what has no top ends beside it, not in it") {
  TestMatch match;
  // The container has no `top`, so nobody may stand on it. Its half sizes, 3 and 1.2, are the
  // limits checked below, and the heroes start at height 4, above its 2.5.
  CompiledMap map = compileMap("Quay", "piece container 6x2.4 high 2.5\n", "area 40x30\ncontainer 0,0");
  match.simulation.fallSpeedUp = 20;
  for (auto& part : map.parts) match.assets.add(std::move(part));
  match.config.Map = match.assets.add(std::move(map.data)).Id;
  Frame& f = match.start<PhysicsSystem>();
  for (Vec2 place : {Vec2{0, 0}, Vec2{2, 0.5_fp}, Vec2{-2.5_fp, -1}}) {
    EntityRef hero = f.create();
    Transform2D& transform = f.add<Transform2D>(hero, {place, 0});
    TransformVertical& vertical = f.add<TransformVertical>(hero, {4, 1.8_fp});
    FallData& fall = f.add<FallData>(hero);
    f.add<Collider2D>(hero, {.shape = Shape2D::circle(0.5_fp), .layer = Layers::CHARACTER});
    f.add<Body2D>(hero);
    for (int i = 0; i < 120; i++) {
      match.tick();
      FallingHelper::FallUpdate(f, hero, transform, vertical, fall, 0.5_fp);
    }
    CHECK(vertical.Position == 0);
    // Being outside along one axis is enough. The extra brackets are needed because doctest can't
    // take apart an expression with ||.
    CHECK((fixed::abs(transform.Position.x) > 3 || fixed::abs(transform.Position.y) > 1.2_fp));
    f.destroy(hero);
    f.commit();
  }
}

TEST_CASE("ways lead where walkers get: round a platform to its ramp, and onto a bridge from its end") {
  Yard yard;
  const Frame& f = *yard.frame;
  std::vector<Vec2> corners;
  REQUIRE(yard.data.GetMainNavmesh(f).findPath({18, 0}, {8, 0}, ~0u, corners) == PathResult::Found);
  // The start is to the right of the platform and the ramp to its left, so the way must go round
  // and come in over the ramp's lower half.
  CHECK(std::any_of(corners.begin(), corners.end(), [](Vec2 corner) { return corner.x < 1; }));

  // The bridge has a mesh of its own, found at its height but not from the ground below. Its
  // single ramp gives it a single point to enter by.
  const NavMeshArea* bridge = yard.data.GetNavmeshArea({0, 10}, 3);
  REQUIRE(bridge != nullptr);
  CHECK(yard.data.GetNavmeshArea({0, 10}, 0) == nullptr);
  REQUIRE(bridge->enterPoints.size() == 1);
  Vec2 up = bridge->enterPoints[0];
  CHECK(yard.data.GetMainNavmesh(f).findPath({18, 0}, up, ~0u, corners) == PathResult::Found);
  // At the entrance, the height found there must choose the same mesh as the middle of the bridge,
  // or walkers would change meshes at the wrong place.
  CHECK(&yard.data.GetNavmesh(f, up, yard.data.GetHeightForPosition(up, 2.5_fp, 0.5_fp)) ==
        &yard.data.GetNavmesh(f, {0, 10}, 3));
  // Stepping off towards y = 18 must lead past the edge, to where the ground is the next floor.
  Vec2 off = yard.data.GetPointOnEdgeOfNavmesh({1, 11}, 3, {1, 18});
  CHECK(yard.data.GetHeightForPosition(off, 3, 0.5_fp) == 0);
}

TEST_CASE("a building with doors is entered through them, by those who walk") {
  // The house covers x from -14 to -2 and y from -4 to 4. Its left door is open from y = -0.5 to
  // 2.5, its right one from -3.5 to -0.5.
  Yard yard("area 40x30\nwall -8,0 12x8 left 1 right -2\n");
  // 12 units from -18 would end at -6, well inside.
  CHECK(yard.ends({-18, 1}, {4, 0}).x > -9);    // through the left door
  CHECK(yard.ends({-18, -2}, {4, 0}).x < -14);  // beside the door
  // The back has no door, so the walker stays beyond the wall at y = 4.
  CHECK(yard.ends({-8, 10}, {0, -4}).y > 4);
  std::vector<Vec2> corners;
  const Frame& f = *yard.frame;
  REQUIRE(yard.data.GetMainNavmesh(f).findPath({-18, 0}, {-8, 0}, ~0u, corners) == PathResult::Found);
  // The doors are wide enough for the main mesh, but the one for giants doesn't reach inside.
  CHECK_FALSE(yard.data.GetGiantNavmesh(f).contains({-8, 0}, 0));
  CHECK(yard.data.IsInsideHideableBuilding({-8, 0}));
  CHECK_FALSE(yard.data.isOpenToSky({-8, 0}));
  CHECK(yard.data.isOpenToSky({-8, 5}));
}

TEST_CASE("a mirrored building has its doors where a mirror shows them") {
  CompiledMap map =
      compileMap("Street", PIECES, "area 60x60\nrepeat mirrored\nwall 15,0 12x8 turned 30 left 1 front 2 wide 2\n");
  CHECK(map.mistakes.empty());
  REQUIRE(map.data->buildings.size() == 2);
  // Doors are listed in the same order of sides in both houses, left before front, so equal
  // indices belong together.
  for (size_t i = 0; i < 2; i++) {
    const Building::Door &door = map.data->buildings[0].doors[i], &other = map.data->buildings[1].doors[i];
    // Turning rounds in fixed point, so the places can't be compared exactly.
    CHECK(distance(other.place, {-door.place.x, door.place.y}) < 0.01_fp);
    CHECK(distance(other.outward, {-door.outward.x, door.outward.y}) < 0.01_fp);
  }
}

TEST_CASE("a pocket behind a wall is no place to stay in") {
  // The wall stands across the platform's corner at 7.5,7.5 and leaves only narrow gaps at its
  // ends. The point 6.7,6.7 lies behind it, 3,3 on the open side.
  CompiledMap map = compileMap(
      "Corner", PIECES, "area 40x30\nplatform 0,0 15x15 high 2\nramp -10.5,0 6x4 high 2\nwall 5.5,5.5 turned 135\n");
  CHECK(map.mistakes.empty());
  // No match runs here, so the main mesh is looked up among the parts by its Id.
  for (auto& part : map.parts)
    if (auto* mesh = dynamic_cast<NavMesh*>(part.get()); mesh && mesh->Id == map.data->mainNavMesh) {
      CHECK(mesh->contains({3, 3}, 0));
      CHECK_FALSE(mesh->contains({6.7_fp, 6.7_fp}, 0));
    }
}

TEST_CASE("whoever steps off a bridge falls, also beside the wider platform that it leads to") {
  CompiledMap map = compileMap("Gap", PIECES,
                               "area 40x30\n"
                               "platform 5.5,0 7x12 high 2.6\n"
                               "ramp 12.5,0 7x4 high 2.6 turned 180\n"
                               "deck 0,0 4x4 high 2.6\n"
                               "platform -5.5,0 7x12 high 2.6\n"
                               "ramp -12.5,0 7x4 high 2.6\n");
  CHECK(map.mistakes.empty());
  // The way towards -7,-12 passes close to the left platform, which begins at x = -2 and reaches
  // down to y = -6. The point must still lie over the gap, with the ground below it, and not on
  // that platform.
  Vec2 off = map.data->GetPointOnEdgeOfNavmesh({0, 0}, 2.6_fp, {-7, -12});
  CHECK(map.data->GetHeightForPosition(off, 2.6_fp, 0.5_fp) == 0);
}

TEST_CASE("a line can stand for several places") {
  CompiledMap map = compileMap("Yard", PIECES,
                               "area 40x40\nrepeat quarters\nwall 10,5 turned 30\nrepeat mirrored\nteam 6,2 2x2 turned "
                               "30\nrepeat once\nblock 0,0");
  CHECK(map.mistakes.empty());
  std::vector<StaticCollider> walls = map.data->colliders();
  // The copies keep their order: 10,5, then -5,10, -10,-5 and 5,-10.
  CHECK(walls[1].position == Vec2{-5, 10});
  CHECK(walls[3].position == Vec2{5, -10});
  // 30 + 90 = 120 degrees, which is two thirds of PI.
  CHECK(fixed::abs(walls[1].rotation - fixed::PI * 2 / 3) < 0.001_fp);
  REQUIRE(map.data->playerSpawnAreasByTeam.size() == 2);
  CHECK(map.data->playerSpawnAreasByTeam[1].center == Vec2{-6, 2});
  // The mirror makes 180 - 30 = 150 degrees of it, five sixths of PI.
  CHECK(fixed::abs(map.data->playerSpawnAreasByTeam[1].rotation - fixed::PI * 5 / 6) < 0.001_fp);
  // Compiling the same text twice must give the same hash, and another text a different one.
  CHECK(map.data->hash == compileMap("Yard", PIECES,
                                     "area 40x40\nrepeat quarters\nwall 10,5 turned 30\nrepeat mirrored\nteam 6,2 2x2 "
                                     "turned 30\nrepeat once\nblock 0,0")
                              .data->hash);
  CHECK(map.data->hash != compileMap("Yard", PIECES, "area 40x40\n").data->hash);
}

TEST_CASE("mistakes are told with their line") {
  // Each line must break one rule alone. The ramp of 6x3, for instance, is gentle enough, as 2 is
  // below 6 * 0.39, and fails only because no platform is at its end.
  struct {
    const char *line, *told;
  } cases[] = {
      {"wal 1,1", "there is neither a word nor a piece 'wal'"},
      {"wall turned 20", "wall needs a place, such as 3,-4"},
      {"wall 1,1 hihg 3",
       "wall doesn't take 'hihg'; it takes at size? radius? high? turned? left? right? front? back? wide?"},
      {"wall 1,1 5", "the number 5 has no name before it"},
      {"wall 1,1 4x0", "a size must be above 0"},
      {"wall 30,1", "wall lies outside the map's area"},
      {"wall 5,5 8x6 left 2", "the door left doesn't fit into its wall"},
      {"hedge 5,5 8x6 left", "only buildings with corners have doors"},
      {"ramp 1,1 2x2 high 2", "a ramp rises, by less than 0.4 of its length"},
      {"ramp 1,1 6x3 high 2", "the ramp's upper end meets no platform of its height"},
      {"wall 5,5\nteam 5,5 2x2", "the middle of team stands in a wall"},
      {"repeat quarters\nramp 7,7 2x2 high 2", "a ramp rises, by less than 0.4 of its length"},
      {"platform 8,0 8x8 high 2", "no way leads to the platform"},
      {"platform 8,0 8x8 high 0.4\ncrate 8,0", "a small crate stands on the ground only"},
      {"wall 10,0 1x40\nteam 15,0 2x2", "no way leads to the middle of team"},
      {"wall 5,5\nbonus 5,6.2", "all of this place is too near to walls for items"},
  };
  for (auto& c : cases) {
    CompiledMap map = compileMap("Yard", PIECES, std::string("area 40x30\ncrate -10,0\n") + c.line);
    CAPTURE(c.line);
    // Under `repeat quarters` the steep ramp fails four times, so this also checks that it is
    // reported once.
    REQUIRE(map.mistakes.size() == 1);
    // Two lines come before the case. If it has two of its own, the second is the faulty one,
    // hence 4.
    CHECK(map.mistakes[0] == std::string("Yard.map:") + (std::strchr(c.line, '\n') ? "4" : "3") + ": " + c.told);
  }
}

// Walks along paths over the map as a hero would, and returns the places where the hero got stuck.
static std::vector<std::string> stuckPlaces(const std::string& name) {
  // Sends 40 walkers from one random point to the next for 40 seconds. A walker that needs much
  // longer than its way should take counts as stuck.
  TestMatch match;
  match.simulation.fallSpeedUp = 20;
  // Mistakes from loading open the list, so they fail the test as well.
  std::vector<std::string> told = loadMap(match.assets, "content/maps", name);
  match.config.Map = match.assets.find<GameMapData>("Maps/" + name)->Id;
  Frame& f = match.start<PhysicsSystem>();
  const NavMesh& ground = mapData(f).GetMainNavmesh(f);
  // In a match, rules decide who may pass a collider that has an asset. This test runs without these rules, so it
  // switches such colliders off.
  for (size_t i = 0; i < mapData(f).colliders().size(); i++)
    if (mapData(f).colliders()[i].asset) f.Physics().switchStatic(int(i), false);

  struct Walker {
    EntityRef entity;
    std::vector<Vec2> way;
    int patience = 0;
    Vec2 from;
  };
  auto anyPlace = [&f] {
    Vec2 place;
    // One try may find no point, so it is repeated until one does.
    while (!mapData(f).GetRandomPointOnMainNavmesh(f, place)) {
    }
    return place;
  };
  std::vector<Walker> walkers(40);
  for (Walker& walker : walkers) {
    walker.from = anyPlace();
    walker.entity = f.create();
    f.add<Transform2D>(walker.entity, {walker.from, 0});
    f.add<TransformVertical>(walker.entity, {mapData(f).GetHeightForPosition(walker.from, 50, 0.5_fp), 1.8_fp});
    f.add<FallData>(walker.entity);
    f.add<Collider2D>(walker.entity,
                      {.shape = Shape2D::circle(0.5_fp), .layer = Layers::FLYING_ITEM});  // collides only with the map
    f.add<Body2D>(walker.entity);
  }
  for (int frame = 0; frame < 40 * 60; frame++) {
    for (Walker& walker : walkers) {
      Transform2D& transform = f.need<Transform2D>(walker.entity);
      // A walker needs a new way when it has arrived or when its patience, counted in ticks, runs
      // out. Only the latter is reported.
      if (walker.way.empty() || --walker.patience < 0) {
        if (!walker.way.empty()) {
          told.push_back(name + ": stuck at " + transform.Position.x.text() + "," + transform.Position.y.text() +
                         " on the way from " + walker.from.x.text() + "," + walker.from.y.text() + " to " +
                         walker.way.back().x.text() + "," + walker.way.back().y.text());
          // Back to where this way began, so that the walker can go on to try others.
          transform.Position = walker.from;
        }
        walker.from = transform.Position;
        // If no way comes out of this, it stays empty and the walker tries another aim in the next
        // tick.
        ground.findPath(walker.from, anyPlace(), ~uint64_t(0), walker.way);
        Fixed length = 0;
        for (Vec2 at = walker.from; Vec2 corner : walker.way) {
          length += distance(at, corner);
          at = corner;
        }
        // Walkers move at 6 units a second but get the time for 5, and 90 ticks more. For 30 units
        // that is 450 ticks, where 300 would do.
        walker.patience = (length * 60 / 5).ceil() + 90;
      }
      // A walker covers 0.1 units a tick, so it can't leap over a corner's circle, which is 0.3
      // wide.
      if (!walker.way.empty() && distance(transform.Position, walker.way.front()) < 0.15_fp)
        walker.way.erase(walker.way.begin());
      f.need<Body2D>(walker.entity).velocity =
          walker.way.empty() ? Vec2() : (walker.way.front() - transform.Position).normalized() * 6;
      FallingHelper::FallUpdate(f, walker.entity, transform, f.need<TransformVertical>(walker.entity),
                                f.need<FallData>(walker.entity), 0.5_fp);
    }
    match.tick();
  }
  return told;
}

TEST_CASE("the maps that we ship have no mistakes, and whoever follows a way arrives") {
  // FAIL_CHECK goes on after a failure, so one run tells all stuck places of all maps.
  for (const std::string& name : mapNames("content/maps"))
    for (const std::string& place : stuckPlaces(name)) FAIL_CHECK(place);
}

TEST_CASE("a variant of a map is a file of its own; one that doesn't exist is the map itself") {
  const std::string folder = (std::filesystem::temp_directory_path() / "map-variants").string();
  std::filesystem::create_directories(folder);
  // Only the files' names matter here, so both hold the same text.
  std::ofstream(folder + "/Yard.map") << YARD;
  std::ofstream(folder + "/Yard#2.map") << YARD;
  // There are no files for 0 and 1, so the plain name comes back.
  CHECK(variantOf(folder, "Yard", 0) == "Yard");
  CHECK(variantOf(folder, "Yard", 1) == "Yard");
  CHECK(variantOf(folder, "Yard", 2) == "Yard#2");
  std::filesystem::remove_all(folder);
}
