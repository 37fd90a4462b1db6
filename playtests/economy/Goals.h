#pragma once
// The goals that the first 60 days must meet for a player who pays nothing.

#include "playtests/economy/Saver.h"

struct Goals {
  explicit Goals(const Saver& player);

  int longestWait = 0;  // the most days in a row without anything new
  // The day on which he got a first hero to the last level, and the day on which he had all heroes; 0: not yet.
  int firstMaster = 0, wholeTeam = 0;
  std::map<std::string, double> idleDays;  // by currency: how many days of income lie unspent in his purse
  std::vector<std::string> missed;         // the goals that weren't met, in words
};
