#include "game/match/headless/HeadlessMatch.h"

#include <doctest/doctest.h>

TEST_CASE("a match plays to its end, the same way each time, and rolls back at any moment") {
  uint64_t ends[2];
  for (uint64_t& end : ends) {
    HeadlessMatch match({.seed = 5});
    for (int tick = 0; tick < 60 * 300 && !match.isOver(); tick++) {
      match.tick();
      if (tick % 500 == 499) CHECK(match.rollsBack(8));
    }
    CHECK(match.isOver());
    end = match.checksum();
  }
  CHECK(ends[0] == ends[1]);
}
