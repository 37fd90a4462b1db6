#pragma once
// How a match stands: when it ends, how long teams have held its areas, and who leads by coins.

#include <optional>
#include <vector>

#include "simulation/model/Frame.h"

namespace QV::Game {

std::optional<int32_t> endFrameOf(const Frame& f);  // none: the match has no time limit

// How long a team has held areas, in percent of the time that it needs to win.
int heldPercent(const Frame& f, int team);

// A player's rank by coins; coinLadder has the richest player first.
struct CoinPlace {
  PlayerRef player;
  int place = 0, coins = 0, lostCoins = 0;  // lostCoins: those that he lost with his last death
  bool isEliminated = false;                // dead for good
};
std::vector<CoinPlace> coinLadder(const Frame& f);

}  // namespace QV::Game
