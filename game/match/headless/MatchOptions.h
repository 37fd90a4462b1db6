#pragma once
// The options of programs that play matches from the command line.

#include "game/match/headless/HeadlessMatch.h"
#include "tools/options/Options.h"

std::vector<std::string> modeNames();  // names of the modes in the table, and of the game types

// The options that set `choice`, for every program that plays a match.
std::vector<Option> optionsOf(MatchChoice& choice);

struct MatchOptions {
  MatchOptions(int argc, char** argv);  // throws std::runtime_error if two options don't go together

  std::unique_ptr<HeadlessMatch> start(int number) const;  // `number`: 0 for the first match

  MatchChoice choice;
  int repeat = 1;  // number of matches; each has the next seed
  bool json = false;
  std::string record, replay, picture;
  double at = 0;     // seconds after which it stops; 0: it plays to the end
  int rollback = 0;  // frames that rollsBack() plays twice after each tick, as a check; 0: no check
  int watch = -1;    // slot of the bot that a BotWatch tells of; -1: none
};
