/*
 * Plays whole matches of a small game over a simulated network and checks what players would
 * notice: equal frames, steady motion, and commands and events that come once. Most cases build a
 * ToyTable, let its seats join and drive everything with tick(); some advance a session apart from
 * the table, to imitate a device or an authority that pauses. Each seat notes the checksums of its
 * verified frames, which agree() compares afterwards. The last two cases need no network: one
 * plays alone, the other uses a bare Timeline. Frames are numbered from 60 on, the default
 * rollback window.
 */
#include "lockstep/session/Session.h"

#include <doctest/doctest.h>

#include "lockstep/session/TestTable.h"
#include "lockstep/session/ToyGame.h"

namespace {
// Devices that play the toy game together, with players who keep changing their input.
class ToyTable {
 public:
  // Must stay at its address, because the callbacks of its game and session point to it; hence the
  // unique_ptr in `seats`. The session refers to the game, so it is declared later and destroyed
  // first.
  struct Seat {
    int number;
    ToyGame game;
    std::optional<Session> session;
    std::map<int32_t, uint64_t> checksums;  // of all verified frames
    bool verifiedTwice = false;
    int resyncs = 0;
    std::vector<std::string> log;

    explicit Seat(int number) : number(number) {
      game.onVerified = [this](ToyFrame& frame) {
        // emplace() inserts nothing if the number is there already. So a frame that is verified
        // again sets the flag, and its first checksum stays.
        verifiedTwice |= !checksums.emplace(frame.Number, frame.CalculateChecksum()).second;
      };
    }
  };
  // Declared before the seats, so that it outlives their sessions, which hold pointers to its
  // lines.
  TestTable table;
  std::vector<std::unique_ptr<Seat>> seats;
  SessionConfig config{.playerCount = ToyGame::PLAYERS};

  explicit ToyTable(int participants, NetworkWeather weather = {}, bool debugAllowed = false)
      : table(participants, weather, debugAllowed) {
    for (int i = 0; i < participants; i++) seats.push_back(std::make_unique<Seat>(i));
  }

  // Starts a new session in the seat, with the current `config`. Game, checksums and log are kept
  // from an earlier session, so verifiedTwice also notices a frame that both sessions verified.
  // Each device offers another runtimeConfig, 7 for seat 0 and 8 for seat 1; they can only agree
  // if one of these is used for all.
  void join(int number, std::optional<FrameSnapshot> snapshot = std::nullopt) {
    Seat& seat = *seats[size_t(number)];
    seat.session.reset();
    seat.session.emplace(
        seat.game, StartParameters{.sessionConfig = config,
                                   .runtimeConfig = {uint8_t(7 + number)},
                                   .networkClient = &table.line(number),
                                   .initialFrame = std::move(snapshot),
                                   .PollInput = [this](int) { return PolledInput{uint32_t(m_Fingers.nextInt(0, 8))}; },
                                   .OnGameResync = [&seat](Session&) { seat.resyncs++; },
                                   .log = [&seat](const std::string& line) { seat.log.push_back(line); }});
  }
  void joinAll() {
    for (size_t i = 0; i < seats.size(); i++) join(int(i));
  }

  // The sessions' addresses are collected once for all ticks; a seat that hasn't joined gives
  // null. With 0 ticks, nothing happens.
  void tick(int ticks = 1) {
    std::vector<Session*> sessions;
    for (auto& seat : seats) sessions.push_back(seat->session ? &*seat->session : nullptr);
    for (; ticks > 0; ticks--) table.tick(sessions);
  }

 private:
  RandomSession m_Fingers{5};
};

ToyFrame& toy(FrameBase& frame) { return static_cast<ToyFrame&>(frame); }

// Compares only frames that both devices have verified. Two devices without a common frame agree
// too, so the tests also check how far each one has come.
bool agree(const ToyTable::Seat& a, const ToyTable::Seat& b) {
  for (auto [frame, checksum] : a.checksums)
    if (auto other = b.checksums.find(frame); other != b.checksums.end() && other->second != checksum) return false;
  return true;
}
}  // namespace

