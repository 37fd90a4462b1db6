/*
 * Plays small scenes through the physics engine and checks where bodies end up, what listeners
 * hear and what queries find. A test places static colliders and entities, lets the world advance
 * with run, or with press to keep renewing the velocities, and then looks at positions or at the
 * strings that World has noted. Steps last a sixtieth of a second, so 60 of them at speed 6 cover
 * 6 units. Random scenes have fixed seeds and so repeat exactly, and where a check could pass
 * because nothing happened, a count at the end makes sure that enough did.
 */
#include "lockstep/physics/BodyWorld.h"

#include <doctest/doctest.h>

namespace {
// Notes the callbacks as text in the order they come, so that a test can compare both what was
// told and in which order.
struct World final : BodyWorld {
  std::vector<std::string> heard;
  EntityRef ghost;  // passes through everybody

  using BodyWorld::BodyWorld;
  // The statics are built anew from the collider list, while the frame and state are copied. The
  // notes and the ghost stay behind: a copy starts with an empty heard.
  World(const World& other) : BodyWorld(other.statics.colliders()) {
    f.Copy(other.f);
    state = other.state;
  }

  void onCollision(CollisionInfo2D& info) override {
    heard.push_back("hit " + std::to_string(info.isStatic() ? -info.staticIndex : info.other.index));
    // The |= keeps an ignore that is already set, and without a ghost it changes nothing.
    info.ignore |= ghost && (info.entity == ghost || info.other == ghost);
  }
  void onCollisionEnter(CollisionInfo2D& info) override {
    heard.push_back("enter " + std::to_string(info.other.index));
  }
  void onTrigger(CollisionInfo2D& info) override { heard.push_back("trigger " + std::to_string(info.other.index)); }
};
}  // namespace

TEST_CASE("a body slides along a wall, passes over a low one and stops in a corner") {
  World world;
  world.statics.setColliders(
      {{.shape = Shape2D::box({0.5_fp, 20}), .position = {5, 0}, .heights = {0, 3}},
       {.shape = Shape2D::box({0.5_fp, 20}), .position = {2, 0}, .heights = {-2, 0}},
       {.shape = Shape2D::box({20, 0.5_fp}), .position = {0, 10}, .rotation = 0, .heights = {0, 3}}});
  EntityRef walker = world.add(Shape2D::circle(0.5_fp), {0, 0}, Vec2());
  world.press({5, 5}, 90);
  // The wall's near face is at 5 - 0.5 = 4.5, and the circle's radius of 0.5 holds its centre at
  // 4. The lower wall at x = 2 ends at height 0 and must not stop it on the way.
  CHECK(fixed::abs(world.at(walker).x - 4) < 0.02_fp);
  CHECK(world.at(walker).y > 6);
  world.press({5, 5}, 90);
  CHECK(fixed::abs(world.at(walker).x - 4) < 0.02_fp);
  // The upper wall's face is at 9.5, so the centre rests at 9.
  CHECK(fixed::abs(world.at(walker).y - 9) < 0.02_fp);

  // Static 0 is the first in the list, the wall at x = 5. With it off, a second at speed 5 leads
  // from 4 to about 9.
  world.physics.switchStatic(0, false);
  world.f.need<Body2D>(walker).velocity = {5, 0};
  world.run(60);
  CHECK(world.at(walker).x > 8);
}

TEST_CASE("bodies push each other by their weight, unless a listener lets them pass") {
  World world;
  EntityRef light =
      world.add(Shape2D::circle(1), {0, 0}, Vec2{2, 0}, Collider2D::COLLISION | Collider2D::COLLISION_ENTER);
  EntityRef heavy = world.add(Shape2D::circle(1), {2.5_fp, 0}, Vec2{});
  world.f.need<Body2D>(heavy).mass = 1000;
  world.run(60);
  CHECK(world.at(heavy).x < 2.6_fp);
  // The circles touch at a distance of 2, so the light one gets from 0 to about 0.5 and stays
  // there. Unhindered it would reach 2.
  CHECK(world.at(light).x < 0.6_fp);
  // They stay in touch for many steps, but the enter is told once. Index 1 is the heavy one, added
  // second.
  CHECK(std::count(world.heard.begin(), world.heard.end(), "enter 1") == 1);

  world.ghost = light;
  world.f.need<Body2D>(light).velocity = {4, 0};
  world.run(60);
  CHECK(world.at(light).x > 4);
}

TEST_CASE("triggers are told each step of an overlap and hold nobody up") {
  World world;
  EntityRef pad = world.add(Shape2D::circle(1), {1, 0}, {}, 0, true);
  EntityRef walker = world.add(Shape2D::circle(0.5_fp), {0, 0}, Vec2{6, 0}, Collider2D::TRIGGER);
  world.run(2);
  // The walker starts 1 from the pad and the radii add up to 1.5, so they overlap from the first
  // step. The pad asks for no callbacks, hence one note a step and not two.
  CHECK(world.heard ==
        std::vector<std::string>{"trigger " + std::to_string(pad.index), "trigger " + std::to_string(pad.index)});
  world.run(58);
  CHECK(world.at(walker).x > 5.9_fp);
}

