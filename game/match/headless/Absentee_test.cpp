/*
 * Plays whole matches with an absentee in slot 0 and fails if his places are too good on average.
 */
#include "game/match/headless/Absentee.h"

#include <doctest/doctest.h>

#include "simulation/model/Frame.h"

TEST_CASE("whoever lands on goods, on a bridge or in a bush and doesn't play, or only runs away, is none of the best") {
  constexpr int BATTLES = 10;
  for (const auto& [place, map] : {std::pair(AbsentAt::High, "FFA_Map_1"),
                                   {AbsentAt::High, "Team_Map_1"},
                                   {AbsentAt::Bush, "FFA_Map_1"},
                                   {AbsentAt::Running, "FFA_Map_1"}}) {
    int sum = 0;
    for (int seed = 1; seed <= BATTLES; seed++) {
      // Built before the match, which calls into it, and so destroyed after it.
      Absentee absentee(place);
      HeadlessMatch match({.map = map, .seed = seed, .difficulty = 5, .heroLevel = 20, .person = absentee.input()});
      absentee.land(match);
      while (!match.isOver()) match.tick();
      // A win counts as place 1, whatever endPlace holds. Ten fourth places make 40, which still
      // fails.
      sum += match.winner() == 0 ? 1 : match.frame().players()[0].modeData.get<DeathmatchSpecific>()->endPlace;
    }
    CAPTURE(nameOf(place));
    CAPTURE(map);
    CHECK(sum > 4 * BATTLES);  // on average, the absentee ends behind place 4 of 12
  }
}