TEST_CASE("four devices in bad weather agree on every frame, and one that was gone comes back") {
  ToyTable table(4, {.delay = 100, .jitter = 60, .loss = 5});
  table.joinAll();
  table.tick(60 * 15);
  ToyTable::Seat& gone = *table.seats[3];
  table.table.line(3).cutOff = true;
  table.tick(60 * 20);
  int32_t atReturn = table.seats[0]->session->verified().Number;
  // 35 seconds are 2100 ticks, so the others have played on without the fourth device.
  CHECK(atReturn > 60 * 34);
  CHECK(gone.session->statistics().isStalling);

  table.table.line(3).cutOff = false;
  // The frame comes from an ordinary participant, not from the authority. It lies far beyond what
  // the returning device had verified before its line was cut, so verifiedTwice has to stay false.
  table.join(3, table.seats[1]->session->snapshot());
  table.tick(60 * 25);
  CHECK(gone.resyncs == 1);
  for (auto& seat : table.seats) {
    CAPTURE(seat->number);
    CHECK(seat->session->verified().Number > 60 * 59);
    CHECK(seat->session->desync() == std::nullopt);
    CHECK_FALSE(seat->verifiedTwice);
    CHECK(agree(*seat, *table.seats[0]));
    CHECK(seat->session->statistics().predictedFrames < 30);
    // Hardly any input came too late.
    CHECK(toy(seat->session->verified()).tokenOf(0)->missed < 60);
  }
}

TEST_CASE(
    "after a pause of a device, or of its line, its player is obeyed at once, and runs no further ahead than before") {
  // The device is cut off in two ways: its line is dead while it plays on, or it sleeps while the
  // other one plays.
  for (const bool isOfLine : {false, true})
    for (const int pause : {20, 30, 90}) {  // ticks
      CAPTURE(isOfLine);
      CAPTURE(pause);
      ToyTable table(2, {.delay = 100, .jitter = 8});
      table.joinAll();
      table.tick(60 * 10);
      Session &other = *table.seats[0]->session, &own = *table.seats[1]->session;
      // Read from the other device's verified frame, so it is what the match has recorded about
      // player 1, not what his own device believes.
      const auto missed = [&] { return toy(other.verified()).tokenOf(1)->missed; };
      const int before = missed(), ahead = own.statistics().predictedFrames;
      table.table.line(1).cutOff = isOfLine;
      if (isOfLine) table.tick(pause);
      else
        for (int tick = 0; tick < pause; tick++) table.table.tick({&other});
      table.table.line(1).cutOff = false;
      // The sleeper gets all the lost time at once: 90 ticks are 1500000 microseconds. In a match
      // with others, update() counts them all, where a match alone would drop all but ten.
      if (!isOfLine) own.update(1000000 * pause / 60);
      table.tick(60);
      CHECK(own.statistics().predictedFrames < ahead + 4);
      table.tick(60);
      // The pause itself can't be made up for, but at most five further ticks may be lost in the
      // two seconds after it.
      CHECK(missed() - before < pause + 6);
    }
}

TEST_CASE(
    "a device that finds its pace again neither stands still nor leaps, and one with a slow clock stays in time") {
  // The delay changes after 10 seconds and again after 16. With 16000 microseconds for a picture,
  // the clock yields 0.96 ticks instead of one; uncorrected, the device would fall back by 72
  // ticks in 30 seconds.
  const struct {
    const char* name;
    int delay, newDelay, lastDelay;  // milliseconds
    int picture;                     // microseconds between two updates, by the device's own clock
    int mostAhead;                   // ticks that are predicted in the end
  } CASES[]{{"the line becomes faster", 150, 20, 20, 16667, 9},
            {"the line is faster for a moment", 150, 20, 150, 16667, 24},
            {"the clock is slow", 40, 40, 40, 16000, 9}};
  for (const auto& test : CASES) {
    CAPTURE(std::string(test.name));
    ToyTable table(2, {.delay = test.delay, .jitter = 5});
    table.joinAll();
    Session &other = *table.seats[0]->session, &own = *table.seats[1]->session;
    const auto missed = [&] { return toy(other.verified()).tokenOf(1)->missed; };
    int stood = 0, longest = 0, farthest = 0, before = 0, stepsBack = 0;
    double seen = 0;  // the tick that the screen shows
    for (int picture = 0; picture < 60 * 30; picture++) {
      if (picture == 60 * 10) {
        table.table.network.weather.delay = test.newDelay;
        before = missed();
      }
      if (picture == 60 * 16) table.table.network.weather.delay = test.lastDelay;  // the clock may still wait
      table.table.tick({&other});
      const int32_t last = own.hasFrames() ? own.predicted().Number : 0;
      for (int half = 0; half < 2; half++) {  // as on a display with 120 pictures a second
        own.update(test.picture / 2);
        if (!own.hasFrames()) continue;
        // The picture lies between previous() and predicted(), so this is one tick more than what
        // is shown. That doesn't matter here, as only differences count.
        const double now = own.predicted().Number + own.interpolation().raw / 65536.0;
        stepsBack += now < seen;
        seen = now;
      }
      if (picture < 120) continue;  // at the start, clocks are put right at once
      // Counts pictures in a row in which predicted() hasn't moved. `last` was read before both
      // halves, so one half without a tick is no standstill.
      stood = own.predicted().Number == last ? stood + 1 : 0;
      longest = std::max(longest, stood);
      farthest = std::max(farthest, own.predicted().Number - last);
    }
    CHECK(longest <= 1);
    // More than two new ticks in one picture would be seen as a leap.
    CHECK(farthest <= 2);
    CHECK(stepsBack == 0);
    CHECK(missed() - before < 60);
    CHECK(own.statistics().predictedFrames <= test.mostAhead);
  }
}

