#include "game/match/headless/NetworkMatch.h"
#include "tools/bench/Bench.h"

static std::shared_ptr<HeadlessMatch> playing(const MatchChoice& choice, int seconds) {
  auto match = std::make_shared<HeadlessMatch>(choice);
  for (int tick = 0; tick < seconds * 60; tick++) match->tick();
  return match;
}

// Another match follows when one is over.
static std::function<void()> seconds(MatchChoice choice) {
  auto match = std::make_shared<std::shared_ptr<HeadlessMatch>>(playing(choice, 8));
  return [=]() mutable {
    if ((*match)->isOver()) {
      choice.seed++;
      *match = playing(choice, 8);
    }
    for (int tick = 0; tick < 60; tick++) (*match)->tick();
  };
}

BENCH(deathmatch6) {
  return {.what = "a second of a deathmatch of 6", .ours = seconds({.players = 6}), .goal = 1, .limitMs = 10};
}
BENCH(deathmatch12) {
  return {.what = "a second of a deathmatch of 12", .ours = seconds({.players = 12}), .goal = 1, .limitMs = 10};
}
BENCH(deathmatch20) {
  return {.what = "a second of a deathmatch of 20", .ours = seconds({.players = 20}), .goal = 1, .limitMs = 10};
}
BENCH(survival) {
  return {.what = "a second of survival against 40 zombies",
          .ours = seconds({.mode = "Survival"}),
          .goal = 1,
          .limitMs = 25};
}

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
