#pragma once
// What 60 days must be like for whoever pays nothing.

#include "outside/economy/Saver.h"

struct Goals {
  explicit Goals(const Saver& player);

  int longestWait = 0;                 // days until something new came
  int firstMaster = 0, wholeTeam = 0;  // the day of his first hero of the last level, and of his last hero; 0: not yet
  std::map<std::string, double> idleDays;  // how long he earned what lies in his purse
  std::vector<std::string> missed;         // in words
};