TEST_CASE("soon after the start, nobody is far ahead of the others, however long the first picture took") {
  for (const int picture : {1, 6, 10, 30}) {  // ticks
    CAPTURE(picture);
    ToyTable table(2, {.delay = 40, .jitter = 5});
    table.joinAll();
    Session &other = *table.seats[0]->session, &own = *table.seats[1]->session;
    while (!own.hasFrames()) table.tick();
    // The other device plays on while this one is still busy with its first picture; then update()
    // gets the whole time in one piece, 500000 microseconds for 30 ticks.
    for (int tick = 0; tick < picture; tick++) table.table.tick({&other});
    own.update(1000000 * picture / 60);
    // Whatever the first picture took, both devices are measured 80 ticks after it began.
    table.tick(80 - picture);
    for (auto& seat : table.seats) CHECK(seat->session->statistics().predictedFrames < 10);
    // With a picture of one tick, not a single input may be missed.
    CHECK(toy(other.verified()).tokenOf(1)->missed < picture);
  }
}

TEST_CASE("a line that is slow for a second now and then loses little of what its player does") {
  ToyTable table(2, {.delay = 40, .jitter = 5});
  table.joinAll();
  for (int second = 0; second < 64; second++) {
    // Seconds 4, 12 and so on up to 60 are slow: eight of 64, or 480 of 3840 ticks. Their 150
    // milliseconds of extra delay are nine ticks, more than a tick stays open by default.
    table.table.network.weather.delay = second % 8 == 4 ? 190 : 40;
    table.tick(60);
  }
  for (auto& seat : table.seats) CHECK(toy(seat->session->verified()).tokenOf(1)->missed < 200);
}

TEST_CASE("after the authority has stood still, nobody goes on far ahead of the others") {
  ToyTable table(2, {.delay = 40, .jitter = 5});
  table.joinAll();
  table.tick(60 * 10);
  // Only the sessions step here, and the table with its network and authority doesn't. 90 ticks
  // are more than the 60 by which prediction may run ahead.
  for (int tick = 0; tick < 90; tick++)
    for (auto& seat : table.seats) seat->session->step();
  table.tick(60 * 12);
  for (auto& seat : table.seats) CHECK(seat->session->statistics().predictedFrames < 10);
}

TEST_CASE("whoever was away is soon in step with a match that has waited for him, and then it doesn't stand still") {
  enum { Asleep, LineBroken, OldAnswer };  // LineBroken: he plays on
  // In each case about ten seconds are lost. The sleeper gets them in one update() of 600 ticks;
  // with a broken line, the table goes on for half of them and the device alone for the other
  // half.
  for (const int how : {Asleep, LineBroken, OldAnswer}) {
    CAPTURE(how);
    ToyTable table(1, {.delay = 40, .jitter = 5});
    table.joinAll();
    table.tick(60 * 10);
    Session& own = *table.seats[0]->session;
    if (how == Asleep) own.update(1000000 * 10);
    else {
      table.table.line(0).cutOff = true;
      table.tick(60 * 5);  // the relay still believes in his line
      for (int tick = 0; tick < 60 * 5; tick++) own.step();
      table.table.line(0).cutOff = false;
    }
    // What he sent 4 seconds ago has waited in the line, and is answered first.
    if (how == OldAnswer)
      table.table.network.send(
          0, encode<FromAuthority>(TickMessage{.now = table.table.authority.open(), .sentAt = 16000, .told = {1, {}}}));
    // While the device finds its way back, the two frames between which the screen moves may not
    // lie more than one tick apart.
    for (int tick = 0; tick < 45; tick++) {
      table.tick();
      REQUIRE(own.predicted().Number - own.previous().Number <= 1);
    }
    for (int tick = 0; tick < 60 * 4; tick++) {
      const int32_t last = own.predicted().Number;
      // Two ticks have to bring at least one new frame. This leaves the clock room for small
      // corrections, but not for a standstill.
      table.tick(2);
      REQUIRE(own.predicted().Number > last);
    }
    CHECK(own.statistics().predictedFrames < 10);
  }
}

