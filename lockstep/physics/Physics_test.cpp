#include "lockstep/physics/Physics.h"

#include <doctest/doctest.h>

#include "lockstep/state/FrameBase.h"

namespace {
constexpr Fixed TICK = Fixed::ratio(1, 60);

struct World : CollisionListener2D {
  Assets assets;
  StaticColliders statics;
  PhysicsState2D state;
  FrameBase f{(Components::setUp(registerPhysicsComponents), assets)};
  Physics2D physics{f, statics, state};
  Physics2D::Layers layers;
  std::vector<std::string> heard;
  EntityRef ghost;  // passes through everybody

  World() { layers.fill(~0u); }

  EntityRef add(Shape2D shape, Vec2 position, std::optional<Vec2> velocity = {}, uint16_t callbacks = 0, bool isTrigger = false) {
    EntityRef entity = f.create();
    f.add<Transform2D>(entity, {position, 0});
    f.add<TransformVertical>(entity, {0, 2});
    f.add<Collider2D>(entity, {.shape = shape, .isTrigger = isTrigger, .callbacks = callbacks});
    if (velocity) f.add<Body2D>(entity, {.velocity = *velocity});
    return entity;
  }
  Vec2 at(EntityRef entity) { return f.get<Transform2D>(entity)->Position; }
  void run(int steps) { while (steps--) physics.Step(TICK, layers, *this); }

  void onCollision(CollisionInfo2D& info) override {
    heard.push_back("hit " + std::to_string(info.isStatic() ? -info.staticIndex : info.other.index));
    info.ignore |= ghost && (info.entity == ghost || info.other == ghost);
  }
  void onCollisionEnter(CollisionInfo2D& info) override { heard.push_back("enter " + std::to_string(info.other.index)); }
  void onTrigger(CollisionInfo2D& info) override { heard.push_back("trigger " + std::to_string(info.other.index)); }
};
}  // namespace

TEST_CASE("a body slides along a wall, passes over a low one and stops in a corner") {
  World world;
  world.statics.setColliders({{.shape = Shape2D::box({0.5_fp, 20}), .position = {5, 0}, .heights = {0, 3}},
                              {.shape = Shape2D::box({0.5_fp, 20}), .position = {2, 0}, .heights = {-2, 0}},
                              {.shape = Shape2D::box({20, 0.5_fp}), .position = {0, 10}, .rotation = 0, .heights = {0, 3}}});
  EntityRef walker = world.add(Shape2D::circle(0.5_fp), {0, 0}, Vec2{5, 5});
  for (int i = 0; i < 90; i++) {
    world.f.get<Body2D>(walker)->velocity = {5, 5};
    world.run(1);
  }
  CHECK(fixed::abs(world.at(walker).x - 4) < 0.01_fp);
  CHECK(world.at(walker).y > 6);
  for (int i = 0; i < 90; i++) {
    world.f.get<Body2D>(walker)->velocity = {5, 5};
    world.run(1);
  }
  CHECK(fixed::abs(world.at(walker).x - 4) < 0.01_fp);
  CHECK(fixed::abs(world.at(walker).y - 9) < 0.01_fp);

  world.physics.SwitchStatic(0, false);
  world.f.get<Body2D>(walker)->velocity = {5, 0};
  world.run(60);
  CHECK(world.at(walker).x > 8);
}

TEST_CASE("bodies push each other by their weight, unless a listener lets them pass") {
  World world;
  EntityRef light = world.add(Shape2D::circle(1), {0, 0}, Vec2{2, 0}, Collider2D::COLLISION | Collider2D::COLLISION_ENTER);
  EntityRef heavy = world.add(Shape2D::circle(1), {2.5_fp, 0}, Vec2{});
  world.f.get<Body2D>(heavy)->mass = 1000;
  world.run(60);
  CHECK(world.at(heavy).x < 2.6_fp);
  CHECK(world.at(light).x < 0.6_fp);
  CHECK(std::count(world.heard.begin(), world.heard.end(), "enter 1") == 1);

  world.ghost = light;
  world.f.get<Body2D>(light)->velocity = {4, 0};
  world.run(60);
  CHECK(world.at(light).x > 4);
}

TEST_CASE("triggers are told each step of an overlap and hold nobody up") {
  World world;
  EntityRef pad = world.add(Shape2D::circle(1), {1, 0}, {}, 0, true);
  EntityRef walker = world.add(Shape2D::circle(0.5_fp), {0, 0}, Vec2{6, 0}, Collider2D::TRIGGER);
  world.run(2);
  CHECK(world.heard == std::vector<std::string>{"trigger " + std::to_string(pad.index), "trigger " + std::to_string(pad.index)});
  world.run(58);
  CHECK(world.at(walker).x > 5.9_fp);
}

TEST_CASE("queries tell what is there: statics first, of the wanted layers, kinds and heights") {
  World world;
  world.statics.setColliders({{.shape = Shape2D::box({1, 1}), .position = {10, 0}, .rotation = fixed::QUARTER_PI, .layer = 17, .heights = {0, 3}},
                              {.shape = Shape2D::circle(1), .position = {4, 0}, .layer = 18, .heights = {5, 6}}});
  EntityRef body = world.add(Shape2D::circle(0.5_fp), {7, 0}, Vec2{});
  EntityRef crate = world.add(Shape2D::box({1, 0.5_fp}), {13, 0});
  auto names = [&](const std::vector<Hit2D>& hits) {
    std::string text;
    for (const Hit2D& hit : hits) text += hit.staticIndex >= 0 ? "S" + std::to_string(hit.staticIndex) : hit.entity == body ? "B" : hit.entity == crate ? "C" : "?";
    return text;
  };
  Shape2D wide = Shape2D::circle(8);
  CHECK(names(world.physics.Overlap(wide, {8, 0}, 0, ~0u)) == "S0S1BC");
  CHECK(names(world.physics.Overlap(wide, {8, 0}, 0, ~0u, HIT_ALL, {0, 4})) == "S0BC");
  CHECK(names(world.physics.Overlap(wide, {8, 0}, 0, 1 << 18)) == "S1");
  CHECK(names(world.physics.Overlap(wide, {8, 0}, 0, ~0u, HIT_DYNAMICS)) == "B");

  std::vector<Hit2D> ray = world.physics.Raycast({0, 0}, {1, 0}, 20, ~0u, HIT_ALL, {0, 4});
  CHECK(names(ray) == "BS0C");
  CHECK(fixed::abs(ray[0].distance - 6.5_fp) < 0.001_fp);
  CHECK(fixed::abs(ray[1].distance - 8.5858_fp) < 0.001_fp);  // a corner of the turned box
  CHECK(names(world.physics.Raycast({0, 0}, {1, 0}, 6, ~0u, HIT_ALL, {0, 4})).empty());
}
