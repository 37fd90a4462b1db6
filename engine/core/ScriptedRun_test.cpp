#include "engine/core/ScriptedRun.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Rect.h"

using namespace engine;

namespace {
std::string seen, chances;

// Writes down what it gets each frame, and hides its child when tapped.
struct Watcher : Component {
  void onFrame() override {
    for (const Touch& touch : Input::touches())
      seen += std::string(nameOf(touch.phase)) + std::to_string(touch.finger) + "@" +
              std::to_string(int(touch.position.x)) + " ";
    if (Input::wentDown(Key::Back)) seen += "back ";
    for (const Stroke& stroke : Input::takeStrokes()) seen += stroke.text;
    chances += std::to_string(Random::between(0, 1000)) + " " + std::to_string(int64_t(Time::date() * 10)) + "|";
    seen += "|";
    for (const Touch& touch : Input::touches())
      if (touch.phase == TouchPhase::Ended && button->contains(touch.position)) button->object().setActive(false);
  }
  Ref<Rect> button;
};
COMPONENT(Watcher)

struct Fixture {
  Engine engine;
  ScriptedRun run{engine, 0.1};
  Fixture() {
    Object& menu = Object::create("Menu");
    Rect& button = Object::create("Play", &menu).add<Rect>();
    button.object().setPosition({200, 300, 0});
    menu.add<Watcher>().button = button;
    seen.clear();
    chances.clear();
  }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "a finger shows one phase a frame, and nothing gets lost") {
  Input::touch(1, TouchPhase::Began, {10, 0});
  Input::touch(1, TouchPhase::Moved, {20, 0});
  Input::touch(1, TouchPhase::Moved, {30, 0});
  Input::touch(2, TouchPhase::Began, {50, 0});
  Input::touch(1, TouchPhase::Ended, {40, 0});
  Input::touch(1, TouchPhase::Began, {90, 0});
  Input::touch(3, TouchPhase::Ended, {0, 0});  // this finger never touched the screen
  for (int i = 0; i < 4; i++) engine.step(0.1);
  CHECK(seen ==
        "Began1@10 Began2@50 |Ended1@40 Stationary2@50 |Stationary2@50 Began1@90 |Stationary2@50 Stationary1@90 |");
}

TEST_CASE_FIXTURE(Fixture, "quick taps don't pile up where pictures come slowly") {
  for (float tap = 1; tap <= 40; tap++) {  // ten taps a second, five pictures a second
    Input::touch(1, TouchPhase::Began, {tap, 0});
    Input::touch(1, TouchPhase::Ended, {tap, 0});
    if (int(tap) % 2 == 0) engine.step(0.2);
  }
  seen.clear();
  for (int i = 0; i < 6; i++) engine.step(0.2);
  CHECK(seen == "Began1@39 |Ended1@39 |Began1@40 |Ended1@40 |||");
}

TEST_CASE_FIXTURE(Fixture, "a script plays the program, and its recording replays it exactly") {
  std::string recording;
  Input::record([&](const std::string& line) { recording += line + "\n"; });
  Input::type("pasted\nlines");
  Input::touch(1001, TouchPhase::Began, {70, 0});  // above 1000: no real finger, but a key that acts as one
  Input::touch(1001, TouchPhase::Ended, {70, 0});
  CHECK(run.run(
            "until Menu/Play\ndrag 0,0 30,0 0.2\nkey Back\ntype \"a \\\"b\\\"\"\ntap Play\ngone Play 0\nwait 0.2\n") ==
        0);
  Input::record(nullptr);
  std::string first = seen, firstChances = chances;
  CHECK(first ==
        "Began1001@70 Began0@0 pastedlines|Ended1001@70 Moved0@15 |Moved0@30 |Ended0@30 |back |a \"b\"|Began0@200 "
        "|Ended0@200 |||");

  seen.clear();
  chances.clear();
  engine.scenes.active().roots()[0]->find("Play")->setActive(true);
  CHECK(run.run(recording) == 0);
  CHECK(seen == first);
  CHECK(chances == firstChances);
}

TEST_CASE_FIXTURE(Fixture, "a script names what it can't do, and goes on") {
  std::string errors;
  int listener =
      addLogListener([&](std::string_view text, std::string_view, LogLevel) { errors += std::string(text) + "\n"; });
  printLog(false);
  CHECK(run.run("tap Nowhere\nkey Any\njump\ndrag 1,2\ngone Menu 0.1\nsize 300x200\n", "shop.script") == 5);
  printLog(true);
  removeLogListener(listener);
  CHECK(errors.starts_with("shop.script:1: tap: Nowhere isn't there\nshop.script:2: key: expects one of Back, "));
  CHECK(Screen::get().width == 300);
}