TEST_CASE("commands and players' data reach everybody once and in order, whatever the network does") {
  ToyTable table(2, {.delay = 80, .jitter = 70, .loss = 20});
  table.joinAll();
  table.tick(60);
  std::vector<int> marked[2];
  std::vector<EventSubscription> subscriptions;
  for (auto& seat : table.seats)
    subscriptions.push_back(seat->session->events.Subscribe<ToyMarked>(
        [&told = marked[seat->number]](const ToyMarked& event, int32_t) { told.push_back(event.color); }));
  Session& sender = *table.seats[1]->session;
  sender.sendPlayerData(0, {42});
  std::vector<int> sent;
  for (int color = 0; color < 30; color++) {
    sender.SendCommand({uint8_t(color)});
    sent.push_back(color);
    // Gaps run from 0 to 6 ticks. After colors 0, 7, 14 and so on there is none, so the next
    // command is sent before a tick has passed, and the two still have to arrive separately and in
    // order.
    table.tick(color % 7);
  }
  sender.SendCommand({250});  // a command for developers: it is ignored, and so it isn't in `sent`
  table.tick(180);
  for (auto& seat : table.seats) {
    // Equal lists rule out a lost, a doubled and a swapped command alike.
    CHECK(marked[seat->number] == sent);
    CHECK(toy(seat->session->verified()).names.at(1) == std::vector<uint8_t>{42, 1, 0, 0, 0});
  }
}

TEST_CASE("a message about ticks that can't be changes nothing") {
  ToyTable table(1);
  table.joinAll();
  table.tick(60);
  const Session& session = *table.seats[0]->session;
  const int32_t before = session.verified().Number;
  // None of these can be the next tick: the first two are negative, at the edge where arithmetic
  // overflows, and 0 lies before the first frame. `now` claims to be over a million ticks ahead.
  for (const int32_t first : {INT32_MIN, INT32_MIN + 3, 0})
    for (const uint8_t foretold : {0, 1, 255}) {
      table.table.network.send(
          0, encode<FromAuthority>(TickMessage{.now = 1 << 20, .foretold = foretold, .told = {first, {}}}));
      table.tick();
    }
  // Nine messages take nine ticks, and the match must have gone on meanwhile.
  CHECK(session.verified().Number >= before + 8);
}

TEST_CASE("a command shows its effect at once and keeps it") {
  ToyTable table(2, {.delay = 80, .jitter = 5});
  table.joinAll();
  table.tick(300);
  Session& sender = *table.seats[0]->session;
  // Counts in the predicted frame, which is what the player sees.
  auto marks = [&sender] {
    int count = 0;
    for ([[maybe_unused]] auto mark : sender.predicted().each<ToyMark>()) count++;
    return count;
  };
  for (int sent = 1; sent <= 5; sent++) {
    sender.SendCommand({1});
    for (int tick = 0; tick < 40; tick++) {
      table.tick();
      // Checked after each tick: the first shows the mark by prediction alone, and within the 40
      // its tick is verified. Neither a gap nor a second mark may appear when the one replaces the
      // other.
      REQUIRE(marks() == sent);
    }
  }
}

TEST_CASE("events of frames that are simulated again are told once") {
  ToyTable table(2, {.delay = 100, .jitter = 30});
  table.joinAll();
  Session& session = *table.seats[0]->session;
  // Multimaps, because a tick can bring several bumps, and an event told twice has to show up as a
  // second entry.
  std::multimap<int32_t, int32_t> told, certain;
  // A device never guesses its own player wrongly. So only events of player 0 are noted, who plays on this device.
  EventSubscription a = session.events.Subscribe<ToyBumped>([&](const ToyBumped& event, int32_t tick) {
    if (event.player == 0) told.emplace(tick, event.wall);
  });
  EventSubscription b = session.events.Subscribe<ToySurelyBumped>([&](const ToySurelyBumped& event, int32_t tick) {
    if (event.player == 0) certain.emplace(tick, event.wall);
  });
  table.tick(60 * 60);
  // Without this, two empty maps would pass as equal.
  CHECK(certain.size() > 20);
  // Bumps after the verified frame are still guesses, for which `certain` can't have a counterpart
  // yet.
  std::erase_if(told, [&](auto& entry) { return entry.first > session.verified().Number; });
  CHECK(told == certain);
}

