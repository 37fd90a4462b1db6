#pragma once
// What somebody at a terminal wants to see of matches.

#include <span>

#include "game/match/headless/HeadlessMatch.h"

struct MatchOptions {
  // Throws a sentence for the user.
  explicit MatchOptions(std::span<char*> arguments);

  static std::string help();  // a line for each

  std::unique_ptr<HeadlessMatch> start(int number) const;  // the first one is 0

  MatchChoice choice;
  int repeat = 1;  // each with the next seed
  bool json = false;
  std::string record, replay, picture;
  double at = 0;     // seconds after which it stops; 0: it plays to the end
  int rollback = 0;  // frames that are played twice before each tick
  int watch = -1;    // slot of the bot whose mind is told
};