TEST_CASE("all who overlap are told, by their numbers, while things rush about, come and go") {
  World world;
  RandomSession random(5);
  auto draw = [&random](int most) { return Vec2{random.nextFixed(-most, most), random.nextFixed(-most, most)}; };
  std::vector<EntityRef> living;
  auto add = [&] {
    living.push_back(world.add(Shape2D::circle(1), draw(8), draw(12), Collider2D::TRIGGER, true));
    // New entities reuse freed indices, so they don't belong at the end. The loops below rely on
    // this order to foretell the order of the notes.
    std::ranges::sort(living, {}, &EntityRef::index);
  };
  while (living.size() < 40) add();
  int told = 0;
  for (int step = 0; step < 120; step++) {
    if (step % 5 == 0) {  // the new entity takes over the index of the one destroyed, and lies elsewhere
      world.f.destroy(living[size_t(step) % living.size()]);
      living.erase(living.begin() + step % int(living.size()));
      world.f.commit();
      add();
    }
    if (step % 30 == 0) add();
    // Worked out before run(1), because a step tells of the overlaps at the places where it
    // begins. If entities 2 and 5 overlap, "trigger 5" comes first and "trigger 2" right after it,
    // and pairs follow by their lower index, then by their higher one.
    std::vector<std::string> expected;
    for (size_t a = 0; a < living.size(); a++)
      for (size_t b = a + 1; b < living.size(); b++)
        if (distance(world.at(living[a]), world.at(living[b])) < 2)
          for (EntityRef other : {living[b], living[a]}) expected.push_back("trigger " + std::to_string(other.index));
    world.heard.clear();
    world.run(1);
    CHECK(world.heard == expected);
    told += int(expected.size());
  }
  CHECK(told > 1000);
}

TEST_CASE("queries tell what is there: statics first, of the wanted layers, kinds and heights") {
  World world;
  world.statics.setColliders({{.shape = Shape2D::box({1, 1}),
                               .position = {10, 0},
                               .rotation = fixed::QUARTER_PI,
                               .layer = 17,
                               .heights = {0, 3}},
                              {.shape = Shape2D::circle(1), .position = {4, 0}, .layer = 18, .heights = {5, 6}}});
  EntityRef body = world.add(Shape2D::circle(0.5_fp), {7, 0}, Vec2{});
  EntityRef crate = world.add(Shape2D::box({1, 0.5_fp}), {13, 0});
  auto names = [&](const Hits2D& hits) {
    std::string text;
    for (const Hit2D& hit : hits)
      text += hit.staticIndex >= 0  ? "S" + std::to_string(hit.staticIndex)
              : hit.entity == body  ? "B"
              : hit.entity == crate ? "C"
                                    : "?";
    return text;
  };
  Shape2D wide = Shape2D::circle(8);
  CHECK(names(world.physics.overlap(wide, {8, 0}, 0, ~0u)) == "S0S1BC");
  // Static 1 spans heights 5 to 6 and so falls out of the range 0 to 4.
  CHECK(names(world.physics.overlap(wide, {8, 0}, 0, ~0u, HIT_ALL, {0, 4})) == "S0BC");
  CHECK(names(world.physics.overlap(wide, {8, 0}, 0, 1 << 18)) == "S1");
  CHECK(names(world.physics.overlap(wide, {8, 0}, 0, ~0u, HIT_DYNAMICS)) == "B");

  Hits2D ray = world.physics.raycast({0, 0}, {1, 0}, 20, ~0u, HIT_ALL, {0, 4});
  // Rays sort by distance and not by kind: the body is met at 7 - 0.5 = 6.5, the turned box at 10
  // minus the root of 2, the crate at 12.
  CHECK(names(ray) == "BS0C");
  CHECK(fixed::abs(ray[0].distance - 6.5_fp) < 0.001_fp);
  CHECK(fixed::abs(ray[1].distance - 8.5858_fp) < 0.001_fp);  // a corner of the turned box
  CHECK(names(world.physics.raycast({0, 0}, {1, 0}, 6, ~0u, HIT_ALL, {0, 4})).empty());
}

TEST_CASE("queries see what was moved, added and removed since the last step") {
  World world;
  EntityRef body = world.add(Shape2D::circle(0.5_fp), {0, 0}, Vec2{});
  auto isAt = [&](Vec2 place) { return !world.physics.overlap(Shape2D::circle(1), place, 0, ~0u).empty(); };
  CHECK(isAt({0, 0}));
  // No step runs between this write and the next query, so the query itself has to notice the
  // change.
  world.f.need<Transform2D>(body).Position = {20, 0};
  CHECK_FALSE(isAt({0, 0}));
  CHECK(isAt({20, 0}));
  world.f.remove<Collider2D>(body);
  CHECK_FALSE(isAt({20, 0}));
}