TEST_CASE("whoever counts hears what happened, and nothing that was only guessed") {
  ToyTable table(2, {.delay = 100, .jitter = 30});
  table.joinAll();
  Session& session = *table.seats[0]->session;
  // Events of both players. This device guesses the other player wrongly again and again.
  int told = 0, counted = 0, happened = 0;
  EventSubscription a = session.events.Subscribe<ToyBumped>([&](auto&, int32_t) { told++; });
  EventSubscription b = session.events.subscribeVerified<ToyBumped>([&](auto&, int32_t) { counted++; });
  EventSubscription c = session.events.Subscribe<ToySurelyBumped>([&](auto&, int32_t) { happened++; });
  table.tick(60 * 60);
  CHECK(happened > 40);
  CHECK(counted == happened);
  // The surplus are bumps from wrong guesses. If there were none, the check above would prove
  // nothing about subscribeVerified().
  CHECK(told > happened);
}

TEST_CASE(
    "a device that computes something else is found out, with the frame and the record, and can go on from another's "
    "frame") {
  ToyTable table(3, {.delay = 60, .jitter = 40, .loss = 5});
  table.seats[2]->game.driftsFrom = 400;
  table.joinAll();
  table.tick(60 * 12);
  for (auto& seat : table.seats) {
    REQUIRE(seat->session->desync());
    // Checksums are compared at multiples of 60, and 420 is the first one from frame 400 on. The
    // devices that compute correctly report it as well.
    CHECK(seat->session->desync()->frame == 420);
    // driftsFrom changes only tokens that nobody steers. Entity 4 is the first of them.
    CHECK(seat->session->desync()->record == "ToyToken of entity 4");
    CHECK(seat->log.size() == 1);
  }

  ToyTable::Seat& drifted = *table.seats[2];
  drifted.game.driftsFrom = 0;
  // What it noted from frame 400 on is wrong and would spoil agree() below.
  drifted.checksums.clear();
  drifted.session->SendCommand({1});  // lost, as it was sent just before the resync
  drifted.session->resync(table.seats[0]->session->snapshot());
  // The slot is still known right after resync(), before the authority has answered the new join.
  CHECK(drifted.session->localSlot(0) == 2);
  table.tick(60 * 5);
  drifted.session->SendCommand({2});
  table.tick(60 * 5);
  CHECK(drifted.resyncs == 1);
  CHECK(drifted.session->desync() == std::nullopt);
  // 22 seconds have passed, or 1320 ticks.
  CHECK(drifted.session->verified().Number > 60 * 21);
  CHECK(drifted.checksums.size() > 60 * 9);
  CHECK(agree(drifted, *table.seats[0]));
  int marks = 0;
  for (auto [entity, mark] : drifted.session->verified().each<ToyMark>()) marks += mark.color;
  // The sum of the colors: 3 would mean that the command from before the resync had come through
  // after all.
  CHECK(marks == 2);

  drifted.game.driftsFrom = drifted.session->verified().Number + 30;  // it drifts away again
  table.tick(60 * 10);
  // The first two devices still hold the desync of frame 420, and the new one has to replace it.
  for (auto& seat : table.seats) CHECK(seat->session->desync()->frame > 60 * 20);
}

TEST_CASE("whoever doesn't come is absent, and whoever is too late or plays another version is told so") {
  ToyTable table(2);
  table.join(0);
  table.tick(60 * 20);
  Session& first = *table.seats[0]->session;
  // Far fewer than the 1200 ticks that have passed, which leaves room for a wait at the start.
  CHECK(first.verified().Number > 60 * 8);
  CHECK(first.localSlot(0) == 0);
  // Joins without a snapshot, so it begins at the first frame and verifies everything since. At up
  // to 120 ticks in an update, 20 seconds of play take about ten updates.
  table.join(1);
  table.tick(60 * 2);
  CHECK(table.seats[1]->session->hasFrames());  // the authority still had all ticks
  CHECK(table.seats[1]->session->localSlot(0) == 1);
  CHECK(agree(*table.seats[0], *table.seats[1]));

  table.tick(60 * 40);
  table.join(1);
  table.tick(10);
  // A refusal ends the session, and its text becomes error().
  CHECK_FALSE(table.seats[1]->session->isRunning());
  CHECK(table.seats[1]->session->error() == "The match has gone on too far.");
}

