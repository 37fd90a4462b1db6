// Who comes back into a match asks those who play for its present frame.
#include "game/match/control/FrameExchange.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "game/match/networking/RoomProperties.h"
#include "outside/relay/RelayTable.h"

using namespace QV::Game;
using Corvane::Core::Bytes, Corvane::Core::RealtimeClient, Corvane::Core::Receivers, QV::Networking::RealtimeEventCodes;

TEST_CASE("who comes back asks until somebody's game no longer stands still, unless nobody plays") {
  enum Answer { Silent, Idle, Frame };
  // Each case scripts the answers in turn. An Idle player isn't asked again, a Silent one is: in
  // the third case anna is asked three times and cleo once.
  struct {
    std::vector<Answer> anna, cleo;  // what they answer, each time that they are asked
    int tick;                        // of the frame that Ben gets; 0: none
  } cases[] = {
      {{Frame}, {}, 7},
      {{Idle}, {Frame}, 7},
      {{Silent, Silent, Frame}, {Idle}, 7},
      {{Idle}, {Idle}, 0},
  };
  for (auto& [anna, cleo, tick] : cases) {
    engine::Engine engine;
    RelayTable table;
    RealtimeClient& ben = table.add("ben").client;
    // Anna creates the room that the others join by her name, so she has to enter first; pass()
    // lets the relay handle one arrival before the next.
    auto enter = [&](RealtimeClient& client) {
      client.connectedToMaster.add(
          [&client] { client.userId == "anna" ? client.createRoom("anna", {}) : client.joinRoom("anna"); });
      client.connectToRegion("us");
      table.pass(1);
    };
    auto add = [&](const char* name, std::vector<Answer>& answers) {
      RealtimeClient& client = table.add(name).client;
      client.eventReceived.add([&](const Corvane::Core::relay::Raised& event) {
        // Being asked more often than scripted fails here, being asked less often fails at the
        // empty() checks below.
        REQUIRE(!answers.empty());
        const Answer answer = answers.front();
        answers.erase(answers.begin());
        if (answer == Silent) return;
        const Bytes data{1, 2, 3};
        // Empty bytes say that this game stands still; a snapshot of tick 7 ends the search. The
        // answer is addressed to the asker alone.
        client.raiseEvent(RealtimeEventCodes::SendState,
                          answer == Idle ? Bytes() : toBytes(FrameSnapshot::Encode(7, data)[0], 1000),
                          Receivers::Others, {event.from});
      });
      enter(client);
    };
    add("anna", anna);
    add("cleo", cleo);
    enter(ben);
    FrameExchange frames(ben);
    std::optional<FrameSnapshot> frame;
    auto ask = [&]() -> engine::Task<> { frame = co_await frames.Ask(); };
    auto asked = ask();
    // At most 600 steps of 0.05, so 30 in simulated time, with engine and relay advancing
    // together.
    for (int i = 0; i < 600 && !asked.isDone(); i++) {
      engine.step(0.05);
      table.pass(0.05);
    }
    REQUIRE(asked.isDone());
    CHECK((frame ? frame->tick : 0) == tick);
    CHECK(anna.empty());
    CHECK(cleo.empty());
  }
}
