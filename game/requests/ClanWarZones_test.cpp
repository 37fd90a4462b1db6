/*
 * Checks ClanWarZones::of with a table of divisions and their neighbours above and below, then
 * once as a lone division, where both neighbours are null.
 */
#include "game/requests/ClanWarZones.h"

#include <doctest/doctest.h>

using QV::Server::ClanWarZones;

TEST_CASE("the best clans of a division move up, as far as there is room or they are better") {
  struct Row {
    const char* what;
    ClanWarZones::Points above, clans, below;
    // The size above stands before the division's own here, while of() takes them the other way
    // round.
    int sizeAbove, size;
    int up, down;
    int64_t target;
  };
  // In the first row 350 beats 200, the last above, but 250 doesn't beat 300: one moves up, and
  // the target is 300 + 1. From below, 120 beats 40 and 90 beats 50, but 45 doesn't beat 100: two
  // go down.
  for (const Row& row : std::initializer_list<Row>{
           {"a full one", {500, 400, 300, 200}, {350, 250, 150, 100, 50, 40}, {120, 90, 45, 30}, 4, 6, 1, 2, 301},
           {"a free place",
            {500, 400, 300, 200},
            {350, 250, 150, 100, 50},
            {90, 80, 70, 60, 55, 45, 40, 30},
            5,
            10,
            1,
            0,
            1},
           {"equal points", {200, 100}, {100, 50}, {50}, 2, 2, 0, 0, 101},
           {"more clans than places", {9, 8, 7}, {20, 1}, {}, 2, 2, 1, 0, 10},
           {"nobody", {}, {}, {5, 4}, 3, 1, 0, 0, 1},
       }) {
    CAPTURE(row.what);
    const ClanWarZones zones = ClanWarZones::of(row.clans, &row.above, &row.below, row.size, row.sizeAbove);
    CHECK(zones.promoteCount == row.up);
    CHECK(zones.demoteCount == row.down);
    CHECK(zones.target == row.target);
  }
  CHECK(ClanWarZones::of({5, 4}, nullptr, nullptr, 2, 0).target == 1);  // nobody is above the first division
}
