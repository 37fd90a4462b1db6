#pragma once
// The player for whom windows open: what he gets and does before.

#include <string>
#include <vector>

#include "engine/core/Task.h"

class GameServer;

struct Before {
  std::vector<std::string> gifts;  // a type of reward, its amount and its parameter: "HeroCard,50,Zoe"
  int battles = 0;                 // that he has won
  double daysAhead = 0;            // for which he stays away
};

// Whoever has no hero yet picks one. Without a server of one's own, no day is skipped.
engine::Task<> enterMenu(Before before, GameServer* server);

engine::Task<> give(std::vector<std::string> gifts);
engine::Task<> refreshPlayer();
engine::Task<> playBattle();   // won, as far as the server knows
engine::Task<> earnRewards();  // a task of each kind is done, and something of each track waits for him
