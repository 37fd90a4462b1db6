// The crowd of a full match, 400 boxes and 150 circles that want to go somewhere: our engine against a floating-point
// one with the same scene. Both get new velocities for all bodies before each step, and the same queries.

#include <box2d/box2d.h>

#include "lockstep/physics/BodyWorld.h"
#include "tools/bench/Bench.h"

namespace {
constexpr int BOXES = 400, CIRCLES = 150, QUERIES = 100, HALF = 44;
constexpr Fixed RADIUS = 0.5_fp;

// The raw value has 16 fractional bits, so 0.5_fp, with raw 32768, becomes 0.5f. A float keeps 24
// significant bits, so large raw values get rounded here.
float real(Fixed value) { return float(value.raw) / 65536; }
b2Vec2 real(Vec2 v) { return {real(v.x), real(v.y)}; }

// The seed is fixed and braced lists are evaluated from left to right, so two runs build the same
// scene. A draw that is added, dropped or moved shifts whatever is drawn after it, and timings
// from before and after such a change no longer compare.
struct Scene {
  struct Box {
    Vec2 center, half;
    Fixed rotation;
  };
  struct Query {
    Vec2 from, direction;
  };
  std::vector<Box> boxes;
  std::vector<Vec2> circles;
  std::vector<Query> queries;
  std::array<Vec2, 64> courses;

  Scene() {
    RandomSession random(7);
    auto place = [&random] {
      return Vec2{random.nextFixed(Fixed(-HALF), Fixed(HALF)), random.nextFixed(Fixed(-HALF), Fixed(HALF))};
    };
    // Boxes with an even number are turned and those with an odd one stand upright, without
    // drawing an angle. Four places are left for the border.
    for (int i = 0; i < BOXES - 4; i++)
      boxes.push_back({place(),
                       {random.nextFixed(0.3_fp, 2_fp), random.nextFixed(0.3_fp, 1_fp)},
                       i % 2 ? Fixed() : random.nextFixed(Fixed(0), fixed::PI)});
    // The border closes the square in which places are drawn. The side walls are centred at x = 46
    // and -46 with a half width of 2, so their inner faces lie at 44 and -44. They reach 48 up and
    // down and so cover the corners, and the other two walls fit between them.
    for (int side : {-1, 1}) {
      boxes.push_back({{(HALF + 2) * side, 0}, {2, HALF + 4}});
      boxes.push_back({{0, (HALF + 2) * side}, {HALF, 2}});
    }
    for (int i = 0; i < CIRCLES; i++) circles.push_back(place());
    for (Vec2& course : courses) course = rotate({0, 6}, random.nextFixed(Fixed(0), fixed::TWO_PI));
    for (int i = 0; i < QUERIES; i++)
      queries.push_back({place(), rotate({0, 1}, random.nextFixed(Fixed(0), fixed::TWO_PI))});
  }
  // The velocity that a body wants. Every 64 steps it wants another one.
  Vec2 course(int body, int step) const { return courses[size_t((body * 7 + step / 64) % 64)]; }
};

struct Ours final : BodyWorld {
  const Scene& scene;
  int steps = 0;

  explicit Ours(const Scene& scene) : scene(scene) {
    std::vector<StaticCollider> walls;
    for (auto& box : scene.boxes)
      walls.push_back(
          {.shape = Shape2D::box(box.half), .position = box.center, .rotation = box.rotation, .heights = {0, 3}});
    statics.setColliders(std::move(walls));
    for (Vec2 position : scene.circles) add(Shape2D::circle(RADIUS), position, Vec2());
    // Random places can put circles inside boxes or one another, so these steps pull the crowd
    // apart before anything is measured.
    for (int i = 0; i < 300; i++) step();
  }
  void step() {
    press([this](int body) { return scene.course(body, steps); }, 1);
    // Counted up after press, because the callback reads steps while press runs.
    steps++;
  }
};

struct Peer {
  b2World world{b2Vec2(0, 0)};
  std::vector<b2Body*> bodies;
  const Scene& scene;
  int steps = 0;

