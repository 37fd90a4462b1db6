#pragma once
// A map's text has one thing in each line: a word, then what it needs, in any order.
//
//   container 12,-4 turned 30   # a place, and degrees counter-clockwise
//   platform 0,8 12x6 high 2    # a size, and numbers by their names

#include <string>
#include <vector>

#include "lockstep/numbers/Vec2.h"

struct MapLine {
  int number = 0;  // in its file
  std::string word;
  std::vector<std::string> names;  // words without a number behind them
  // The line's numbers by name. A place such as 12,-4 gives "x" and "y", a size such as 12x6 "width" and "depth".
  std::vector<std::pair<std::string, Fixed>> values;

  bool has(std::string_view name) const;
  Fixed value(std::string_view name, Fixed otherwise = 0) const;
  Vec2 at() const { return {value("x"), value("y")}; }
  Vec2 halfSize(Vec2 otherwise = {}) const {
    return has("width") ? Vec2{value("width"), value("depth")} / 2 : otherwise;
  }
  void set(std::string_view name, Fixed value);
};

struct MapMistake {
  int line;
  std::string text;
};

// Comments and empty lines are left out; what can't be read is reported and left out too.
std::vector<MapLine> readMapText(std::string_view text, std::vector<MapMistake>& mistakes);

// Whether the line has what `takes` lists, and nothing else: "at size high? turned?", where "?" marks what may be
// missing.
bool checkMapLine(const MapLine& line, std::string_view takes, std::vector<MapMistake>& mistakes);
