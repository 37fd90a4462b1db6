// Draws what bodies do: a crowd in a corner, slides along a wall, a fast one. ./run bodies FILE
// rooms: lockstep tools/picture
#include "lockstep/physics/Physics.h"
#include "lockstep/state/FrameBase.h"
#include "tools/picture/Picture.h"

static double real(Fixed value) { return double(value.raw) / 65536; }
static Picture::Point point(Vec2 v) { return {real(v.x), real(v.y)}; }

struct World : CollisionListener2D {
  Assets assets;
  StaticColliders statics;
  PhysicsState2D state;
  FrameBase f{(Components::setUp(registerPhysicsComponents), assets)};
  Physics2D physics{f, statics, state};
  Physics2D::Layers layers;
  std::vector<EntityRef> bodies;
  std::vector<Vec2> wishes;

  explicit World(std::vector<StaticCollider> walls) { layers.fill(~0u), statics.setColliders(std::move(walls)); }
  void add(Vec2 position, Vec2 wish) {
    EntityRef entity = f.create();
    f.add<Transform2D>(entity, {position, 0});
    f.add<Collider2D>(entity, {.shape = Shape2D::circle(0.5_fp)});
    f.add<Body2D>(entity);
    bodies.push_back(entity);
    wishes.push_back(wish);
  }
  Vec2 at(size_t body) const { return f.get<Transform2D>(bodies[body])->Position; }
  void step() {
    for (size_t i = 0; i < bodies.size(); i++) f.get<Body2D>(bodies[i])->velocity = wishes[i];
    physics.Step(Fixed::ratio(1, 60), layers, *this);
  }
  void onCollision(CollisionInfo2D&) override {}
  void onCollisionEnter(CollisionInfo2D&) override {}
  void onTrigger(CollisionInfo2D&) override {}
};

static void drawWalls(Picture& picture, const World& world, Picture::Point at) {
  for (const StaticCollider& wall : world.statics.colliders())
    picture.box({real(wall.position.x) + at.x, real(wall.position.y) + at.y}, point(wall.shape.extents), real(wall.rotation), Colour::hex(0x5a6274));
}

// All walk to the lower left; colour tells how far a body still moves in a step.
static void drawCrowd(Picture& picture, Picture::Point at) {
  World world({{.shape = Shape2D::box({0.5_fp, 15}), .position = {0, 14}}, {.shape = Shape2D::box({15, 0.5_fp}), .position = {14, 0}}});
  for (int i = 0; i < 150; i++) world.add({3 + i % 13 * 2, 3 + i / 13 * 2}, {-4, -4});
  constexpr int SECONDS = 20;
  for (int i = 0; i < SECONDS * 60; i++) world.step();
  std::vector<Vec2> before;
  for (size_t i = 0; i < 150; i++) before.push_back(world.at(i));
  for (int i = 0; i < 60; i++) world.step();
  drawWalls(picture, world, at);
  double most = 0, deepest = 0;
  for (size_t i = 0; i < 150; i++) {
    double moved = real(distance(before[i], world.at(i)));
    most = std::max(most, moved);
    for (size_t j = 0; j < i; j++) deepest = std::max(deepest, 1 - real(distance(world.at(i), world.at(j))));
    float heat = float(std::min(moved * 20, 1.0));
    picture.circle({real(world.at(i).x) + at.x, real(world.at(i).y) + at.y}, 0.5, {0.3f + 0.7f * heat, 0.8f - 0.5f * heat, 0.5f - 0.3f * heat, 0.85f});
  }
  char text[96];
  std::snprintf(text, sizeof text, "crowd: moved %.4f in a second, %.3f into each other", most, deepest);
  picture.text({at.x + 14, at.y - 1.6}, text, 0.9, Colour::hex(0xe8ecf4));
}

// From one place towards a wall at every angle, for two seconds.
static void drawSlides(Picture& picture, Picture::Point at) {
  World world({{.shape = Shape2D::box({14, 0.5_fp}), .position = {14, 0}}, {.shape = Shape2D::box({2, 0.5_fp}), .position = {24, 6}, .rotation = 0.6_fp}});
  world.layers.fill(0);
  world.layers[0] = 1;
  for (int angle = 10; angle < 180; angle += 10) {
    Fixed turned = fixed::PI * angle / 180 + fixed::HALF_PI;
    world.add({14, 4}, rotate({0, 5}, turned));
  }
  for (EntityRef body : world.bodies) world.f.get<Collider2D>(body)->layer = 1;
  world.layers[1] = 1;  // the wall, not each other
  drawWalls(picture, world, at);
  for (int i = 0; i < 150; i++) {
    world.step();
    for (size_t b = 0; b < world.bodies.size(); b++)
      if (i % 6 == 0) picture.circle({real(world.at(b).x) + at.x, real(world.at(b).y) + at.y}, 0.12, Colour::hex(b % 2 ? 0x50c8ff : 0xffc850));
  }
  picture.text({at.x + 14, at.y - 1.6}, "slides at any angle", 0.9, Colour::hex(0xe8ecf4));
}

// Four times as fast as a wall is thick, in each step.
static void drawFast(Picture& picture, Picture::Point at) {
  World world({{.shape = Shape2D::box({0.1_fp, 4}), .position = {20, 4}, .rotation = 0.3_fp}});
  for (int i = 0; i < 4; i++) world.add({1, 1 + 2 * i}, {100 + 60 * i, 0});
  drawWalls(picture, world, at);
  for (int i = 0; i < 40; i++) {
    for (size_t b = 0; b < 4; b++) picture.circle({real(world.at(b).x) + at.x, real(world.at(b).y) + at.y}, i == 39 ? 0.5 : 0.15, Colour::hex(0xff7a5a));
    world.step();
  }
  picture.text({at.x + 14, at.y - 1.6}, "100 to 280 units a second", 0.9, Colour::hex(0xe8ecf4));
}

int main(int argc, char** argv) {
  if (argc != 2) return std::printf("./run bodies FILE\n"), 2;
  Picture picture({-2, -4}, {62, 30}, 16);
  drawCrowd(picture, {0, 0});
  drawSlides(picture, {32, 2});
  drawFast(picture, {32, 16});
  return picture.save(argv[1]) ? 0 : 1;
}
