#include "game/match/headless/HeadlessMatch.h"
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

BENCH(rollback) {
  auto match = playing({.players = 12}, 10);
  return {.what = "8 frames of 12 players twice, with snapshots",
          .ours = [match] { match->rollsBack(8); },
          .goal = 1,
          .limitMs = 8};
}
