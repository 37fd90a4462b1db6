/*
 * Checks the match's ping figures with no pings, a few, and more than the ten places hold.
 */
#include "game/match/networking/NetworkInfoCounter.h"

#include <doctest/doctest.h>

TEST_CASE("a match's pings are told by their mean, the worst one, and the worst ones together") {
  QV::Networking::MatchPings pings;
  CHECK(std::tuple(pings.average(), pings.most(), pings.mostForLong()) == std::tuple(0, 0, 0));
  for (int ping : {50, 80, 80, 30}) pings.add(ping);
  // Only four places are filled, so both means are 240 / 4 = 60.
  CHECK(std::tuple(pings.average(), pings.most(), pings.mostForLong()) == std::tuple(60, 80, 60));
  for (int i = 0; i < 20; i++) pings.add(10);
  CHECK(pings.mostForLong() == 30);  // the mean of the ten worst pings: 80, 80, 50, 30 and six times 10
}
