// Draws how physics bodies move: a crowd in a corner, some that slide along a wall, and very fast ones
// CMake links: lockstep tools/picture
#include "lockstep/physics/BodyWorld.h"
#include "tools/options/Options.h"
#include "tools/picture/Picture.h"

static double real(Fixed value) { return double(value.raw) / 65536; }
static Picture::Point point(Vec2 v) { return {real(v.x), real(v.y)}; }

static const Shape2D PERSON = Shape2D::circle(0.5_fp);

static void drawWalls(Picture& picture, const BodyWorld& world, Picture::Point at) {
  for (const StaticCollider& wall : world.statics.colliders())
    picture.box({real(wall.position.x) + at.x, real(wall.position.y) + at.y}, point(wall.shape.extents),
                real(wall.rotation), Colour::hex(0x5a6274));
}

// All bodies walk to the lower left; the colour tells how far a body still moves in a second.
static void drawCrowd(Picture& picture, Picture::Point at) {
  constexpr int SECOND = 60;
  BodyWorld world({{.shape = Shape2D::box({0.5_fp, 15}), .position = {0, 14}},
                   {.shape = Shape2D::box({15, 0.5_fp}), .position = {14, 0}}});
  for (int i = 0; i < 150; i++) world.add(PERSON, {3 + i % 13 * 2, 3 + i / 13 * 2}, Vec2());
  auto places = [&world] {
    std::vector<Vec2> all;
    for (auto [entity, transform] : world.f.each<Transform2D>()) all.push_back(transform.Position);
    return all;
  };
  world.press({-4, -4}, 20 * SECOND);
  std::vector<Vec2> before = places();
  world.press({-4, -4}, SECOND);
  std::vector<Vec2> now = places();
  drawWalls(picture, world, at);
  double most = 0, deepest = 0;
  for (size_t i = 0; i < now.size(); i++) {
    double moved = real(distance(before[i], now[i]));
    most = std::max(most, moved);
    for (size_t j = 0; j < i; j++) deepest = std::max(deepest, 1 - real(distance(now[i], now[j])));
    float heat = float(std::min(moved * 20, 1.0));
    picture.circle({real(now[i].x) + at.x, real(now[i].y) + at.y}, 0.5,
                   {0.3f + 0.7f * heat, 0.8f - 0.5f * heat, 0.5f - 0.3f * heat, 0.85f});
  }
  char text[96];
  std::snprintf(text, sizeof text, "crowd: moved %.4f in a second, %.3f into each other", most, deepest);
  picture.text({at.x + 14, at.y - 1.6}, text, 0.9, Colour::hex(0xe8ecf4));
}

// Draws the tracks of bodies that try to keep their courses: a dot after every `every` steps, and one of size `end`
// where a track ends.
static void drawTracks(Picture& picture, Picture::Point at, BodyWorld& world, const std::vector<Vec2>& courses,
                       int steps, int every, double end) {
  drawWalls(picture, world, at);
  for (int step = 1; step <= steps; step++) {
    world.press([&courses](int body) { return courses[size_t(body)]; }, 1);
    if (step % every && step < steps) continue;
    for (auto [entity, transform] : world.f.each<Transform2D>())
      picture.circle({real(transform.Position.x) + at.x, real(transform.Position.y) + at.y}, step == steps ? end : 0.12,
                     Colour::hex(entity.index % 2 ? 0x50c8ff : 0xffc850));
  }
}

// Bodies start at one point and walk towards a wall, each at another angle.
static void drawSlides(Picture& picture, Picture::Point at) {
  BodyWorld world({{.shape = Shape2D::box({14, 0.5_fp}), .position = {14, 0}},
                   {.shape = Shape2D::box({2, 0.5_fp}), .position = {24, 6}, .rotation = 0.6_fp}});
  world.layers.fill(1);  // every layer collides only with layer 0, where the walls are
  std::vector<Vec2> courses;
  for (int angle = 10; angle < 180; angle += 10) {
    courses.push_back(rotate({0, 5}, fixed::PI * angle / 180 + fixed::HALF_PI));
    world.f.need<Collider2D>(world.add(PERSON, {14, 4}, Vec2())).layer = 1;
  }
  drawTracks(picture, at, world, courses, 150, 6, 0.12);
  picture.text({at.x + 14, at.y - 1.6}, "slides at any angle", 0.9, Colour::hex(0xe8ecf4));
}

// The bodies are so fast that each step is many times as long as the wall is thick.
static void drawFast(Picture& picture, Picture::Point at) {
  BodyWorld world({{.shape = Shape2D::box({0.1_fp, 4}), .position = {20, 4}, .rotation = 0.3_fp}});
  std::vector<Vec2> courses;
  for (int i = 0; i < 4; i++) {
    courses.push_back({100 + 60 * i, 0});
    world.add(PERSON, {1, 1 + 2 * i}, Vec2());
  }
  drawTracks(picture, at, world, courses, 40, 1, 0.5);
  picture.text({at.x + 14, at.y - 1.6}, "100 to 280 units a second", 0.9, Colour::hex(0xe8ecf4));
}

int main(int argc, char** argv) {
  std::string file;
  readOptions(argc, argv, {{"FILE", file, Path::New, "the picture"}});
  Picture picture({-2, -4}, {62, 30}, 16);
  drawCrowd(picture, {0, 0});
  drawSlides(picture, {32, 2});
  drawFast(picture, {32, 16});
  return picture.save(file) ? 0 : 1;
}
