// What a participant can do to the others with messages of his own making.
#include "lockstep/session/InputAuthority.h"

#include <doctest/doctest.h>

namespace {
struct Hall {
  std::map<int, std::string> heard;  // the start or the refusal that each participant was told
  std::map<int, size_t> bytes;
  std::map<int, std::vector<std::vector<uint8_t>>> payloads;  // that participant 1 has received, by slot
  int32_t closed = 0;                                         // number of closed ticks that participant 1 has
  std::map<int, int> foretold;          // number of unclosed ticks in the last message to each participant
  std::map<int32_t, TickInputs> ticks;  // that are closed
  InputAuthority authority{{.participants = 2, .master = 1}, [this](int to, auto message) { hear(to, message); }};

  void join(int participant, uint64_t build, std::vector<uint8_t> runtimeConfig) {
    say(participant, JoinMessage{.build = build,
                                 .attempt = uint32_t(participant),
                                 .session = {.playerCount = 4},
                                 .runtimeConfig = std::move(runtimeConfig)});
  }
  void say(int participant, ToAuthority message) { authority.receive(participant, encode(std::move(message))); }
  // Sends the same word for some ticks. If `command` isn't 0, it is the tick for which a command is sent as well.
  void play(int participant, uint32_t attempt, int32_t first, int ticks, uint32_t word, int32_t command = 0) {
    InputMessage message{.attempt = attempt};
    message.inputs = {first, std::vector<TickInputs>(size_t(ticks), {{word, INPUT_REPEATABLE, {}}})};
    if (command) message.payloads.push_back({0, command, 0, true, {uint8_t(word)}});
    say(participant, std::move(message));
  }
  void tick(int ticks) {
    for (; ticks > 0; ticks--) authority.tick();
  }

 private:
  void hear(int to, const std::vector<uint8_t>& message) {
    bytes[to] += message.size();
    auto decoded = decode<FromAuthority>(message);
    REQUIRE(decoded);
    if (auto* start = std::get_if<StartMessage>(&*decoded))
      heard[to] += "start " + std::to_string(start->runtimeConfig.at(0)) + " ";
    if (auto* refusal = std::get_if<RefusalMessage>(&*decoded)) heard[to] += *refusal->reason + " ";
    auto* told = std::get_if<TickMessage>(&*decoded);
    if (!told) return;
    foretold[to] = told->foretold;
    told->told.ticks.resize(told->told.ticks.size() - told->foretold);
    for (int32_t tick = told->told.first; const TickInputs& inputs : told->told.ticks)
      ticks.try_emplace(tick++, inputs);
    if (to != 1) return;
    for (int32_t tick = told->told.first; const TickInputs& inputs : told->told.ticks)
      if (tick++ >= closed) {
        closed = tick;
        for (size_t slot = 0; slot < inputs.size(); slot++)
          if (!inputs[slot].payload.empty()) payloads[int(slot)].push_back(inputs[slot].payload);
      }
  }
};
}  // namespace

TEST_CASE("only its master begins a match, whatever others send before him") {
  Hall hall;
  hall.join(0, 66, {6});
  hall.join(2, 5, {9});
  hall.tick(60 * 20);
  CHECK(hall.heard.empty());
  hall.join(1, 5, {7});
  hall.tick(1);
  CHECK(hall.heard[1] == "start 7 ");
  CHECK(hall.heard[2] == "start 7 ");
  CHECK(hall.heard[0] == "The others play another version of the game. ");
  hall.join(3, 66, {6});
  CHECK(hall.heard[3] == "The others play another version of the game. ");
}

TEST_CASE("a match begins after a while without a master whose game hangs, and he may still come") {
  Hall hall;
  hall.join(0, 5, {7});
  hall.tick(60 * 49);
  CHECK(hall.heard.empty());
  hall.tick(60 * 2);
  CHECK(hall.heard[0] == "start 7 ");
  hall.join(1, 5, {9});
  CHECK(hall.heard[1] == "start 7 ");
}

