#pragma once
// What 60 days must be like for whoever pays nothing.

#include "outside/economy/Saver.h"

struct Goals {
  explicit Goals(const Saver& player);

  int longestWait = 0;  // days until something new came
  // The day on which he got a first hero to the last level, and the day on which he had all heroes; 0: not yet.
  int firstMaster = 0, wholeTeam = 0;
  std::map<std::string, double> idleDays;  // days of income that lie unspent in his purse
  std::vector<std::string> missed;         // in words
};
