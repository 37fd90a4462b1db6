// A player who comes back into a match asks the other players for its present state: a frame.
#include "game/match/control/FrameExchange.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/networking/RoomProperties.h"
#include "servers/relay/RelayTable.h"

using namespace QV::Game;
using Corvane::Core::Bytes, Corvane::Core::RealtimeClient, Corvane::Core::Receivers, QV::Networking::RealtimeEventCodes;

TEST_CASE("whoever comes back asks until somebody's game no longer stands still, unless nobody plays") {
  enum Answer { Silent, Idle, Drips, Frame };  // Drips: a part each second, and never the last
  struct {
    std::vector<Answer> anna, cleo;  // what they answer, each time that they are asked
    int tick;                        // of the frame that Ben gets; 0: none
    int seconds;                     // until he gets it, or knows that there is none
  } cases[] = {
      {{Frame}, {}, 7, 1},       {{Idle}, {Frame}, 7, 1}, {{Silent, Silent, Frame}, {Idle}, 7, 9},
      {{Drips}, {Frame}, 7, 11}, {{Idle}, {Idle}, 0, 1},
  };
  for (auto& [anna, cleo, tick, seconds] : cases) {
    engine::Engine engine;
    RelayTable table;
    RealtimeClient &ben = table.add("ben").client, *dripping = nullptr;
    auto enter = [&](RealtimeClient& client) {
      client.connectedToMaster.add(
          [&client] { client.userId == "anna" ? client.createRoom("anna", {}) : client.joinRoom("anna"); });
      client.connectToRegion("us");
      table.pass(1);
    };
    auto add = [&](const char* name, std::vector<Answer>& answers) {
      RealtimeClient& client = table.add(name).client;
      client.eventReceived.add([&](const Corvane::Core::relay::Raised& event) {
        REQUIRE(!answers.empty());
        const Answer answer = answers.front();
        answers.erase(answers.begin());
        if (answer == Silent) return;
        dripping = answer == Drips ? &client : nullptr;
        FrameSnapshot::Part part{7, 3, answer != Drips, {1, 2, 3}};
        client.raiseEvent(RealtimeEventCodes::SendState, answer == Idle ? Bytes() : toBytes(part, 1000),
                          Receivers::Others, {event.from});
      });
      enter(client);
    };
    add("anna", anna);
    add("cleo", cleo);
    enter(ben);
    FrameExchange frames(ben);
    std::optional<FrameSnapshot> frame;
    auto ask = [&]() -> engine::Task<> { frame = co_await frames.ask(); };
    auto asked = ask();
    int steps = 0;  // each is a twentieth of a second
    for (; steps < 600 && !asked.isDone(); steps++) {
      engine.step(0.05);
      table.pass(0.05);
      if (dripping && steps % 20 == 0)
        dripping->raiseEvent(RealtimeEventCodes::SendState, toBytes(FrameSnapshot::Part{7, 3, false, {1}}, 1000),
                             Receivers::Others, {ben.room()->localNumber});
    }
    REQUIRE(asked.isDone());
    CHECK(steps <= seconds * 20);
    CHECK((frame ? frame->tick : 0) == tick);
    CHECK(anna.empty());
    CHECK(cleo.empty());
  }
}

TEST_CASE("whoever asks for the present frame without end gets it now and then, and nobody else's game stops for it") {
  engine::Engine engine;
  RelayTable table;
  HeadlessMatch match({.players = 2});
  match.tick();
  std::map<std::string, std::vector<int32_t>> frames;  // by player: the ticks of the frames that reached him
  std::vector<RealtimeClient*> clients;
  for (const char* name : {"anna", "ben", "cleo"}) {
    RealtimeClient& client = *clients.emplace_back(&table.add(name).client);
    client.connectedToMaster.add(
        [&client] { client.userId == "anna" ? client.createRoom("anna", {}) : client.joinRoom("anna"); });
    client.eventReceived.add([&frames, name](const Corvane::Core::relay::Raised& event) {
      FrameSnapshot::Part part;
      if (event.code != RealtimeEventCodes::SendState) return;
      REQUIRE(readFrom(event.payload, [&](FrameSerializer& s) { serialize(part, s); }).empty());
      if (part.last) frames[name].push_back(part.tick);
    });
    client.connectToRegion("us");
    table.pass(1);
  }
  FrameExchange anna(*clients[0]);
  constexpr int SECONDS = 9;
  for (int tick = 0; tick < 60 * SECONDS; tick++) {
    clients[1]->raiseEvent(RealtimeEventCodes::AskForState, {}, Receivers::Others, {1});
    if (tick == 30) clients[2]->raiseEvent(RealtimeEventCodes::AskForState, {}, Receivers::Others, {1});
    match.tick();
    engine.step(1 / 60.0);
    table.tick();
  }
  CHECK(frames["ben"].size() == 5);
  REQUIRE(frames["cleo"].size() == 1);
  CHECK(frames["cleo"][0] == frames["ben"][0]);  // the frame is taken once, for both players
}