TEST_CASE("whoever tells more than lines take holds up himself, and nobody else") {
  Hall hall;
  for (int each : {1, 2}) hall.join(each, 5, {7});
  const int SECONDS = 10, BIG = int(SlotInput::MOST_PAYLOAD);
  uint32_t sent[3] = {};
  for (int tick = 0; tick < 60 * SECONDS; tick++) {
    hall.tick(1);
    auto tell = [&](int who, size_t size, int count) {
      InputMessage message{.attempt = uint32_t(who), .next = hall.closed};
      for (int i = 0; i < count; i++)
        message.payloads.push_back({sent[who]++, 0, 0, true, std::vector<uint8_t>(size, uint8_t(who))});
      hall.say(who, std::move(message));
    };
    tell(2, size_t(BIG), 1);
    tell(1, 10, tick % 6 == 0);
  }
  CHECK(hall.payloads[1].size() > 2);
  CHECK(hall.payloads[0].size() > 95);  // nearly all of the 100 that participant 1 has sent
  CHECK(hall.bytes[1] < size_t(SECONDS) * 10000);
  CHECK(hall.bytes[1] > BIG);

  hall.bytes.clear();
  // A configuration this large is refused, as it would be sent to all who join, again and again.
  hall.join(3, 5, std::vector<uint8_t>(1 << 19));
  CHECK(hall.heard[3].starts_with("The session's settings"));
}

TEST_CASE("a tick closes once everybody has sent his input for it, but not long before it is due") {
  Hall hall;
  for (int each : {1, 2}) hall.join(each, 5, {7});
  hall.tick(30);
  int32_t due = 60;
  // Returns 0 while the tick that is due is open, 1 once it has closed, and more if later ticks have closed early.
  const auto openAfter = [&](int ticks) {
    hall.tick(ticks);
    due += ticks;
    return hall.authority.open() - due;
  };
  hall.play(1, 1, 61, 60, 4);
  CHECK(openAfter(1) == 0);  // participant 2 is waited for
  hall.play(2, 2, 61, 60, 5);
  CHECK(openAfter(1) == 9);
  CHECK(openAfter(30) == 9);
  CHECK(openAfter(35) == 1);  // 1: the due tick has closed, though no participant has sent an input for it
  hall.play(1, 1, due + 1, 60, 4);
  CHECK(openAfter(1) == 1);  // participant 2 was late before, but a tick that isn't due yet waits for him all the same
  hall.play(2, 2, due + 1, 60, 5);
  CHECK(openAfter(1) == 9);
}

TEST_CASE("what others do is foretold to whoever has decided himself, and he can't take anything back") {
  constexpr int32_t FIRST = 62;  // participant 1 sends inputs for `decided` ticks, beginning with this one
  for (const int decided : {0, 1, 2, 4, 8})
    for (const bool commands : {false, true})
      for (const bool leaves : {false, true}) {
        CAPTURE(decided);
        CAPTURE(commands);
        CAPTURE(leaves);
        Hall hall;
        for (int each : {1, 2, 3}) hall.join(each, 5, {7});
        hall.tick(30);
        for (int each : {1, 2, 3}) hall.play(each, uint32_t(each), FIRST - 1, 1, 1);
        hall.tick(1);

        const int32_t command = commands && decided ? FIRST + decided - 1 : 0;
        hall.play(1, 1, FIRST, decided, 4, command);
        hall.play(2, 2, FIRST, 8, 5);
        hall.tick(1);
        CHECK(hall.foretold[1] == decided);
        CHECK(hall.foretold[3] == 0);

        if (leaves) {
          hall.authority.leave(1);
          hall.play(3, 3, FIRST, 8, 6);
          hall.tick(1);
        }
        hall.say(1, JoinMessage{.build = 5, .attempt = 9, .session = {.playerCount = 4}, .runtimeConfig = {7}});
        hall.play(1, 9, FIRST, 8, 7, FIRST);
        hall.play(3, 3, FIRST, 8, 6);
        hall.tick(10);
        for (int32_t tick = FIRST; tick < FIRST + decided; tick++) {
          CAPTURE(tick);
          const SlotInput& input = hall.ticks.at(tick).at(0);
          CHECK(input.word == 4);
          CHECK(input.payload == (tick == command ? std::vector<uint8_t>{4} : std::vector<uint8_t>()));
        }
      }
}

TEST_CASE("a session that nobody could play is refused") {
  const struct {
    SessionConfig session;
    bool isPlayable;
  } CASES[] = {{{}, true},
               {{.rollbackWindow = 120, .inputDelay = 12, .latenessLimit = 12}, true},
               {{.rollbackWindow = 600}, false},
               {{.latenessLimit = 60}, false},
               {{.inputDelay = 60}, false}};
  for (const auto& [session, isPlayable] : CASES) {
    Hall hall;
    hall.say(1, JoinMessage{.attempt = 1, .session = session, .runtimeConfig = {7}});
    hall.tick(700);
    CHECK(hall.heard[1].starts_with("start") == isPlayable);
  }
}
