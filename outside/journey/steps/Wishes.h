#pragma once
// Who plays, on which phone, and how far: what the command line says of it.

#include <set>
#include <string>

#include "engine/core/Vector.h"
#include "tools/options/Options.h"

struct Wishes {
  uint64_t seed = 1;
  engine::Vector2 size{540, 1170};
  std::string language, pictures, data, faults, hands, until;
  int battles = 3, kills = 0, days = 0;
  double each = 0, naps = 0;  // seconds
  bool hasAllModes = false, isKilled = false;
  std::set<std::string> survived;  // steps at which the game was killed already
  bool isJson = false, isVeteran = false;

  // The options of each program with such a player. `ends` are the steps after which they may stop.
  std::vector<Option> options(Option::Names ends);
};