TEST_CASE("one participant's configuration binds all, and commands of developers need the authority's consent") {
  for (bool allowed : {false, true}) {
    ToyTable table(2, {}, allowed);
    table.config.debugCommands = true;
    table.join(1);
    table.tick(5);
    // join() copies `config`, so the two devices offer different ones. The result shows that seat
    // 0's counts, though it came later.
    table.config.playerCount = 3;
    table.join(0);
    table.tick(60);
    for (auto& seat : table.seats) {
      CHECK(seat->session->config().playerCount == 3);
      // Both devices asked for these commands, so only the authority can have turned them off.
      CHECK(seat->session->config().debugCommands == allowed);
    }
    CHECK(agree(*table.seats[0], *table.seats[1]));
  }
}

TEST_CASE("alone, frames are verified at once, at the pace of the clock") {
  ToyGame game;
  int starts = 0;
  Session session(game, {.sessionConfig = {.playerCount = 4},
                         .runtimeConfig = {3},
                         .localPlayerCount = 2,
                         .PollInput = [](int player) { return PolledInput{uint32_t(4 + player)}; },
                         .OnGameStart = [&](Session& session) { starts += session.verified().Number == 60; }});
  // The default mode is Multiplayer, but without a networkClient it becomes Local. 20000
  // microseconds are 1.2 ticks; one is played, and begin() sets the remainder to 0.375.
  session.update(20000);
  CHECK(session.gameMode() == GameMode::Local);
  CHECK(session.verified().Number == 61);
  CHECK(&session.predicted() == &session.verified());
  CHECK(session.previous().Number == 60);
  for (int i = 0; i < 49; i++) session.update(20000);
  // 0.375 and 49 times 1.2 make 59.175 ticks, so 59 are added to frame 61.
  CHECK(session.verified().Number == 120);
  session.update(5000000);  // after a long sleep, only 10 ticks are made up for
  CHECK(session.verified().Number == 130);
  session.sendPlayerData(1, {9});
  session.step();
  CHECK(toy(session.verified()).names.at(1) == std::vector<uint8_t>{9, 0, 0, 0, 0});
  CHECK(starts == 1);
  CHECK(Session::Default() == &session);
  CHECK(Session::shutdownAll());
  // shutdown() takes effect here: the step ends the session before it plays a tick, so the number
  // stays 131.
  session.step();
  CHECK_FALSE(session.isRunning());
  CHECK(session.verified().Number == 131);
  // The session is in the list until it is destroyed, but no longer counts as running.
  CHECK_FALSE(Session::shutdownAll());
}

TEST_CASE("rolling back 8 frames on every tick changes nothing") {
  ToyGame game;
  game.Start({.playerCount = 4}, std::vector<uint8_t>{5});
  Timeline timeline(game);
  timeline.start(60);
  RandomSession fingers(3);
  std::deque<std::pair<TickInputs, uint64_t>> last;
  // `past` follows the timeline eight frames behind. `again` starts from it on every tick and
  // plays the inputs in `last` once more.
  std::unique_ptr<FrameBase> past = game.newFrame(), again = game.newFrame();
  past->Copy(timeline.verified());
  auto advance = [&game](FrameBase& frame, const TickInputs& inputs) {
    frame.Number++;
    game.advance(frame, inputs);
  };
  for (int tick = 0; tick < 1000; tick++) {
    TickInputs inputs(4);
    for (SlotInput& input : inputs) input.word = uint32_t(fingers.nextInt(0, 8));
    // A command makes something new in the frame, which the repetition has to produce in the same
    // way.
    if (tick % 50 == 0) inputs[0] = {0, PAYLOAD_IS_COMMAND, {1}};
    timeline.verify(inputs);
    last.emplace_back(inputs, timeline.verified().CalculateChecksum());
    // Until there are nine entries, `past` stays at the first frame and fewer than eight are
    // repeated. From then on, the oldest input moves it forward by one, which keeps it right
    // before the first entry of `last`.
    if (last.size() > 8) {
      advance(*past, last.front().first);
      last.pop_front();
    }
    // The same object is filled anew each time, so anything that Copy() left over from the last
    // round would change a checksum.
    again->Copy(*past);
    for (auto& [inputs, checksum] : last) {
      advance(*again, inputs);
      REQUIRE(again->CalculateChecksum() == checksum);
    }
  }
}
