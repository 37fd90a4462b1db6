#include "game/match/headless/NetworkMatch.h"
#include "tools/bench/Bench.h"

static std::shared_ptr<HeadlessMatch> playing(const MatchChoice& choice, int seconds) {
  auto match = std::make_shared<HeadlessMatch>(choice);
  for (int tick = 0; tick < seconds * 60; tick++) match->tick();
  return match;
}

// Plays recorded matches, one after the other: what the scripts of people think takes no time of the match.
class Recorded {
 public:
  explicit Recorded(MatchChoice choice) : m_Choice(std::move(choice)) {
    m_Choice.recording = true;
    begin();
  }
  void second() {
    if (m_Match->isOver()) begin();
    for (int tick = 0; tick < 60; tick++) m_Match->tick();
  }

 private:
  void begin() {
    HeadlessMatch played(m_Choice);
    for (int tick = 0; tick < 60 * 100 && !played.isOver(); tick++) played.tick();
    Replay replay = played.finishRecording();
    replay.session.checksumInterval = 1 << 20;  // nobody compares
    m_Match = std::make_unique<HeadlessMatch>(std::move(replay));
    for (int tick = 0; tick < 60 * 8; tick++) m_Match->tick();
    m_Choice.seed++;
  }

  MatchChoice m_Choice;
  std::unique_ptr<HeadlessMatch> m_Match;
};

// `times` real time, at least.
static BenchRow secondOf(const std::string& what, const MatchChoice& choice, double times) {
  auto match = std::make_shared<Recorded>(choice);
  return {.what = "a second of " + what, .ours = [match] { match->second(); }, .goal = 1, .limitMs = 1000 / times};
}

BENCH(deathmatch6) { return secondOf("a deathmatch of 6", {.players = 6}, 1000); }
BENCH(deathmatch12) { return secondOf("a deathmatch of 12", {.players = 12}, 1000); }
BENCH(deathmatch20) { return secondOf("a deathmatch of 20", {.players = 20}, 500); }
BENCH(survival) { return secondOf("survival against 40 zombies", {.mode = "Survival"}, 500); }

BENCH(prediction) {
  auto match = playing({.players = 12}, 10);
  return {.what = "8 frames of 12 players, predicted anew",
          .ours = [match] { match->predicts(8); },
          .goal = 1,
          .limitMs = 4};
}

// What one of 12 players sends and gets a second, by the match itself. The headers of its packets come to that.
static double traffic(bool isUp) {
  constexpr int PLAYERS = 12, SECONDS = 40;
  NetworkMatch match(PLAYERS, {.seed = 3, .players = PLAYERS, .recording = true}, {.delay = 100, .jitter = 10});
  auto sent = [&] {
    int64_t bytes = 0;
    for (int player = 0; player < PLAYERS; player++) bytes += isUp ? 0 : match.table.network.bytesSentTo(player);
    return isUp ? match.table.network.bytesSentTo(TestTable::AUTHORITY) : bytes;
  };
  for (int tick = 0; tick < 60 * 5; tick++) match.tick();
  const int64_t before = sent();
  for (int tick = 0; tick < 60 * SECONDS; tick++) match.tick();
  return double(sent() - before) / PLAYERS / SECONDS / 1024;
}
BENCH(trafficUp) {
  return {.what = "KB a second up, one of 12 on a line of 100 ms",
          .goal = 1,
          .figure = [] { return traffic(true); },
          .limit = 3};
}
BENCH(trafficDown) {
  return {.what = "KB a second down, one of 12 on a line of 100 ms",
          .goal = 1,
          .figure = [] { return traffic(false); },
          .limit = 6};
}
