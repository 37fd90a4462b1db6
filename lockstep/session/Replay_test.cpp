/*
 * Records a match of the toy game with four local players and plays the file again, once with the
 * same rules and once with a game that drifts; then checks that damaged and shortened files are
 * refused. recorded() gives the file together with the checksum of the last frame, by which the
 * playback is measured.
 */
#include "lockstep/session/Replay.h"

#include <doctest/doctest.h>

#include "lockstep/session/Session.h"
#include "lockstep/session/ToyGame.h"

namespace {
std::vector<uint8_t> recorded(int ticks, uint64_t& checksum) {
  ToyGame game;
  game.speed = 2;
  RandomSession fingers(8);
  Session session(game, {.gameMode = GameMode::Local,
                         .sessionConfig = {.playerCount = 4},
                         .runtimeConfig = {3},
                         .localPlayerCount = 4,
                         .recording = true,
                         .PollInput = [&](int) { return PolledInput{uint32_t(fingers.nextInt(0, 8))}; }});
  for (int tick = 0; tick < ticks; tick++) {
    if (tick % 40 == 0) session.SendCommand({uint8_t(tick % 7 + 1)}, tick % 4);
    session.step();
  }
  checksum = session.verified().CalculateChecksum();
  return session.finishRecording().save();
}
}  // namespace

TEST_CASE("a replay goes the same way, with the assets of its time") {
  uint64_t checksum = 0;
  std::vector<uint8_t> file = recorded(600, checksum);
  std::string error;
  std::optional<Replay> replay = Replay::load(file, error);
  REQUIRE(replay);
  // Frames are numbered from 60 on, so 600 ticks end at 660. The multiples of 60 after the start,
  // 120 to 660, are ten.
  CHECK(replay->checksums.size() == 10);
  for (int driftsFrom : {0, 300}) {
    ToyGame game;  // its speed is 1; the replay's assets must change it to 2
    game.driftsFrom = driftsFrom;
    std::vector<std::string> log;
    Session session(game, {.gameMode = GameMode::Replay,
                           .replayProvider = &*replay,
                           .log = [&](const std::string& line) { log.push_back(line); }});
    while (session.isRunning()) session.step();
    CHECK(session.verified().Number == 660);
    CHECK((session.verified().CalculateChecksum() == checksum) == (driftsFrom == 0));
    // A difference is only logged: the match plays on to its end without an error.
    CHECK(session.error() == "");
    if (driftsFrom)
      CHECK(log == std::vector<std::string>{"Frame 300 is the first compared one that differs: this program plays it "
                                            "otherwise than the one that recorded it"});
    else CHECK(log.empty());
  }
}

TEST_CASE("a damaged or foreign file is refused with a message") {
  uint64_t checksum = 0;
  std::vector<uint8_t> file = recorded(100, checksum);
  std::string error;
  for (size_t i = 0; i < file.size(); i++) {
    std::vector<uint8_t> changed = file;
    // One bit is flipped in each byte in turn. The two format names differ in two bytes, so this
    // can't turn one into the other. Bytes 8 to 15 hold the checksum, and the rest is what it
    // covers.
    changed[i] ^= 1 << (i % 8);
    CHECK_FALSE(Replay::load(changed, error));
    CHECK(error == (i < 8 ? "This file is no replay." : "The replay is damaged."));
    CHECK_FALSE(Replay::load(std::span(file).first(i), error));
  }
}
