/*
 * Checks the side rules over pairs of owners, then the angle decoding and the damage reduction of
 * ConvertingHelpers, whose expected values sit right at the borders between two results.
 */
#include "simulation/field/CompareHelpers.h"

#include <doctest/doctest.h>

#include "simulation/field/ConvertingHelpers.h"
#include "simulation/model/TestMatch.h"

TEST_CASE("owners without a slot fight everybody, hero bosses spare each other, players fight other teams") {
  using namespace CompareHelpers;
  TestMatch match(4);
  match.config.canShootOtherPlayers = true;
  Frame& f = match.start<>();
  // Players 2 and 3 form team 1, against player 0.
  f.Global().playerHolders[2].team = f.Global().playerHolders[3].team = 1;

  struct Row {
    PlayerRef a, b;
    bool sameTeam, enemies, canAim;
  };
  for (Row row :
       {Row{2, 3, true, false, false}, Row{0, 2, false, true, true}, Row{0, owner::ZOMBIES, false, true, true},
        Row{owner::ZOMBIES, owner::MERCENARIES, false, true, false},
        Row{owner::HERO_BOSS, owner::HERO_BOSS, true, false, false}}) {
    CAPTURE(row.a.slot());
    CAPTURE(row.b.slot());
    CHECK(IsInSameTeam(f, row.a, row.b) == row.sameTeam);
    CHECK(IsShootableEnemy(f, row.a, row.b) == row.enemies);
    CHECK(CanAimTarget(f, row.a, row.b) == row.canAim);
  }
  // Changed after the start, yet the same frame has to follow it. Only fights between players
  // stop; zombies stay enemies.
  match.config.canShootOtherPlayers = false;
  CHECK_FALSE(IsShootableEnemy(f, 0, 2));
  CHECK(IsShootableEnemy(f, 0, owner::ZOMBIES));
}

TEST_CASE("coded angles turn left up to half a turn, then come from the right") {
  using ConvertingHelpers::ConvertFromCodedAngle;
  CHECK(ConvertFromCodedAngle(0) == 0);
  CHECK(ConvertFromCodedAngle(256) == fixed::PI);
  // 384 of 512 is three quarters of a turn left, which is a quarter turn right: 3/4 of the raw
  // full turn minus all of it.
  CHECK(ConvertFromCodedAngle(384).raw == 411774 * 3 / 4 - 411774);
}

TEST_CASE("the weaker a new player is, the less he takes") {
  TestMatch match;
  match.config.maxDamageReduction = 50;
  Frame& f = match.start<>();
  CHECK(ConvertingHelpers::RecomputeDamaUsedReduction(f, 1000, 100, 1000) == 500);
  // 95 % health still falls into the last step, with a share of 2 %: 2 % of 50 % of 1000 is 10.
  // One health point more ends the reduction.
  CHECK(ConvertingHelpers::RecomputeDamaUsedReduction(f, 1000, 950, 1000) == 990);
  CHECK(ConvertingHelpers::RecomputeDamaUsedReduction(f, 1000, 951, 1000) == 1000);
}
