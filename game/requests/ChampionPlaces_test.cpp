/*
 * Checks risingChallengers with full, partly filled and empty lists of champions.
 */
#include "game/requests/ChampionPlaces.h"

#include <doctest/doctest.h>

using QV::Server::risingChallengers;

TEST_CASE("the best challengers take the last champions' places, as far as they have more trophies") {
  std::vector<int64_t> champions(97, 2000);
  for (int64_t trophies : {990, 950, 900}) champions.push_back(trophies);
  // The last places hold 990, 950 and 900: 1000 beats 900, 960 beats 950, but 920 fails against
  // 990.
  CHECK(risingChallengers({1000, 960, 920}, champions, 100) == 2);
  CHECK(risingChallengers({900, 890}, champions, 100) == 0);  // equal trophies change nothing
  champions.resize(50);
  CHECK(risingChallengers({3, 2, 1, 0, 0}, champions, 100) == 3);  // a free place needs more than 0 trophies
  // Three could rise, but there are only two places.
  CHECK(risingChallengers({9, 9, 9}, {}, 2) == 2);
  CHECK(risingChallengers({}, champions, 100) == 0);
}
