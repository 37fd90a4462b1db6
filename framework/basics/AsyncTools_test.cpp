/*
 * Checks cancellable waits, retries and groups of tweens by stepping an engine in tenths of a
 * second. Tasks and callbacks append words to a shared history, so one comparison shows both what
 * ended and in which order.
 */
#include "framework/basics/AsyncTools.h"

#include <doctest/doctest.h>

#include <stdexcept>

#include "engine/core/Engine.h"
#include "engine/core/Object.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TweenManager.h"

using namespace Corvane::Core;

namespace {
struct Fixture {
  HeardLog log;
  engine::Engine engine;
  std::string history;
  std::string since() { return std::exchange(history, ""); }
  void run(double seconds) {
    // Repeated subtraction of 0.1 can leave a tiny rest. The limit ignores it, so that 0.5 makes
    // five steps and not six.
    for (; seconds > 0.001; seconds -= 0.1) engine.step(0.1);
  }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "a cancelled wait ends at once, and not as an error") {
  Cancellation stop;
  // The captures belong to this lambda object and not to the coroutines it starts, so it must
  // outlive them.
  auto waiting = [&](engine::Task<> wait, std::string name) -> engine::Task<> {
    co_await wait;
    history += name;
  };
  // Stops the scaled clock: the first wait can now end only by cancellation, while the one on
  // unscaled time still runs out.
  engine::Time::setScale(0);
  auto scaled = waiting(AsyncTools::Wait(300, stop), "scaled ");
  auto real = waiting(AsyncTools::Wait(300, true), "real ");
  auto condition = waiting(AsyncTools::WaitUntil([] { return engine::Time::frame() == 2; }), "condition ");
  // The exception ends this task before it can add its word, so it is done without a trace in the
  // history.
  auto broken = waiting(AsyncTools::WaitUntil([]() -> bool { throw std::runtime_error("broken"); }), "never ");
  run(0.5);
  CHECK(since() == "condition real ");
  stop.cancel();
  run(0.1);
  CHECK(since() == "scaled ");
  CHECK(broken.isDone());
}

TEST_CASE_FIXTURE(Fixture, "work is tried again when the player says so, and fails with its last error") {
  int tries = 0, asked = 0;
  std::string error;
  auto attempt = [&](int succeedsAt, int count) -> engine::Task<> {
    tries = asked = 0;
    error.clear();
    std::function<engine::Task<int>()> work = [&]() -> engine::Task<int> {
      co_await engine::nextFrame();
      if (++tries != succeedsAt) throw std::runtime_error("error " + std::to_string(tries));
      co_return 7;
    };
    std::function<engine::Task<>()> ask = [&]() -> engine::Task<> {
      asked++;
      co_return;
    };
    try {
      int result = co_await AsyncTools::RetryAsync<int>(work, ask, count);
      error = "result " + std::to_string(result);
    } catch (const std::exception& e) {
      error = e.what();
    }
  };
  struct Row {
    int succeedsAt, count, tries, asked;
    const char* end;
  };
  // With 2 retries and no success, the work runs 3 times, the player is asked twice and the third
  // error comes out. With 0 retries, the first error comes out unasked. In the last row the second
  // try succeeds, so 4 of the 5 retries stay unused.
  for (const Row& row : {Row{9, 2, 3, 2, "error 3"}, Row{9, 0, 1, 0, "error 1"}, Row{2, 5, 2, 1, "result 7"}}) {
    auto task = attempt(row.succeedsAt, row.count);
    run(1);
    CHECK(tries == row.tries);
    CHECK(asked == row.asked);
    CHECK(error == row.end);
  }
}

TEST_CASE_FIXTURE(Fixture, "the tweens of a widget end together") {
  QV::TweenManager tweens;
  engine::Object& object = engine::Object::create("Badge");
  tweens.Add(engine::delayedCall(&object, 0.1f, [&] { history += "short "; }));
  tweens.Add(engine::delayedCall(&object, 5, [&] { history += "long "; }));
  run(0.5);
  // The short call has already run. The long one is due after 5 seconds, so the 6 that follow
  // would show it if it had survived.
  tweens.KillTweens(false);
  run(6);
  CHECK(since() == "short ");
  CHECK(tweens.Count() == 0);
  tweens.Add(engine::moveTo(object, {5, 0, 0}, 3));
  run(0.1);
  // Only a fraction of the 3 seconds has passed, so x is 5 only if completing a tween takes it to
  // its end.
  tweens.CompleteTweens(true);
  CHECK(object.position().x == 5);
}