TEST_CASE("the nearest hit on a line is the first of all hits along it") {
  World world;
  RandomSession random(3);
  auto place = [&random] {
    return Vec2{random.nextFixed(Fixed(-30), Fixed(30)), random.nextFixed(Fixed(-30), Fixed(30))};
  };
  std::vector<StaticCollider> walls;
  for (int i = 0; i < 60; i++)
    walls.push_back({.shape = i % 3 ? Shape2D::box({2, 0.5_fp}) : Shape2D::circle(1),
                     .position = place(),
                     .rotation = Fixed(i % 4)});
  world.statics.setColliders(walls);
  for (int i = 0; i < 30; i++) world.add(Shape2D::circle(0.5_fp), place(), Vec2{});
  int hits = 0;
  for (int i = 0; i < 500; i++) {
    Vec2 from = place(), to = place(), way = to - from;
    std::optional<Hit2D> nearest = world.physics.line(from, to, ~0u);
    Hits2D all = world.physics.raycast(from, way / way.length(), way.length(), ~0u);
    REQUIRE(nearest.has_value() == !all.empty());
    if (!nearest) continue;
    hits++;
    // Compared for equality, without a tolerance: both calls must come to the same raw distance
    // and choose the same hit.
    CHECK(nearest->entity == all[0].entity);
    CHECK(nearest->staticIndex == all[0].staticIndex);
    CHECK(nearest->distance == all[0].distance);
  }
  CHECK(hits > 100);
  // A line without length has no direction to divide out, and must simply find nothing.
  CHECK_FALSE(world.physics.line({100, 0}, {100, 0}, ~0u));
}

TEST_CASE("a fast body doesn't pass a thin wall") {
  for (int speed : {20, 90, 400}) {
    World world;
    world.statics.setColliders({{.shape = Shape2D::box({0.05_fp, 30}), .position = {20, 0}, .rotation = 0.3_fp}});
    EntityRef body = world.add(Shape2D::circle(0.5_fp), {0, 0}, Vec2{speed, 0});
    // At speed 400 a step covers about 6.7 units, while the wall is 0.1 thick and the body 1 wide.
    // Looking at the end of a step alone would miss the wall.
    world.press({speed, 0}, 20);
    // The sign tells the side of the turned wall. The start, at {-20, 0} from its centre, gives
    // about +19, so a positive value means the body is still on that side.
    CHECK(cross(rotate({0, 1}, 0.3_fp), world.at(body) - Vec2{20, 0}) > 0);
  }
}

// The corner of a room, and a crowd that pushes into it.
static std::unique_ptr<World> crowd() {
  auto world = std::make_unique<World>();
  world->statics.setColliders({{.shape = Shape2D::box({0.5_fp, 30})}, {.shape = Shape2D::box({30, 0.5_fp})}});
  // Rows of 13 at a spacing of 2, so that nobody touches at first: number 27 stands in column 1 of
  // row 2, at {5, 7}.
  for (int i = 0; i < 150; i++)
    world->add(Shape2D::circle(0.5_fp), {3 + i % 13 * 2, 3 + i / 13 * 2}, Vec2{}, Collider2D::COLLISION_ENTER);
  return world;
}

TEST_CASE("a crowd pushed into a corner comes to rest, and nobody is squeezed into another or into a wall") {
  std::unique_ptr<World> world = crowd();
  world->press({-4, -4}, 60 * 20);
  std::vector<Vec2> before;
  for (auto [entity, transform] : world->f.each<Transform2D>()) before.push_back(transform.Position);
  world->press({-4, -4}, 60);
  for (size_t i = 0; i < before.size(); i++) {
    // This pairs the i-th transform with entity index i, which holds because crowd() adds the
    // entities in order and none is destroyed.
    Vec2 now = world->at(world->f.entities.at(int(i)));
    CHECK(distance(before[i], now) < 0.05_fp);
    // The walls' faces are at 0.5, so a centre at rest is at 1 or beyond. The 0.03 below that is
    // the overlap allowed.
    CHECK(fixed::min(now.x, now.y) > 0.97_fp);
    for (size_t j = 0; j < i; j++) CHECK(distance(before[i], before[j]) > 0.95_fp);
  }
}

TEST_CASE("a copy of a frame goes on like the original") {
  std::unique_ptr<World> world = crowd();
  world->press({-4, -4}, 200);
  World copy(*world);
  // The copy began with no notes, so the original has to drop its own before the two can be
  // compared.
  world->heard.clear();
  for (World* each : {world.get(), &copy}) each->press({-4, -3}, 200);
  // Equality to the last bit is the point here: in lockstep the smallest difference would grow
  // from step to step.
  for (auto [entity, transform] : world->f.each<Transform2D>()) CHECK(copy.at(entity) == transform.Position);
  CHECK(world->heard.size() > 10);
  CHECK(copy.heard == world->heard);
}
