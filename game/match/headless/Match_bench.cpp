#include <ctime>

#include "game/match/headless/NetworkMatch.h"
#include "tools/bench/Bench.h"

static std::shared_ptr<HeadlessMatch> playing(const MatchChoice& choice, int seconds) {
  auto match = std::make_shared<HeadlessMatch>(choice);
  for (int tick = 0; tick < seconds * 60; tick++) match->tick();
  return match;
}

namespace {
// Plays match after match. With m_Choice.recording, only a replay of each match is measured. Scripts that play in place
// of people don't run in a replay.
class Matches {
 public:
  explicit Matches(MatchChoice choice) : m_Choice(std::move(choice)) { begin(); }
  // Microseconds that one second of a match takes, without the time to begin a match.
  double second() {
    if (m_Match->isOver()) begin();
    const std::clock_t start = std::clock();
    for (int tick = 0; tick < 60; tick++) m_Match->tick();
    return double(std::clock() - start) * 1e6 / CLOCKS_PER_SEC;
  }

 private:
  void begin() {
    m_Match = std::make_unique<HeadlessMatch>(m_Choice);
    if (m_Choice.recording) m_Match = std::make_unique<HeadlessMatch>(recorded());
    for (int tick = 0; tick < 60 * 8; tick++) m_Match->tick();
    m_Choice.seed++;
  }
  Replay recorded() {
    for (int tick = 0; tick < 60 * 100 && !m_Match->isOver(); tick++) m_Match->tick();
    Replay replay = m_Match->finishRecording();
    replay.session.checksumInterval = 1 << 20;  // nobody compares checksums
    return replay;
  }

  MatchChoice m_Choice;
  std::unique_ptr<HeadlessMatch> m_Match;
};
}  // namespace

// The match must run at least `times` times as fast as real time.
static BenchRow secondOf(const std::string& what, const MatchChoice& choice, double times) {
  auto measure = [choice] {
    Matches matches(choice);
    std::array<double, 9> rounds{};
    for (double& round : rounds)
      for (int i = 0; i < 15; i++) round += matches.second() / 15;
    std::ranges::sort(rounds);
    return rounds[rounds.size() / 2];
  };
  return {.what = "a second of " + what, .goal = 1, .figure = measure, .limit = 1e6 / times};
}

BENCH(deathmatch6) { return secondOf("a deathmatch of 6", {.players = 6}, 1000); }
BENCH(deathmatch12) { return secondOf("a deathmatch of 12", {.players = 12}, 1000); }
BENCH(deathmatch20) { return secondOf("a deathmatch of 20", {.players = 20}, 500); }
BENCH(survival) { return secondOf("survival against 40 zombies", {.mode = "Survival", .recording = true}, 500); }

BENCH(prediction) {
  auto match = playing({.players = 12}, 10);
  return {.what = "8 frames of 12 players, predicted anew",
          .ours = [match] { match->predicts(8); },
          .goal = 1,
          .limitMs = 4};
}

// KB a second that one of 12 players sends, or gets. The headers of packets aren't counted.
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
          .limit = 5};
}
