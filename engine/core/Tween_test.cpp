/*
 * Plays tweens and sequences on a real Engine in steps of a tenth of a second and compares two
 * strings: the lamp's value after each step, and the callbacks in the order they came. Fixture
 * offers a linear tween on the lamp, callbacks that note a word, and the stepping. A last test
 * checks eases, curves and gradients without an engine.
 */
#include "engine/core/Tween.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "engine/core/Log.h"

using namespace engine;

namespace {
struct Lamp : Referable {
  float light = 0;
  float brightness() const { return light; }
  void setBrightness(float value) { light = value; }
};

struct Fixture {
  Engine engine;
  // Optional, so that a test can destroy the owner while its tweens run; play then writes -1.
  std::optional<Lamp> lamp{std::in_place};
  std::string calls;

  // Linear, so the expected values can be worked out in the head: to 4 in 0.4 seconds gives 1 2 3
  // 4.
  Tween shine(float to, float seconds) {
    return tween(*lamp, &Lamp::brightness, &Lamp::setBrightness, to, seconds).ease(Ease::Linear);
  }
  std::function<void()> note(const char* what) {
    return [this, what] { calls += what; };
  }
  // Plays so many steps of a tenth of a second, and returns the value after each of them.
  std::string play(int steps) {
    std::string values;
    for (int i = 0; i < steps; i++) {
      engine.step(0.1);
      char text[16];
      std::snprintf(text, sizeof text, "%s%.2g", i ? " " : "", lamp ? lamp->light : -1);
      values += text;
    }
    return values;
  }
  // Empties the notes as well, so each check sees only the calls since the last one.
  std::string since() { return std::exchange(calls, ""); }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "loops, delays and ends") {
  Tween t;
  struct Case {
    const char* what;
    std::function<void()> start;
    std::string values, calls;
  };
  // In "twice" the second value is 0: at 0.2 seconds the first loop ends on 2, and the same step
  // goes on to show the start of the second. There and back, that second loop starts at 2 instead.
  const Case cases[] = {
      {"once", [&] { t = shine(4, 0.4f); }, "1 2 3 4 4 4", "complete kill "},
      {"after a delay it starts from what it finds",
       [&] {
         t = shine(4, 0.2f).delay(0.2f);
         delayedCall(nullptr, 0.1f, [&] { lamp->light = 2; });
       },
       "2 2 3 4 4 4", "complete kill "},
      {"twice", [&] { t = shine(2, 0.2f).loops(2); }, "1 0 1 2 2 2", "loop loop complete kill "},
      {"there and back", [&] { t = shine(2, 0.2f).loops(2, Tween::Loop::BackAndForth); }, "1 2 1 0 0 0",
       "loop loop complete kill "},
      {"endless", [&] { t = shine(2, 0.2f).loops(-1); }, "1 0 1 0 1 0", "loop loop loop "},
      {"without a duration", [&] { t = shine(2, 0); }, "2 2 2 2 2 2", "complete kill "},
      {"killed",
       [&] {
         t = shine(4, 0.4f);
         delayedCall(nullptr, 0.2f, [&] { t.kill(); });
       },
       "1 2 2 2 2 2", "kill "},
      {"killed at its end",
       [&] {
         t = shine(4, 0.4f);
         delayedCall(nullptr, 0.2f, [&] { t.kill(true); });
       },
       "1 4 4 4 4 4", "complete kill "},
      {"a pulse completed early ends where it started",
       [&] {
         t = shine(4, 0.4f).loops(2, Tween::Loop::BackAndForth);
         delayedCall(nullptr, 0.2f, [&] { t.complete(); });
       },
       "1 0 0 0 0 0", "loop loop complete kill "},
      {"an endless one completes its loop",
       [&] {
         t = shine(4, 0.4f).loops(-1);
         delayedCall(nullptr, 0.2f, [&] { t.complete(); });
       },
       "1 4 4 4 4 4", "loop complete kill "},
  };
  for (const Case& c : cases) {
    INFO(c.what);
    lamp->light = 0;
    c.start();
    // onLoop comes at the end of a single loop too, so it is noted only where the case expects it.
    bool hasLoops = c.calls.find("loop") != std::string::npos;
    t.onComplete(note("complete ")).onKill(note("kill "));
    if (hasLoops) t.onLoop(note("loop "));
    CHECK(play(6) == c.values);
    CHECK(since() == c.calls);
    // Ends the endless case, without a note that would spoil the next one.
    t.onKill(nullptr).kill();
  }
}

TEST_CASE_FIXTURE(Fixture, "game time, real time and lost owners") {
  // Game time stands still, so the lamp stays at 0, while the unscaled call comes after two steps.
  Time::setScale(0);
  shine(2, 0.2f);
  Tween unscaled = delayedCall(&*lamp, 0.2f, note("real ")).unscaled();
  CHECK(play(3) == "0 0 0");
  CHECK(since() == "real ");
  Time::setScale(1);
  CHECK(play(1) == "1");
  // Due in the next step, but its owner is gone by then.
  delayedCall(&*lamp, 0.1f, note("never"));
  lamp.reset();
  play(2);
  CHECK(since() == "");

  lamp.emplace();
  printLog(false);
  Tween broken = Tween::make(nullptr, 1, nullptr, [](float) { throw std::runtime_error("no lamp"); });
  play(1);
  printLog(true);
  CHECK_FALSE(broken.isActive());
  shine(10, 1);
  shine(3, 0.3f);  // the later one wins as long as it runs
  // In the first step the long tween shows 1, then the short one begins from there: 1 + 2/3 = 1.7.
  // It ends on 3 after three steps, and in the fourth the long one shows its own 4.
  CHECK(play(4) == "1.7 2.3 3 4");
}

TEST_CASE_FIXTURE(Fixture, "sequences") {
  // Up from 0 to 0.2, a at 0.2, a rest until 0.3, down until 0.5, then b. The call at 0.1 is added
  // last but sorted in before a.
  Sequence sequence(&*lamp);
  sequence.append(shine(2, 0.2f).onComplete(note("up ")))
      .call(note("a "))
      .wait(0.1f)
      .append(shine(0, 0.2f))
      .call(note("b "));
  sequence.callAt(0.1f, note("early "));
  SUBCASE("run their steps in order") {
    sequence.onComplete(note("complete "));
    CHECK(sequence.end() == doctest::Approx(0.5));
    CHECK(play(7) == "1 2 2 1 0 0 0");
    CHECK(since() == "early up a b complete ");
    CHECK_FALSE(sequence.isActive());
  }
  SUBCASE("again and again, with their calls") {
    sequence.loops(-1);
    // The fifth step ends a loop and starts the next at time 0; both show 0.
    CHECK(play(10) == "1 2 2 1 0 1 2 2 1 0");
    CHECK(since() == "early up a b early up a b ");
    sequence.complete();
    CHECK(lamp->light == 0);
  }
  SUBCASE("backwards too") {
    sequence.loops(2, Tween::Loop::BackAndForth);
    // The course is the same from both ends, so the way back reads like the way there.
    CHECK(play(11) == "1 2 2 1 0 1 2 2 1 0 0");
  }
  SUBCASE("complete with the calls that are left, or without") {
    sequence.onComplete(note("complete "));
    play(1);
    // Drops the "early" of the first step, so that only the remaining calls are compared.
    since();
    SUBCASE("with") {
      sequence.complete();
      CHECK(since() == "up a b complete ");
    }
    SUBCASE("without") {
      sequence.complete(false);
      CHECK(since() == "complete ");
    }
    CHECK(lamp->light == 0);
  }
  SUBCASE("inside others, paused, and killed by one of their calls") {
    Sequence outer(nullptr);
    // As a step of the paused outer sequence, the inner one doesn't run by itself either.
    outer.wait(0.1f).append(sequence).atLeast(2).call(note("end ")).pause();
    play(3);
    CHECK(since() == "");
    outer.play();
    outer.callAt(0.3f, [&] { outer.kill(); });
    // The inner sequence starts at 0.1, so at 0.3 it has played 0.2 seconds and called up and a.
    // Then the outer one is killed, and the value stays at 2.
    CHECK(play(6) == "0 1 2 2 2 2");
    CHECK(since() == "early up a ");
  }
}

TEST_CASE("eases begin at 0 and end at 1; curves and gradients go through their points") {
  // Flashes are left out, as they end at 0.
  for (int i = 0; i < int(Ease::Flash); i++) {
    CAPTURE(nameOf(Ease(i)));
    CHECK(eased(Ease(i), 0) == doctest::Approx(0).epsilon(0.002));
    CHECK(eased(Ease(i), 1) == doctest::Approx(1));
  }
  CHECK(eased(Ease::OutQuad, 0.5f) == doctest::Approx(0.75));
  CHECK(eased(Ease::InOutCubic, 0.25f) == doctest::Approx(0.0625));
  // 1 - 0.4² * (6 * 0.4 - 5) = 1.416: an Out ease shoots past its end.
  CHECK(eased(Ease::OutBack, 0.6f, 5) > 1.4f);
  Curve curve;
  read({Value::Kind::List,
        "",
        {},
        {{Value::Kind::Word, "0,0"}, {Value::Kind::Word, "0.5,2"}, {Value::Kind::Word, "1,1"}}},
       curve);
  // Outside its points the curve keeps the first or last value. At 0.25 it lies above 1, where a
  // straight line to (0.5, 2) would be.
  CHECK(curve.at(-1) == 0);
  CHECK(curve.at(0.5f) == 2);
  CHECK(curve.at(0.25f) > 1);
  CHECK(curve.at(3) == 1);
  Gradient gradient({{0, {1, 1, 1, 1}}, {1, {0, 0, 0, 1}}});
  CHECK(gradient.at(0.25f) == Color{0.75f, 0.75f, 0.75f, 1});
}
