/*
 * Plays matches between bots and holds the sums that MatchStatistics gathers against loose bounds,
 * so that bots who turn passive, wasteful or stuck make a test fail. Events reach hear() through
 * onEvent, while look() has to be called by hand after each tick. The first test leaves look()
 * out, because it needs nothing but deaths.
 */
#include "game/match/headless/MatchStatistics.h"

#include <doctest/doctest.h>

#include "game/match/headless/HeadlessMatch.h"

TEST_CASE("the best bots beat beginners") {
  int wins = 0;
  for (int seed = 1; seed <= 10; seed++) {
    HeadlessMatch match({.mode = "Teambattle",
                         .seed = seed,
                         .players = 2,
                         .botKinds = {"Legend", "Rookie"},
                         .heroes = {PlayerAbility::Drone, PlayerAbility::Drone}});
    MatchStatistics statistics;
    match.onEvent = [&](const RaisedEvent& event) { statistics.hear(match.frame(), event); };
    while (!match.isOver() && !statistics.players[0].deaths && !statistics.players[1].deaths) match.tick();
    // The loop stops at the first death, so this adds 0 if only slot 0 fell or if the match ended
    // without a death.
    wins += statistics.players[1].deaths;
  }
  CHECK(wins >= 8);
}

TEST_CASE("bots fight, use what they have, and keep moving") {
  for (std::string mode : {"Deathmatch", "TeamDeathmatch", "HeadHunter", "Teambattle", "Tournament", "Plunder",
                           "Payload", "TeamDominance"}) {
    CAPTURE(mode);
    PlayerStatistics all;
    for (int seed : {1, 2}) {
      HeadlessMatch match({.mode = mode, .seed = seed, .difficulty = 5});
      MatchStatistics statistics;
      match.onEvent = [&](const RaisedEvent& event) { statistics.hear(match.frame(), event); };
      // The cap is 36000 ticks, ten minutes at 60 ticks a second. A match that never ends fails
      // the check below instead of hanging the test.
      for (int tick = 0; tick < 60 * 600 && !match.isOver(); tick++) {
        match.tick();
        statistics.look(match.frame());
      }
      CHECK(match.isOver());
      for (const PlayerStatistics& player : statistics.players) all += player;
    }
    CHECK(all.kills > 0);
    CHECK(all.deaths >= all.kills + all.deathsByZone + all.deathsByNpcs);
    CHECK(all.deathsByZone * 5 <= all.deaths);
    CHECK(all.hits * 5 > all.bullets);
    CHECK(all.abilities > 0);
    CHECK(all.gadgets > 0);
    CHECK(all.items > 0);
    CHECK(all.standingTicks * 3 < all.aliveTicks);
    CHECK(all.longestStay < 60 * 15);
  }
}
