/*
 * Checks the order in which routines, waits, tasks and posted calls run, by letting each append to
 * one shared text. A test steps the engine by hand and compares what since() returns with the
 * expected sequence. A "~" marks the destruction of a coroutine's variables, which shows when a
 * frame really ends.
 */
#include "engine/core/Task.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"

using namespace engine;

namespace {
std::string history;
// Empties the text as well, so each check sees only what happened after the one before. Some tests
// call it first to drop what an earlier test left.
std::string since() { return std::exchange(history, ""); }

struct Leaving {  // writes into the history when a coroutine's variables are destroyed
  const char* name;
  ~Leaving() { history += name; }
};

class Worker : public Component {
 public:
  Routine steps(const char* name) {
    Leaving leaving{"~"};
    // The wait is in the loop's increment, so a wait follows each name, the third too: "~" comes
    // one step after the last name.
    for (int i = 0; i < 3; i++, co_await nextFrame()) history += name;
  }
  Routine both() {
    co_await steps("a");
    co_await steps("b");
    history += "end";
  }
  Routine hide() {
    co_await nextFrame();
    object().setActive(false);
    history += "after";  // runs on to its next wait, though its object is now inactive
    co_await nextFrame();
    history += "never";
  }
  Task<> poll() {
    co_await until([this] {
      history += enabled() ? "?" : "!";
      return false;
    });
  }
  Task<int> count(int until) {
    Leaving leaving{"~"};
    for (int i = 0; i < until; i++) co_await nextFrame();
    co_return until;
  }
};
COMPONENT(Worker)

Task<> sum(Worker& worker, int& result) { result = co_await worker.count(1) + co_await worker.count(2); }
Task<> waitFor(Task<int> task, std::string name) {
  try {
    history += name + std::to_string(co_await task);
  } catch (const Abandoned&) {
    history += name + " abandoned";
  }
}
Task<> failing() {
  co_await nextFrame();
  throw std::runtime_error("no answer");
}
}  // namespace

TEST_CASE("routines") {
  Engine engine;
  Worker& worker = Object::create("worker").add<Worker>();
  SUBCASE("run their first step inside the call, those they await as a part of them") {
    Running running = worker.start(worker.both());
    CHECK(since() == "a");
    for (int i = 0; i < 3; i++) engine.step(0.1);
    // The call wrote the first "a". Two steps write the others; the third ends the first routine
    // and runs straight on into the second.
    CHECK(since() == "aa~b");
    for (int i = 0; i < 3; i++) engine.step(0.1);
    CHECK(since() == "bb~end");
    CHECK_FALSE(running.isRunning());
  }
  SUBCASE("end with their object's activity, not with the component's") {
    worker.start(worker.both());
    worker.setEnabled(false);
    engine.step(0.1);
    CHECK(since() == "aa");
    worker.object().setActive(false);
    CHECK(since() == "~");
    worker.object().setActive(true);
    engine.step(0.1);
    CHECK(since() == "");
  }
  SUBCASE("can be stopped alone, and can end their own object") {
    Running a = worker.start(worker.steps("a"));
    worker.start(worker.hide());
    a.stop();
    // The routine is waiting, not running, so stop() destroys its frame at once and "~" appears
    // without a step.
    CHECK(since() == "a~");
    engine.step(0.1);
    engine.step(0.1);
    CHECK(since() == "after");
  }
}

TEST_CASE("waits") {
  Engine engine;
  bool isOpen = false;
  auto wait = [](std::function<Wait()> wait, std::string name) -> Task<> {
    co_await wait();
    history += name;
  };
  Time::setScale(0.5f);
  (void)wait([] { return seconds(0.5); }, "scaled ");
  (void)wait([] { return unscaledSeconds(0.5); }, "unscaled ");
  (void)wait([&] { return until([&] { return isOpen; }); }, "open ");
  (void)wait(endOfFrame, "end ");
  (void)wait(nextFrame, "frame ");
  // At half speed a step of 0.25 adds 0.125 to the game time. The unscaled half second is over
  // after two steps, the scaled one after four.
  engine.step(0.25);
  CHECK(since() == "frame end ");
  engine.step(0.25);
  CHECK(since() == "unscaled ");
  isOpen = true;
  for (int i = 0; i < 2; i++) engine.step(0.25);
  CHECK(since() == "open scaled ");
}

TEST_CASE("tasks") {
  Engine engine;
  since();
  Worker& worker = Object::create("worker").add<Worker>();
  SUBCASE("go on while the object is inactive") {
    int result = 0;
    // The two counts wait 1 + 2 frames at most, so three steps are enough.
    Task<> task = sum(worker, result);
    worker.object().setActive(false);
    for (int i = 0; i < 3; i++) engine.step(0.1);
    CHECK(task.isDone());
    CHECK(result == 3);
    CHECK(since() == "~~");
  }
  SUBCASE("end quietly when it is destroyed, and tell whoever waits") {
    (void)waitFor(worker.count(2), "waiter");
    worker.object().destroy();
    engine.step(0.1);
    // Destroying the frame ends its variables first and then its promise, whose destructor
    // abandons the outcome and resumes the waiter.
    CHECK(since() == "~waiter abandoned");
  }
  SUBCASE("can be completed by hand, once") {
    std::optional<Completion<int>> reply(std::in_place);
    (void)waitFor(reply->task(), "a");
    (void)waitFor(reply->task(), "b");
    reply->complete(7);
    // The outcome is done already, so the second value is ignored.
    reply->complete(8);
    CHECK(since() == "a7b7");
    reply.emplace();
    (void)waitFor(reply->task(), "c");
    // Destroying a Completion that is still open abandons its task.
    reply.reset();
    CHECK(since() == "c abandoned");
  }
  SUBCASE("log what nobody handles") {
    printLog(false);
    int listener = addLogListener([&](std::string_view text, std::string_view, LogLevel) { history += text; });
    (void)failing();
    engine.step(0.1);
    CHECK(since() == "a task: no answer");
    int result = 0;
    // The failing tasks end after one frame, but sum() needs more, and whenAll() holds back the
    // error until the whole list has ended.
    Task<> all = whenAll({failing(), sum(worker, result), failing()});
    engine.step(0.1);
    CHECK_FALSE(all.isDone());
    engine.step(0.1);
    engine.step(0.1);
    CHECK(all.isDone());
    removeLogListener(listener);
    printLog(true);
  }
}

TEST_CASE("a condition isn't asked any more when its owner is gone") {
  Engine engine;
  Worker& worker = Object::create("Worker").add<Worker>();
  since();
  auto polling = worker.poll();
  engine.step(0.1);
  CHECK(since() == "?");
  worker.object().destroy();
  engine.step(0.1);
  engine.step(0.1);
  CHECK(since() == "");
  CHECK(polling.isDone());
}

TEST_CASE("calls from other threads run on the main thread, first in first out") {
  Engine engine;
  since();
  Engine::post([] {
    history += "a";
    // Posted while the queue is being run, so it waits for the next step.
    Engine::post([] { history += "c"; });
  });
  // A call that throws must not keep the later ones from running.
  Engine::post([] { throw 1; });
  Engine::post([] { history += "b"; });
  printLog(false);
  engine.step(0.1);
  printLog(true);
  CHECK(since() == "ab");
  engine.step(0.1);
  CHECK(since() == "c");
}
