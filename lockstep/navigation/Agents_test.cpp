/*
 * Runs the navigation tick in a small world and checks where the agents end up. World registers
 * the components, carves a mesh with a wall and records the flags of reached waypoints. The tests
 * place agents, call tick() for some seconds of game time, then look at positions, velocities and
 * flags.
 */
#include "lockstep/navigation/Agents.h"

#include <doctest/doctest.h>

#include "lockstep/navigation/Carving.h"
#include "lockstep/physics/Physics.h"
#include "lockstep/state/FrameBase.h"

namespace {
constexpr Fixed TICK = Fixed::ratio(1, 60);
constexpr uint64_t ALL = ~uint64_t(0);

// A wall of 2 by 12 in the middle of a square. Bodies go where their velocity leads them, through anything.
struct World : NavigationListener {
  Assets assets;
  FrameBase frame;
  NavMesh* mesh;
  AgentConfig* config;
  std::vector<int> reached;  // flags of the waypoints reached

  // The comma operator registers the components before the frame is constructed. `assets` is
  // declared above `frame` because the frame is constructed from it.
  World()
      : frame((Components::setUp([] {
                 Components::add<Transform2D>("Transform2D");
                 Components::add<Body2D>("Body2D");
                 registerNavigationComponents();
               }),
               assets)) {
    Carving ground;
    ground.add(boxShape({0, 0}, {10, 10}));
    ground.remove(boxShape({0, 0}, {1, 6}));
    mesh = &static_cast<NavMesh&>(assets.add(std::make_unique<NavMesh>(ground.polygons())));
    auto made = std::make_unique<AgentConfig>();
    made->path = "agent";
    config = &static_cast<AgentConfig&>(assets.add(std::move(made)));
  }
  void onWaypointReached(FrameBase&, EntityRef, Vec2, int flags) override { reached.push_back(flags); }

  EntityRef agent(Vec2 position, Vec2 target) {
    EntityRef entity = frame.create();
    frame.add<Transform2D>(entity, {position, 0});
    frame.add<Body2D>(entity);
    frame.add<SteeringAgent>(entity).maxSpeed = 4;
    frame.add<AvoidanceAgent>(entity);
    frame.add<PathFinder>(entity, {.config = config->Id}).setTarget(frame, target, *mesh);
    return entity;
  }
  void tick() {
    frame.Number++;
    updateNavigation(frame, TICK, ALL, *this);
    for (auto [entity, transform, body] : frame.each<Transform2D, Body2D>()) transform.Position += body.velocity * TICK;
  }
};
}  // namespace

TEST_CASE("an agent walks round the wall, arrives and says so once") {
  World world;
  EntityRef agent = world.agent({-5, 0}, {5, 0});
  const Vec2& position = world.frame.need<Transform2D>(agent).Position;
  // The way round two of the wall's corners is about 16.4 units, or 4.1 seconds at speed 4. Six
  // seconds leave time to speed up and slow down.
  for (int i = 0; i < 60 * 6; i++) {
    world.tick();
    REQUIRE(distance(position, world.mesh->closestPoint(position, 5, ALL).value()) < 0.2_fp);
  }
  CHECK(distance(position, {5, 0}) <= 0.1_fp);
  CHECK(world.frame.need<Body2D>(agent).velocity == Vec2{});
  // Two corners of the wall, then the target. A resting agent that reported again would add a flag
  // here.
  CHECK(world.reached == std::vector{0, 0, NavigationListener::LAST_WAYPOINT});

  auto& finder = world.frame.need<PathFinder>(agent);
  finder.setTarget(world.frame, {5, 0.4_fp}, *world.mesh);  // so near to the old target that the agent keeps resting
  CHECK_FALSE(finder.isActive);
  finder.setTarget(world.frame, {5, 1}, *world.mesh);
  CHECK(finder.isActive);
}

TEST_CASE("agents pass a barrel and each other without touching") {
  World world;
  EntityRef barrel = world.frame.create();
  // The barrel isn't cut out of the mesh, so both paths lead through it and only avoidance keeps
  // the agents off.
  world.frame.add<Transform2D>(barrel, {{5, 0.2_fp}, 0});
  world.frame.add<AvoidanceObstacle>(barrel, {.radius = 1});
  const Vec2& one = world.frame.need<Transform2D>(world.agent({5, -8}, {5, 8})).Position;
  const Vec2& two = world.frame.need<Transform2D>(world.agent({5.2_fp, 8}, {5.2_fp, -8})).Position;
  Fixed nearest = 99;
  for (int i = 0; i < 60 * 8; i++) {
    world.tick();
    // Agents of radius 0.5 touch each other at a distance of 1 and the barrel at 1.5. With 0.5
    // taken off the latter, one limit serves both.
    nearest = fixed::min(
        nearest,
        fixed::min(distance(one, two), fixed::min(distance(one, {5, 0.2_fp}), distance(two, {5, 0.2_fp})) - 0.5_fp));
  }
  CHECK(nearest > 0.95_fp);
  CHECK(distance(one, {5, 8}) <= 0.1_fp);
  CHECK(distance(two, {5.2_fp, -8}) <= 0.1_fp);
}
