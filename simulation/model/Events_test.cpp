/*
 * Pins two event hashes to exact numbers and shows that a heal's position leaves its hash alone
 * while the healed amount changes it.
 */
#include "simulation/model/Events.h"

#include <doctest/doctest.h>

TEST_CASE("an event's hash follows from the fields that tell it from another") {
  CHECK(eventHash(EventAssisted{.who = 2, .killed = 4}) == 79861);
  CHECK(eventHash(EventCoinsInGridNear{}) == 59);

  EventHealLives heal{.heal = 10, .max = 100, .position = {3, 4}, .who = 1};
  EventHealLives moved = heal, more = heal;
  moved.position = {5, 6};
  more.heal = 11;
  CHECK(eventHash(heal) == eventHash(moved));
  CHECK(eventHash(heal) != eventHash(more));
}
