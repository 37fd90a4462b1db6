/*
 * Tests the helpers for cameras, bounds, debug lines, long logs and animator states. The tests
 * that need objects first create an Engine of their own and then build a small scene in it. Where
 * time matters, they move it on with step(), so the results don't depend on a real clock.
 */
#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "engine/core/Template.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "engine/world/Camera.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/kit/tools/AnimatorCallbacks.h"
#include "framework/kit/tools/CameraExtensions.h"
#include "framework/kit/tools/DebugTools.h"
#include "framework/kit/tools/Geometry.h"

using namespace Corvane::Core;

TEST_CASE("what a camera sees is told by depths from -1 to 1, and by the borders of the screen") {
  engine::Engine engine;
  engine::Screen::get().resize(400, 800);
  auto& camera = engine::Object::create("Eye").add<engine::Camera>();
  camera.setDepths(1, 101);
  // The nearest and farthest depths must come out as -1 and 1 with either setting. The last round
  // leaves the half height at 4, which the check of visibility below relies on.
  for (float halfHeight : {0.0f, 4.0f}) {
    CAPTURE(halfHeight);
    camera.setHalfHeight(halfHeight);
    for (auto [distance, depth] : {std::pair(1.0f, -1.0f), std::pair(101.0f, 1.0f)}) {
      Vector3 seen = CameraExtensions::WorldToNormalizedViewportPoint(camera, {0, 0, distance});
      CHECK(seen.z == doctest::Approx(depth));
      CHECK(CameraExtensions::NormalizedViewportToWorldPoint(camera, seen).z == doctest::Approx(distance));
    }
  }
  engine::Object& thing = engine::Object::create("Thing");
  // The screen is half as wide as it is high, so the camera sees 2 units to each side, at 100
  // pixels per unit. x = 2 falls on pixel 400, the border, which still counts; 2.1 falls on 410
  // and -2.1 on -10.
  for (auto [x, isSeen] : {std::pair(2.0f, true), std::pair(2.1f, false), std::pair(-2.1f, false)}) {
    thing.setPosition({x, 0, 500});  // farther than the camera sees, which doesn't matter
    CHECK(CameraExtensions::IsVisibleByCamera(camera, thing) == isSeen);
  }
}

TEST_CASE("an object's bounds are those of its mesh, else of all that lies below it") {
  engine::Engine engine;
  engine::Object& group = engine::Object::create("Group");
  group.setPosition({0, 0, 10});
  // Without a mesh or children, the bounds shrink to the object's own position, while the render
  // bounds stay at zero.
  CHECK(GeometryHelpers::GetBounds(group).low == Vector3{0, 0, 10});
  CHECK(GeometryHelpers::GetRenderBounds(group).high == Vector3());
  engine::Object& inner = engine::Object::create("Inner", &group);
  auto& box = engine::Object::create("Box", &inner).add<engine::Model>();
  box.setMesh(std::make_shared<engine::Mesh>(std::vector<engine::Mesh::Vertex>{{{-1, 0, 0}}, {{1, 0, 0}}, {{1, 2, 0}}},
                                             std::vector<uint32_t>{0, 1, 2},
                                             std::vector<engine::Mesh::Joint>{{"Root"}}));
  box.object().setLocalPosition({5, 0, 0});
  box.object().setLocalRotation(engine::Quaternion::degrees({0, 0, 90}));
  // The quarter turn takes the mesh's y from 0 to 2 into x from -2 to 0, and the shift by 5 makes
  // that 3 to 5. The group's bounds start at x = 0 nevertheless, because they include the
  // positions of Group and Inner.
  Bounds bounds = GeometryHelpers::GetBounds(group);
  CHECK(bounds.low == Vector3{0, -1, 10});
  CHECK(bounds.high == Vector3{5, 1, 10});
  CHECK(GeometryHelpers::GetRenderBounds(box.object()).low == Vector3{3, -1, 10});
}

TEST_CASE("a box for developers is turned about its middle, and its lines go when their time is over") {
  DebugBox box({10, 0, 0}, {1, 2, 3}, engine::Quaternion::degrees({0, 90, 0}));  // +z turns toward +x
  // The corner is (1, 2, -3) from the middle before the turn and (-3, 2, -1) after it.
  CHECK(box.frontTopRight() == Vector3{7, 2, -1});
  CHECK(box.backBottomLeft() == Vector3{13, -2, 1});

  engine::Engine engine;
  auto& camera = engine::Object::create("Eye").add<engine::Camera>();
  auto lines = [&] { return const_cast<engine::Sight&>(camera.look()).flats.count(); };
  DebugTools::DrawBox(box, {1, 0, 0}, 1);
  DebugTools::DrawCross({0, 0, 5}, 1, {0, 1, 0}, 0);
  DebugTools::DrawArrow({0, 0, 5}, {0, 1, 5}, 0.2f, {0, 0, 1}, 0);
  // Twelve edges of the box, three axes of the cross, and the arrow's shaft with two strokes for
  // its head.
  CHECK(lines() == 12 + 3 + 3);
  engine.step(0.5);
  CHECK(lines() == 12);
  // Now 1.1 seconds have passed, more than the box's one second.
  engine.step(0.6);
  CHECK(lines() == 0);
}

TEST_CASE("a long text is logged in pieces, up to the one that reaches its limit") {
  HeardLog log;
  std::string text;
  for (int i = 0; i < 2500; i++) text += "é";
  DebugTools::LogLong(text, 1001);
  REQUIRE(log.lines.size() == 2);
  // Each é takes two bytes in UTF-8, so a piece of 1000 characters has 2000 bytes.
  CHECK(log.lines[1].size() == 2000);
  DebugTools::LogLong(text, 9999);
  // The two earlier lines are still there; three more came, the last with the remaining 500
  // characters.
  REQUIRE(log.lines.size() == 5);
  CHECK(log.lines[4] == text.substr(0, 1000));
}

TEST_CASE("somebody hears when a figure begins to die") {
  engine::Engine engine;
  TestFolder folder;
  folder.write("Test.moves", "Test\n  Body\n    Die dead clip=none\n    Stand clip=none\n");
  folder.write("Hero.template", "Hero + Animator moves=Test + AnimatorCallbacks state=Die\n");
  engine::Object& hero = *engine::Template::create("Hero", nullptr);
  int former = 0, died = 0;
  auto& callbacks = *hero.get<QV::AnimatorCallbacks>();
  callbacks.SetCallback([&] { former++; });
  callbacks.SetCallback([&] { died++; });
  engine.step(0.1);
  CHECK(died == 0);
  hero.get<engine::Animator>()->set("dead", 1);
  engine.step(0.1);
  // A second step shows that staying in the state doesn't call the function again.
  engine.step(0.1);
  CHECK(died == 1);
  CHECK(former == 0);
}
