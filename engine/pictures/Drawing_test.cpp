/*
 * Checks drawings by the vertices they end up with, and paintings by the number of their calls, so
 * no pixels are compared. The cases cover clipping by upright and turned openings, the sharing of
 * calls between textures, sliced pictures and the search for sprites.
 */
#include "engine/pictures/Drawing.h"

#include <doctest/doctest.h>

#include "engine/pictures/Painting.h"
#include "engine/pictures/Sprite.h"

using namespace engine;

namespace {
// Starts from an area turned inside out, so that the first vertex sets all four sides. Without
// vertices it stays that way.
Area seen(const Drawing& drawing) {
  Area area{{1e9f, 1e9f}, {-1e9f, -1e9f}};
  for (auto& v : drawing.vertices) {
    area.min = {std::min(area.min.x, v.position.x), std::min(area.min.y, v.position.y)};
    area.max = {std::max(area.max.x, v.position.x), std::max(area.max.y, v.position.y)};
  }
  return area;
}
}  // namespace

TEST_CASE("nothing is drawn outside of the clip, and what remains keeps its look") {
  auto picture = std::make_shared<Texture>(4, 4, Texture::Format::Color);
  Drawing drawing;
  drawing.clip = Area{{0, 0}, {50, 100}};
  drawing.picture(Plane(), {{0, 0}, {100, 100}}, picture, {{0, 0}, {1, 1}}, {});
  CHECK(seen(drawing) == Area{{0, 0}, {50, 100}});
  // The picture is 100 wide, so a cut at 50 must end at the texture's middle instead of squeezing
  // all of it into the rest.
  for (auto& v : drawing.vertices) CHECK(v.uv.x == doctest::Approx(v.position.x / 100));
  drawing.clear();
  // clear() leaves the clip as it was, and this picture begins to the right of its end at 50.
  drawing.picture(Plane(), {{60, 0}, {100, 100}}, picture, {{0, 0}, {1, 1}}, {});
  CHECK(drawing.vertices.empty());
  Plane turned;
  turned.x = {0.7071f, 0.7071f};
  turned.y = {-0.7071f, 0.7071f};
  // The square now stands on a corner and reaches from about -70.7 to 70.7 in x, so both sides of
  // the clip cut it.
  drawing.picture(turned, {{0, 0}, {100, 100}}, picture, {{0, 0}, {1, 1}}, {});
  CHECK(seen(drawing).min.x >= 0);
  CHECK(seen(drawing).max.x == doctest::Approx(50));
  CHECK(drawing.vertices.size() % 4 == 0);
}

TEST_CASE("a turned, slanted or mirrored clip cuts along its own edges") {
  Plane turned, slanted, mirrored;
  turned.x = {0.8f, 0.6f};
  turned.y = {-0.6f, 0.8f};
  slanted.y = {0.5f, 1};
  slanted.origin = {10, 10};
  mirrored.x = {-0.8f, -0.6f};
  mirrored.y = {-0.6f, 0.8f};
  const Area inner{{-20, -10}, {20, 10}};
  for (const Plane& plane : {turned, slanted, mirrored}) {
    Drawing drawing;
    // The upright area must still cut at x = 16 when it is joined with an opening that has edges
    // of its own.
    drawing.clip = Opening(Area{{-100, -100}, {16, 100}}) & Opening(plane, inner);
    drawing.shape(Plane(), {{-100, -100}, {100, 100}}, {});
    REQUIRE(!drawing.vertices.empty());
    for (auto& v : drawing.vertices) {
      CHECK(v.position.x < 16.001f);
      // Corners of the cut lie right on the edges, where rounding may put them just outside. A
      // thousandth of the way to the plane's origin, which is inside, makes up for that.
      CHECK(drawing.clip.contains(mix(v.position, plane.origin, 0.001f)));
    }
    // These points lie one unit inside or outside of the inner area's corner at -20, 10, measured
    // along the plane's own axes.
    CHECK(drawing.clip.contains(plane.point({-19, 9})));
    CHECK(!drawing.clip.contains(plane.point({-19, 11})));
    CHECK(!drawing.clip.contains(plane.point({-21, 9})));
  }
}

TEST_CASE("a new call begins only with the seventh texture") {
  Painting painting;
  std::vector<std::shared_ptr<Texture>> textures;
  for (int i = 0; i < 7; i++) textures.push_back(std::make_shared<Texture>(4, 4, Texture::Format::Color));
  for (int i = 0; i < 30; i++) {
    Drawing drawing;
    drawing.shape(Plane(), {{0, 0}, {10, 10}}, {});
    drawing.picture(Plane(), {{0, 0}, {10, 10}}, textures[size_t(i % 6)], {{0, 0}, {1, 1}}, {});
    painting.add(drawing);
  }
  // Six textures fit into one call, in whatever order they come back. That holds where the
  // processor doesn't draw; there, pictures without letters share a call only if they share the
  // texture.
  CHECK(painting.callCount() == 1);
  Drawing last;
  last.picture(Plane(), {{0, 0}, {10, 10}}, textures[6], {{0, 0}, {1, 1}}, {});
  painting.add(last);
  CHECK(painting.callCount() == 2);
}

TEST_CASE("a sliced picture stretches its middle and keeps its edges") {
  Sprite frame;
  frame.texture = std::make_shared<Texture>(30, 30, Texture::Format::Color);
  frame.border = 10;
  Drawing drawing;
  frame.draw(drawing, Plane(), {{0, 0}, {200, 100}}, {});
  REQUIRE(drawing.vertices.size() == 9 * 4);
  for (auto& v : drawing.vertices) {
    // The distance to the nearer side: the borders keep their 10 units although the middle is
    // stretched from 10 to 180. In the texture, 30 pixels wide, that is 0 or a third.
    float edge = v.position.x < 100 ? v.position.x : 200 - v.position.x;
    CHECK((edge == 0 || edge == 10));
    CHECK((v.uv.x < 0.5f ? v.uv.x : 1 - v.uv.x) == doctest::Approx(edge / 30));
  }
}

TEST_CASE("sprites by name: drawn ones, other names, icons, and none") {
  CHECK(Sprite::find("coin")->layers.size() == 3);
  CHECK(Sprite::find("☠") == Sprite::find("skull"));
  CHECK(Sprite::find("crosshairs")->isIcon);
  CHECK(Sprite::find("no-such-thing") == nullptr);
}
