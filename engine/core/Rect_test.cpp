#include "engine/core/Rect.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"

using namespace engine;

namespace {
struct Resized : Component {
  int times = 0;
  void onResized() override { times++; }
};
COMPONENT(Resized)
}  // namespace

TEST_CASE("rectangles are right at once") {
  Engine engine;
  Rect& screen = Object::create("Screen").add<Rect>();
  screen.setPivot({0, 0});
  screen.setSize({1000, 2000});
  Rect& panel = Object::create("Panel", &screen.object()).add<Rect>();
  Resized& told = panel.object().add<Resized>();
  panel.setAnchors({0, 1}, {1, 1});  // across the top
  panel.setPivot({0.5f, 1});
  panel.setSizeDelta({-100, 300});
  panel.setAnchoredPosition({0, -20});
  CHECK(panel.size() == Vector2{900, 300});
  CHECK(panel.object().position() == Vector3{500, 1980, 0});
  CHECK(panel.offsetMin() == Vector2{50, -320});
  CHECK(panel.offsetMax() == Vector2{-50, -20});
  CHECK(panel.worldCorners()[0] == Vector3{50, 1680, 0});
  CHECK(panel.worldCorners()[2] == Vector3{950, 1980, 0});
  CHECK(panel.contains({60, 1700}));
  CHECK_FALSE(panel.contains({40, 1700}));

  Rect& button = Object::create("Button", &panel.object()).add<Rect>();
  button.setAnchors({1, 0}, {1, 0});
  button.setSize({80, 80});
  CHECK(button.object().position() == Vector3{950, 1680, 0});
  told.times = 0;
  screen.setSize({1200, 1000});
  CHECK(told.times == 1);
  CHECK(panel.size() == Vector2{1100, 300});
  CHECK(button.object().position() == Vector3{1150, 680, 0});

  button.object().setPosition({600, 500, 0});
  CHECK(button.anchoredPosition() == Vector2{-550, -180});
  screen.setSize({1200, 900});
  CHECK(button.object().position() == Vector3{600, 400, 0});
  button.setOffsets({-10, 0}, {30, 20});
  CHECK(button.size() == Vector2{40, 20});

  button.object().setParent(&screen.object(), Keep::Local);
  CHECK(button.object().position() == Vector3{1210, 10, 0});
}

namespace {
struct Third : Component {  // keeps its height at a third of its width
  int times = 0;
  void onResized() override {
    if (++times < 1000) object().rect()->setSize({object().rect()->size().x, object().rect()->size().x / 3});
  }
};
COMPONENT(Third)
}  // namespace

TEST_CASE("a rectangle whose height follows its width comes to rest, whatever the numbers") {
  Engine engine;
  Rect& outer = Object::create("Outer").add<Rect>();
  Rect& inner = Object::create("Inner", &outer.object()).add<Rect>();
  inner.setAnchors({0, 1}, {1, 1});
  Third& third = inner.object().add<Third>();
  for (int i = 0; i < 300; i++) {
    third.times = 0;
    inner.setSizeDelta({-0.1f * float(i), 7.7f});
    outer.setSize({1080 + 3.7f * float(i), 1000.3f});
    REQUIRE(third.times < 9);
  }
}
