#include "engine/window/KeyFingers.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"

using namespace engine;

TEST_CASE("keys are a thumb that is drawn and a finger that taps, where somebody shows what they may touch") {
  Engine engine;
  KeyFingers keys;
  using enum KeyFingers::Way;
  auto next = [&] {
    keys.touch();
    engine.step(1 / 60.0);
    std::string seen;
    for (const Touch& touch : Input::touches())
      seen += std::string(nameOf(touch.phase)) + " " + std::to_string(int(touch.position.x)) + "," +
              std::to_string(int(touch.position.y)) + "  ";
    return seen;
  };
  keys.hold(Up, true);
  keys.tap(TapKey::Space);
  CHECK(next() == "");
  Input::keyTouches() = {{100, 200}, 50, {Vector2{400, 300}, Vector2{350, 250}}};
  CHECK(next() == "Began 100,200  ");
  CHECK(next() == "Moved 100,250  ");
  CHECK(next() == "Stationary 100,250  ");
  keys.hold(Right, true);
  CHECK(next() == "Moved 135,235  ");
  keys.tap(TapKey::Space);
  keys.tap(TapKey::Shift);
  keys.tap(TapKey::Q);
  CHECK(next() == "Stationary 135,235  Began 400,300  Began 350,250  ");
  CHECK(next() == "Stationary 135,235  Ended 400,300  Ended 350,250  ");
  keys.isWriting = true;
  CHECK(next() == "Ended 135,235  ");
  keys.isWriting = false;
  keys.letGo();
  CHECK(next() == "");
}