  explicit Peer(const Scene& scene) : scene(scene) {
    for (auto& box : scene.boxes) {
      b2BodyDef def;
      def.position = real(box.center);
      def.angle = real(box.rotation);
      b2PolygonShape shape;
      shape.SetAsBox(real(box.half.x), real(box.half.y));
      b2FixtureDef fixture;
      fixture.shape = &shape;
      fixture.friction = 0;
      // Box2D clones the shape into the fixture, so the local shape may go out of scope here.
      world.CreateBody(&def)->CreateFixture(&fixture);
    }
    for (Vec2 position : scene.circles) {
      b2BodyDef def;
      def.type = b2_dynamicBody;
      def.position = real(position);
      def.fixedRotation = true;
      b2CircleShape shape;
      shape.m_radius = real(RADIUS);
      b2FixtureDef fixture;
      fixture.shape = &shape;
      fixture.density = 1;
      fixture.friction = 0;
      bodies.push_back(world.CreateBody(&def));
      bodies.back()->CreateFixture(&fixture);
    }
    for (int i = 0; i < 300; i++) step();
  }
  void step() {
    // This overwrites what the collisions of the last step made of the velocity. The index in
    // bodies is the index in scene.circles, as the constructor adds them in that order.
    for (size_t i = 0; i < bodies.size(); i++) bodies[i]->SetLinearVelocity(real(scene.course(int(i), steps)));
    world.Step(1 / 60.0f, 8, 3);
    steps++;
  }
  int overlap(Vec2 center, Fixed radius) {
    struct Found : b2QueryCallback {
      b2CircleShape circle;
      b2Transform at;
      int count = 0;
      bool ReportFixture(b2Fixture* fixture) override {
        // QueryAABB goes by enlarged bounding boxes and also reports fixtures that merely come
        // near, so the exact test decides what counts.
        count += b2TestOverlap(&circle, 0, fixture->GetShape(), 0, at, fixture->GetBody()->GetTransform());
        return true;
      }
    } found;
    found.circle.m_radius = real(radius);
    found.at.Set(real(center), 0);
    b2AABB box;
    found.circle.ComputeAABB(&box, found.at, 0);
    world.QueryAABB(&found, box);
    return found.count;
  }
  bool ray(Vec2 from, Vec2 to) {
    struct Nearest : b2RayCastCallback {
      bool hit = false;
      float ReportFixture(b2Fixture* fixture, const b2Vec2&, const b2Vec2&, float fraction) override {
        if (fixture->GetBody()->GetType() != b2_staticBody) return -1;  // the search goes on behind it
        hit = true;
        // The fraction cuts the ray off at this wall, so that farther ones drop out of the search.
        return fraction;
      }
    } nearest;
    world.RayCast(&nearest, real(from), real(to));
    return nearest.hit;
  }
};

const Scene scene;
int sink = 0;  // takes each answer, so that the compiler leaves no query out
}  // namespace

BENCH(step) {
  // The lambdas share ownership of the worlds, which therefore outlive this function. The worlds
  // also carry on from one call to the next, so a measured step starts where the last one ended.
  auto ours = std::make_shared<Ours>(scene);
  auto peer = std::make_shared<Peer>(scene);
  return {"physics step, 400 boxes and 150 circles / Box2D", [=] { ours->step(); }, [=] { peer->step(); }, 1};
}

BENCH(overlap) {
  auto ours = std::make_shared<Ours>(scene);
  auto peer = std::make_shared<Peer>(scene);
  return {"100 overlaps of a circle of 5 units / Box2D",
          [=] {
            // One side adds up indices and the other counts, so the two sums aren't meant to
            // match.
            for (auto& query : scene.queries)
              for (const Hit2D& hit : ours->physics.overlap(Shape2D::circle(5), query.from, 0, ~0u))
                sink += hit.staticIndex;
          },
          [=] {
            for (auto& query : scene.queries) sink += peer->overlap(query.from, 5);
          },
          1};
}

BENCH(ray) {
  auto ours = std::make_shared<Ours>(scene);
  auto peer = std::make_shared<Peer>(scene);
  return {"100 nearest walls on a line of 20 units / Box2D",
          [=] {
            // HIT_STATICS asks the same question as the peer's callback, which skips bodies that
            // aren't static.
            for (auto& query : scene.queries)
              sink += ours->physics.line(query.from, query.from + query.direction * 20, ~0u, HIT_STATICS).has_value();
          },
          [=] {
            for (auto& query : scene.queries) sink += peer->ray(query.from, query.from + query.direction * 20);
          },
          1};
}
