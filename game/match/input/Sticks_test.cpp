#include "game/match/input/Sticks.h"

#include <doctest/doctest.h>

#include "engine/core/Container.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"

using namespace QV::Game;
using engine::TouchPhase;
using engine::Vector2;

namespace {
struct Camera : engine::Referable, IPlayerCamera {
  bool isRotated() const override { return rotated; }
  bool rotated = false;
};

struct Sticks {
  engine::Engine engine;
  engine::Container container;
  Camera camera;
  Corvane::Core::PlayerInput::PlayerInput touches;
  LocalInput* input;
  PlayerMover* mover;
  PlayerDashStarter* dashes;

  Sticks() {
    engine::Screen::get().dpi = 200;
    engine::Screen::get().resize(540, 1170);
    container.bind(camera);
    container.bind(touches);
    engine::Object& object = engine::Object::create("Input");
    container.bind(*(input = &container.bindNew<LocalInput>(object)));
    mover = &container.bindNew<PlayerMover>(object);
    dashes = &container.bindNew<PlayerDashStarter>(object);
    dashes->swipeVariant = true;
  }
  // The input word of the frame in which a finger does this.
  uint32_t touch(TouchPhase phase, Vector2 position, int finger = 1) {
    engine::Input::touch(finger, phase, position);
    return next();
  }
  uint32_t next() {
    engine.step(1 / 60.0);
    return input->PollInput(0).word;
  }
};

constexpr uint32_t MOVE = 1u << 31, DASH = 1u << 30, SHOOT = 1u << 29, AIM = 1u << 28;
}  // namespace

TEST_CASE("angles become 512ths of a turn") {
  for (auto [degrees, code] : {std::pair(0.f, 0), {90.f, 128}, {-90.f, 384}, {359.9f, 511}, {-0.5f, 511}, {360.f, 0}})
    CHECK(LocalInput::ConvertAngleToCode(degrees) == uint32_t(code));
}

TEST_CASE_FIXTURE(Sticks, "a thumb walks from wherever it landed, also when the map is seen from its other end") {
  CHECK(touch(TouchPhase::Began, {100, 300}) == 0);
  CHECK(touch(TouchPhase::Moved, {109, 300}) == 0);
  CHECK(mover->tapsFromMove == 1);
  CHECK(touch(TouchPhase::Moved, {150, 300}) == (MOVE | 384));  // to the right
  CHECK(mover->tapsFromMove == 0);
  camera.rotated = true;
  CHECK(next() == (MOVE | 128));
  CHECK(touch(TouchPhase::Moved, {100, 500}) == (MOVE | 256));
  CHECK(touch(TouchPhase::Began, {300, 300}, 2) == (MOVE | 256));  // a second thumb doesn't take over
  CHECK(touch(TouchPhase::Moved, {400, 300}, 2) == (MOVE | 256));
  for (int i = 0; i < 15; i++) next();
  CHECK(touch(TouchPhase::Ended, {100, 500}) == 0);
}

TEST_CASE_FIXTURE(Sticks, "a thumb that waits for the hero walks as soon as he is there") {
  mover->object().setActive(false);
  touch(TouchPhase::Began, {100, 300});
  mover->object().setActive(true);
  next();
  CHECK(touch(TouchPhase::Moved, {100, 400}) == MOVE);
  mover->object().setActive(false);
  CHECK(input->PollInput(0).word == 0);
}

TEST_CASE_FIXTURE(Sticks,
                  "in the next life, a thumb that was lifted meanwhile walks from its new place, beside a palm") {
  touch(TouchPhase::Began, {100, 300});
  CHECK(touch(TouchPhase::Moved, {100, 400}) == MOVE);
  mover->setEnabled(false);
  touch(TouchPhase::Ended, {100, 400});
  touch(TouchPhase::Began, {500, 100});
  touch(TouchPhase::Began, {300, 600}, 2);
  mover->setEnabled(true);
  for (int i = 0; i < 15; i++) CHECK(next() == 0);
  CHECK(touch(TouchPhase::Moved, {300, 650}, 2) == MOVE);
}

TEST_CASE_FIXTURE(Sticks, "a thumb that lands just as another leaves takes the stick over") {
  for (const int before : {0, 3}) {  // frames in which both thumbs lie there
    CAPTURE(before);
    touch(TouchPhase::Began, {100, 300});
    touch(TouchPhase::Moved, {100, 400});
    engine::Input::touch(2, TouchPhase::Began, {300, 300});
    for (int i = 0; i < before; i++) next();
    touch(TouchPhase::Ended, {100, 400});
    next();
    CHECK(touch(TouchPhase::Moved, {300, 400}, 2) == MOVE);
    touch(TouchPhase::Ended, {300, 400}, 2);
    next();
  }
}

