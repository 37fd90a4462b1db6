#include "lockstep/machines/Machine.h"

#include <doctest/doctest.h>

#include "lockstep/state/FrameBase.h"

namespace {
std::string said;

struct Say {
  int32_t number = 0;
  FIELDS(number)
  void Update(FrameBase&, EntityRef) const { said += std::to_string(number); }
};
// A decision that says yes on frame `at`, and notes each time that it is asked.
struct Frame {
  int32_t at = 0;
  FIELDS(at)
  bool Decide(FrameBase& f, EntityRef) const {
    said += "?";
    return f.Number == at;
  }
};
struct Always {
  bool Decide(FrameBase&, EntityRef) const { return true; }
};

Leaves leaves() {
  Leaves all;
  all.add<Say>("Say");
  all.add<Frame>("Frame");
  all.add<Always>("Always");
  return all;
}
}  // namespace

// Lists the active state of each frame, and behind it what the test's leaves have noted: the action Say notes its
// number, the decision Frame a question mark.
static std::string trace(std::string_view text, int frames) {
  std::vector<std::string> mistakes;
  std::unique_ptr<Machine> machine = Machine::read("test", text, leaves(), mistakes);
  REQUIRE(mistakes.empty());
  Assets assets;
  FrameBase f(assets);
  MachineAgent agent;
  std::string result;
  for (f.Number = 0; f.Number < frames; f.Number++) {
    said.clear();
    machine->update(f, 1, {}, agent);
    result += (result.empty() ? "" : " ") + machine->where(agent) + ":" + said;
  }
  return result;
}

TEST_CASE("States are entered from outside in, left from inside out, and act while they are active") {
  CHECK(trace(R"(
A
  enter Say(number 1)
  do Say(number 2)
  exit Say(number 3)
  -> B if Frame(at 1)
  Inner
    enter Say(number 4), Say(number 5)
    do Say(number 6)
    exit Say(number 7)
B
  do Say(number 8))",
              3) == "A.Inner:14526 B:?738 B:8");
}

TEST_CASE("The first transition that can be taken is taken, and no other is asked") {
  struct Case {
    const char *text, *trace;
  };
  const Case cases[] = {
      {"A\n -> B if Frame(at 1)\n -> C if Always\nB\nC", "A: B:? B:"},
      {"A\n -> B if not Frame(at 1) and Frame(at 0)\n -> C if Frame(at 3) or Always\nB\nC", "A: C:?? C:"},
      {"A\n -> A after 2\n exit Say", "A: A: A:0"},  // the state goes to itself
      // In A, `any 9` is tried before `any 5`. In B, `any 5` doesn't apply, as B's rank 7 isn't below 5.
      {"any 5 -> C if Always\nany 9 -> B if Always\nA\nB rank 7\nC", "A: B: B:"},
      {"A\n -> B.Deep if Always\nB\n First\n Deep\n  Core", "A: B.Deep.Core: B.Deep.Core:"},
      {"A\n any 1 -> Two if Always\n One\n  -> Three if Always\n Two\n Three", "A.One: A.Two: A.Two:"},
      // A's transition to B is asked (`?`) before One's transition to Two is taken.
      {"A\n -> B if Frame(at 2)\n One\n  -> Two if Always\n Two\nB", "A.One: A.Two:? B:?"},
  };
  for (const Case& c : cases) {
    CAPTURE(c.text);
    CHECK(trace(c.text, 3) == c.trace);
  }
}

TEST_CASE("Mistakes are told with their line") {
  struct Case {
    const char *text, *mistake;
  };
  const Case cases[] = {
      {"", "test: it has no state"},
      {"A\n\n  do Jump", "test:3: there is no action Jump"},
      {"A\n do Say(loud 3)", "test:2: it takes no 'loud'"},
      {"A\n do Say(number x)", "test:2: 'number' has no value that it can have"},
      {"A\n do Say(number 3", "test:2: ')' expected instead of ''"},
      {"A\n -> B", "test:2: there is no state B to go to"},
      {"A\nB\nA", "test:3: there is another state A beside it"},
      {"A B", "test:1: the line goes on with 'B'"},
      {"A\n B\n  C\n   D\n    E", "test:5: states lie four levels deep at most"},
      {"do Say\nA", "test:1: no state begins before it"},
  };
  for (const Case& c : cases) {
    std::vector<std::string> mistakes;
    Machine::read("test", c.text, leaves(), mistakes);
    CHECK(mistakes == std::vector<std::string>{c.mistake});
  }
}

TEST_CASE("An agent can tell what led it where it is") {
  std::vector<std::string> mistakes;
  std::unique_ptr<Machine> machine =
      Machine::read("test", "A\n -> B if Frame(at 1)  # at once\nB\n any 3 -> D if Always\n C\n D", leaves(), mistakes);
  Assets assets;
  FrameBase f(assets);
  MachineAgent agent;
  for (const char* reason : {"it began", "A -> B if Frame(at 1)", "B any 3 -> D if Always"}) {
    machine->update(f, 1, {}, agent);
    CHECK(machine->why(agent) == reason);
    f.Number++;
  }
}
