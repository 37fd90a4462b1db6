#pragma once
// A picture of a match from above: where each player is, which way he came, what he aims at and how much health he has.

#include <vector>

#include "simulation/model/Frame.h"
#include "tools/picture/Picture.h"

// Where players were in the last seconds.
struct Footprints {
  void look(Frame& f);  // once for each tick

  std::array<std::vector<Vec2>, MAX_PLAYERS> steps;
};

Picture matchPicture(Frame& f, const Footprints& footprints = {}, double pixelsPerUnit = 12);
