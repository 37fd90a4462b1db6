#pragma once
// Prepares the player before windows are opened: gives him rewards, plays battles and skips days.

#include <string>
#include <vector>

#include "engine/core/Task.h"

class GameServer;

struct Before {
  std::vector<std::string> gifts;  // a type of reward, its amount and its parameter: "HeroCard,50,Zoe"
  int battles = 0;                 // how many he has won
  double daysAhead = 0;            // how many days he stays away after his battles
};

// Enters the menu; a player without a hero picks one. Days can be skipped only on a `server` of our own; without one,
// none pass.
engine::Task<> enterMenu(Before before, GameServer* server);

engine::Task<> give(std::vector<std::string> gifts);
engine::Task<> refreshPlayer();
engine::Task<> playBattle();   // a battle that he has won, as far as the server knows
engine::Task<> earnRewards();  // a task of each kind is done, and each kind of progress has a reward to claim
