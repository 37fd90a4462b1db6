/*
 * Lives 60 days for two kinds of players, 4 battles on 5 days a week and 12 battles daily, and
 * demands that Goals finds nothing missed.
 */
#include <doctest/doctest.h>

#include "playtests/economy/Goals.h"

TEST_CASE("whoever plays for two months and pays nothing always has something ahead of him") {
  for (const Habits& habits : {Habits{"casual", 4, 5}, Habits{"regular", 12, 7}}) {
    CAPTURE(habits.name);
    Saver player(habits);
    while (player.days.size() < 60) player.live();
    const std::vector<std::string> missed = Goals(player).missed;
    CHECK(missed == std::vector<std::string>());
  }
}
