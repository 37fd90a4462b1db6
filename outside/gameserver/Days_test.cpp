#include "outside/gameserver/Days.h"

#include <doctest/doctest.h>

TEST_CASE("a day begins at the player's midnight, and only once") {
  constexpr int64_t HOUR = 3600;
  int64_t midnight = 20000 * DAY - 9 * HOUR;  // in Tokyo
  json player = newPlayer("somebody", midnight - HOUR);
  auto wasRenewed = [&](int64_t utcOffset, int64_t now) {
    player["time"]["utcOffset"] = utcOffset;
    player["freeRewards"]["claimed"] = 3;
    renew(player, now);
    return player["freeRewards"]["claimed"] == 0;
  };
  CHECK(wasRenewed(9 * HOUR, midnight - HOUR));  // the first one
  CHECK_FALSE(wasRenewed(9 * HOUR, midnight - 1));
  CHECK(wasRenewed(9 * HOUR, midnight));
  CHECK(player["assignments"]["daily"]["refresh"] == midnight + DAY);
  CHECK_FALSE(wasRenewed(-10 * HOUR, midnight + HOUR));  // he flew to Hawaii, where it is still yesterday
  CHECK_FALSE(wasRenewed(9 * HOUR, midnight + 2 * HOUR));
}
