#pragma once
// How a match stands, for all who tell it.

#include <optional>
#include <vector>

#include "simulation/model/Frame.h"

namespace QV::Game {

std::optional<int32_t> endFrameOf(const Frame& f);  // none: no time is set

// How much of what it takes to win a team has held its places, in percent.
int heldPercent(const Frame& f, int team);

// Who has how many coins, the richest first.
struct CoinPlace {
  PlayerRef player;
  int place = 0, coins = 0, lostCoins = 0;  // lost with his last death
  bool isEliminated = false;                // for good
};
std::vector<CoinPlace> coinLadder(const Frame& f);

}  // namespace QV::Game
