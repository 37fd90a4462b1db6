#pragma once
// What somebody at a terminal wants to see of matches.

#include "game/match/headless/HeadlessMatch.h"
#include "tools/options/Options.h"

std::vector<std::string> modeNames();  // of the table of modes, and of game types

// For every program that plays a match of somebody's choice.
std::vector<Option> optionsOf(MatchChoice& choice);

struct MatchOptions {
  MatchOptions(int argc, char** argv);  // throws a sentence if two of them don't go together

  std::unique_ptr<HeadlessMatch> start(int number) const;  // the first one is 0

  MatchChoice choice;
  int repeat = 1;  // each with the next seed
  bool json = false;
  std::string record, replay, picture;
  double at = 0;     // seconds after which it stops; 0: it plays to the end
  int rollback = 0;  // frames that are played twice before each tick
  int watch = -1;    // slot of the bot whose mind is told
};
