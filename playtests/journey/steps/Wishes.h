#pragma once
// What the command line says of the player: who he is, which phone he has, and how far he plays.

#include <set>
#include <string>

#include "engine/core/Vector.h"
#include "tools/options/Options.h"

struct Wishes {
  uint64_t seed = 1;
  engine::Vector2 size{540, 1170};
  std::string language, pictures, data, faults, hands, until;
  int battles = 3, kills = 0, days = 0;
  // In seconds: how often a screenshot is taken in battles, and how often the player looks away from the phone.
  double each = 0, naps = 0;
  bool hasAllModes = false, isKilled = false;
  std::set<std::string> survived;  // steps at which the game was killed already
  bool isJson = false, isVeteran = false;

  // The command-line options that `journey` and `company` share; `journey` adds further ones, which set the other
  // fields. `ends`: the names of steps or chapters that --until accepts.
  std::vector<Option> options(Option::Names ends);
};