TEST_CASE_FIXTURE(Sticks,
                  "the first finger that is drawn walks, not one that only rests, and it goes on until it leaves") {
  touch(TouchPhase::Began, {500, 100}, 1);  // a palm
  touch(TouchPhase::Began, {100, 300}, 2);
  touch(TouchPhase::Began, {400, 300}, 3);  // a thumb beside its button
  for (int i = 0; i < 15; i++) CHECK(next() == 0);
  CHECK(touch(TouchPhase::Moved, {100, 350}, 2) == MOVE);
  CHECK(touch(TouchPhase::Moved, {450, 300}, 3) == MOVE);
  touch(TouchPhase::Ended, {100, 350}, 2);
  touch(TouchPhase::Moved, {460, 300}, 3);
  CHECK(touch(TouchPhase::Moved, {500, 300}, 3) == (MOVE | 384));
}

TEST_CASE_FIXTURE(Sticks, "after a dash by a swipe, a finger that slides off a button doesn't walk") {
  touch(TouchPhase::Began, {100, 300});
  touch(TouchPhase::Ended, {300, 300});
  Corvane::Core::PlayerInput::VirtualButtonInGame button(touches, -1);
  button.setEnabled(true);
  touch(TouchPhase::Began, {500, 300});
  button.setEnabled(false);
  for (int i = 0; i < 10; i++) next();
  touch(TouchPhase::Moved, {500, 350});
  CHECK(touch(TouchPhase::Moved, {500, 400}) == 0);
}

TEST_CASE_FIXTURE(Sticks, "a thumb that stays on the glass through a lesson's pause walks on after it") {
  Corvane::Core::PlayerInput::VirtualButtonInGame anywhere(touches, -1);
  const std::pair<std::function<void()>, std::function<void()>> pauses[] = {
      {[&] { anywhere.setEnabled(true); }, [&] { anywhere.setEnabled(false); }},
      {[&] { mover->denyControl = true; }, [&] { mover->denyControl = false; }}};
  for (const auto& [begin, end] : pauses) {
    touch(TouchPhase::Began, {100, 300});
    CHECK(touch(TouchPhase::Moved, {100, 400}) == MOVE);
    begin();
    CHECK(next() == 0);
    end();
    next();
    CHECK(next() == MOVE);
    begin();
    touch(TouchPhase::Ended, {100, 400});
    end();
    next();
    touch(TouchPhase::Began, {300, 500});  // a thumb that left during the pause, and now lands again
    CHECK(next() == 0);
    touch(TouchPhase::Ended, {300, 500});
  }
}

TEST_CASE_FIXTURE(Sticks, "a dash is said eight times") {
  touch(TouchPhase::Began, {100, 300});
  uint32_t word = touch(TouchPhase::Ended, {300, 300});
  for (int i = 0; i < 8; i++, word = next()) CHECK(word == (DASH | 384u << 9));
  CHECK(word == 0);

  input->SetMoveDirection({-1, 0});
  input->SetDash(false);
  CHECK(input->PollInput(0).word == (MOVE | 128 | DASH | 128u << 9));
}

TEST_CASE_FIXTURE(Sticks, "a lesson allows dashes in one direction") {
  dashes->contolState = ControlState::Limited;
  dashes->acceptDirection = {1, 1};
  for (auto [way, isAccepted] : {std::pair(Vector2{300, 0}, false), {{300, 150}, true}, {{-300, -300}, false}}) {
    touch(TouchPhase::Began, {400, 600});
    CHECK(bool(touch(TouchPhase::Ended, Vector2{400, 600} + way) & DASH) == isAccepted);
    for (int i = 0; i < 10; i++) next();
  }
}

TEST_CASE_FIXTURE(Sticks, "whoever aims draws the second stick far enough") {
  auto& shooter = container.bindNew<PlayerShooter>(input->object());
  CHECK(touch(TouchPhase::Began, {500, 300}) == 0);  // the shooter isn't registered as input yet
  touch(TouchPhase::Ended, {500, 300});
  mover->setEnabled(false);
  auto node = touches.Register(shooter);
  CHECK(touch(TouchPhase::Began, {200, 300}) == 0);
  touch(TouchPhase::Ended, {200, 300});
  CHECK(touch(TouchPhase::Began, {500, 300}) == SHOOT);
  CHECK(touch(TouchPhase::Moved, {500, 330}) == SHOOT);
  CHECK(touch(TouchPhase::Moved, {400, 300}) == (SHOOT | AIM | 128u << 18));
  shooter.denyManual = true;
  CHECK(next() == 0);
  touches.Unregister(node);
}
