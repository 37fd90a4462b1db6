/*
 * Checks that enumeration members turn into their names and back, that a number outside the list
 * gives a question mark, and that part of a name finds nothing.
 */
#include "tools/names/Enum.h"

#include <doctest/doctest.h>

#include "simulation/enums/BattleEffect.h"
#include "simulation/enums/EntityTypes.h"
#include "simulation/enums/GameType.h"

TEST_CASE("members are found by name and named by number") {
  CHECK(nameOf(GameType::Deathmatch) == "Deathmatch");
  CHECK(nameOf(BattleEffect::HeroBosses) == "HeroBosses");
  CHECK(nameOf(PlayerState::Dead) == "Dead");  // the comments inside of ENUM aren't part of the names
  CHECK(nameOf(BattleEffect(255)) == "?");
  CHECK(named<BattleEffect>("Car") == BattleEffect::Car);
  CHECK_FALSE(named<BattleEffect>("Ca"));
  // None counts as a member too.
  CHECK(memberCount<EntityTypes>() == 30);
}
