/*
 * Steps an engine by hand and records in a text which callbacks ran, and in what order.
 */
#include "framework/kit/tools/Timer.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"

using namespace Corvane::Core;

TEST_CASE("timers run in the order of their time, and end with their scene") {
  HeardLog log;
  engine::Engine engine;
  std::string history;
  engine::Object& here = engine::Object::create("Here");
  Timer::In(
      2, [&] { history += "late "; }, &here);
  Timer::In(
      1, [&] { history += "first "; }, &here);
  Timer::In(
      1,
      [&] {
        history += "second ";
        // With no delay this is due at once, so it still runs in the same frame, ahead of the one
        // due at 2.
        Timer::In(0, [&] { history += "third "; });
      },
      &here);
  Timer::In(
      1, [&] { history += "never "; }, nullptr);
  CHECK(log.problems == std::vector<std::string>{"Timer try call timer for object in NULL parent object"});
  // Ten steps of 0.3 make 3 seconds, enough for all that was scheduled.
  for (int i = 0; i < 10; i++) engine.step(0.3);
  CHECK(std::exchange(history, "") == "first second third late ");
  Timer::In(
      1, [&] { history += "gone "; }, &here);
  Timer::In(1, [&] { history += "kept "; });
  // The scene goes before a second has passed: the callback tied to it is dropped, while the one
  // without an object survives.
  engine.scenes.unload(here.scene());
  for (int i = 0; i < 10; i++) engine.step(0.3);
  CHECK(std::exchange(history, "") == "kept ");
}
