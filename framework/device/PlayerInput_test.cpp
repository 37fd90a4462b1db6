/*
 * Drives simulated touches through a PlayerInput and checks which buttons and swipers react, and
 * in what order. Handlers append words to one shared log string; each check compares that string
 * and empties it in the same call, so it sees just what happened since the previous one. A touch
 * and the frame after it are one call, which lets the cases count holding time in steps.
 */
#include "framework/device/PlayerInput.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Rect.h"

using namespace Corvane::Core::PlayerInput;
using engine::TouchPhase;

namespace {
// Outlives the single test case, which is why the fixture's constructor empties it.
std::string history;
std::string since() { return std::exchange(history, ""); }

struct Swipe : BasicSwiper {
  using BasicSwiper::dashInTouch;
  void Swiped(engine::Vector2 direction) override { history += "swiped" + std::to_string(int(direction.x)) + " "; }
};
COMPONENT(Swipe)

struct Trigger : ButtonInGame {
  Trigger() { m_TakesWaiting = true; }
};
COMPONENT(Trigger)

struct Fixture {
  engine::Engine engine;
  engine::Container container;
  PlayerInput input;
  Fixture() {
    container.bind(input);
    // Fixed, so that nothing that reckons with the screen's density can vary with the machine.
    engine::Screen::get().dpi = 400;
    since();
  }
  // With the button at x = 0, the cases below hit it at 10 and 30 and miss it at 90.
  template <class Kind = ButtonInGame> ButtonInGame& button(const std::string& name, float x) {
    engine::Object& object = engine::Object::create(name);
    object.add<engine::Rect>().setSize({100, 100});
    object.setPosition({x, 0, 0});
    auto& button = container.bindNew<Kind>(object);
    button.ButtonPressed.add([name] { history += name + " pressed "; });
    // Logs tenths of a second, rounded: 0.3 seconds becomes "clicked3". Without the 0.5, a float
    // sum just below 0.3 would be cut to 2.
    button.Clicked.add(
        [name](float seconds) { history += name + " clicked" + std::to_string(int(seconds * 10 + 0.5f)) + " "; });
    button.ButtonLeft.add([name] { history += name + " left "; });
    return button;
  }
  Swipe& swipe(bool whileDown) {
    auto& swipe = container.bindNew<Swipe>(engine::Object::create("Swipe"));
    swipe.dashInTouch = whileDown;
    return swipe;
  }
  void touch(int finger, TouchPhase phase, float x, double seconds = 0.1) {
    engine::Input::touch(finger, phase, {x, 0});
    engine.step(seconds);
  }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture,
                  "a button is clicked by the finger that pressed it, unless it slides off or stays too long") {
  ButtonInGame& fire = button("fire", 0);
  touch(1, TouchPhase::Began, 10);
  CHECK(since() == "fire pressed ");
  touch(2, TouchPhase::Began, 20);  // another finger on the button
  touch(1, TouchPhase::Moved, 30);
  CHECK(since() == "");
  // Three steps of 0.1 seconds have passed since the press (finger 2's touch, the move and this
  // release), hence "clicked3".
  touch(1, TouchPhase::Ended, 30);
  CHECK(since() == "fire clicked3 fire left ");
  CHECK(input.totalTapCount() == 2);

  touch(3, TouchPhase::Began, 10);
  touch(3, TouchPhase::Moved, 90);
  CHECK(since() == "fire pressed fire left fire left ");
  // Lifting the finger back over the button gives no click, because sliding off ended the press
  // for good.
  touch(3, TouchPhase::Ended, 10);
  CHECK(since() == "");

  touch(4, TouchPhase::Began, 10);
  // 1.5 seconds of holding end the press by themselves, so the release that follows is silent.
  for (int i = 0; i < 15; i++) engine.step(0.1);
  CHECK(since() == "fire pressed fire left ");
  touch(4, TouchPhase::Ended, 10);
  CHECK(since() == "");

  touch(4, TouchPhase::Began, 10);
  touch(4, TouchPhase::Ended, 10, 0.5);  // a frame of 0.5 seconds counts as only 0.1 seconds of holding the button
  CHECK(since() == "fire pressed fire clicked1 fire left ");

  touch(5, TouchPhase::Began, 10);
  // The button must let go at once: no engine step runs between this line and the check.
  fire.object().setActive(false);
  CHECK(since() == "fire pressed fire left ");
}

TEST_CASE_FIXTURE(Fixture, "a finger that lies there before a trigger comes, or through a pause, presses it") {
  VirtualButtonInGame pause(input, -1);
  touch(1, TouchPhase::Began, 10);
  // The finger went down a frame before this button exists, so the press can't come from a new
  // touch; Trigger's m_TakesWaiting lets the resting finger count.
  ButtonInGame& shoot = button<Trigger>("shoot", 0);
  engine.step(0.1);
  CHECK(since() == "shoot pressed ");
  pause.setEnabled(true);
  pause.ButtonPressed.add([&] { pause.setEnabled(false); });
  engine.step(0.1);
  CHECK(since() == "shoot left ");  // while `pause` is enabled, it takes all touches from `shoot`
  touch(2, TouchPhase::Began, 90);  // finger 2 presses `pause`, whose handler above disables it
  engine.step(0.1);
  CHECK(since() == "shoot pressed ");  // finger 1 still rests on `shoot`, which receives touches again
  touch(1, TouchPhase::Moved, 90);     // finger 1 slides off the button
  // Drops the words that sliding off has logged, so that the next check sees only the return.
  since();
  touch(1, TouchPhase::Moved, 10);  // finger 1 is back on the button, but doesn't press it again
  CHECK(since() == "");
  touch(1, TouchPhase::Ended, 10);
  shoot.object().destroy();
}

TEST_CASE_FIXTURE(Fixture, "touches go along the chain until somebody takes them, also when it changes meanwhile") {
  button("early", 0);
  ButtonInGame& late = button("late", 0);
  // The button switches itself off inside its own press handler. The touch still counts as taken,
  // so `early`, which lies below it, hears nothing of finger 1.
  late.ButtonPressed.add([&] { late.object().setActive(false); });
  touch(1, TouchPhase::Began, 0);
  CHECK(since() == "late pressed late left ");
  touch(2, TouchPhase::Began, 0);
  CHECK(since() == "early pressed ");

  VirtualButtonInGame screen(input, 1);
  screen.ButtonPressed.add([] { history += "screen "; });
  touch(3, TouchPhase::Began, 0);
  screen.setEnabled(true);
  touch(4, TouchPhase::Began, 0);
  // Only the end is compared, which leaves open what finger 3 logged while `screen` was still
  // disabled.
  CHECK(since().ends_with("screen early left "));
  input.Disable();
  touch(5, TouchPhase::Began, 0);
  CHECK(since() == "");
  input.Enable();
  // Enable() and Disable() have to balance: after two of each, touch 6 is heard, though a plain
  // on/off flag would be off after the last Disable().
  input.Enable();
  input.Disable();
  touch(6, TouchPhase::Began, 0);
  CHECK(since() == "screen ");
}

TEST_CASE_FIXTURE(Fixture, "a swipe is long and quick") {
  struct Row {
    bool whileDown;
    float travel;
    double seconds;
    bool isReleased;
    const char* heard;
  };
  // On release, 201 pixels are a swipe and 200 are not. With dashInTouch the swipe comes before
  // the release, but 300 pixels aren't enough for that and 401 are. The last row shows that a
  // single long frame doesn't make a swipe too slow.
  for (const Row& row : {Row{false, 201, 0.1, true, "swiped201 "}, Row{false, 200, 0.1, true, ""},
                         Row{false, 401, 0.1, false, ""}, Row{true, 401, 0.1, false, "swiped401 "},
                         Row{true, 300, 0.1, false, ""}, Row{false, 201, 0.5, true, "swiped201 "}}) {
    CAPTURE(row.travel);
    Swipe& swiper = swipe(row.whileDown);
    touch(1, TouchPhase::Began, 0);
    touch(1, row.isReleased ? TouchPhase::Ended : TouchPhase::Moved, row.travel, row.seconds);
    CHECK(since() == row.heard);
    // Lifts the finger, so that the next row can begin with finger 1 again.
    if (!row.isReleased) touch(1, TouchPhase::Ended, 0);
    since();
    swiper.object().destroy();
  }
  button("behind", 0);
  Swipe& swiper = swipe(false);
  touch(1, TouchPhase::Began, 0);
  touch(1, TouchPhase::Moved, 150, 0.5);  // a long frame
  touch(1, TouchPhase::Ended, 300, 0.02);
  CHECK(since().find("swiped300") != std::string::npos);
  touch(1, TouchPhase::Began, 0);
  // The swiper doesn't keep the touch from the button behind it. That button logs words too, so
  // the checks around this one search for the swipe instead of comparing the whole log.
  CHECK(since() == "behind pressed ");
  engine.step(0.1);
  engine.step(0.2);
  touch(1, TouchPhase::Ended, 300);
  CHECK(since().find("swiped") == std::string::npos);  // the swipe took too long
  // The touches and frames that follow are the same as before, so this flag alone makes the slow
  // swipe count.
  swiper.mayTakeTime = true;
  touch(1, TouchPhase::Began, 0);
  engine.step(0.1);
  engine.step(0.2);
  touch(1, TouchPhase::Ended, 300);
  CHECK(since().find("swiped300") != std::string::npos);
}
