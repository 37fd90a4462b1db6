#pragma once
#include "engine/core/Vector.h"
#include "game/match/builders/GameModeSetting.h"

namespace QV::Gui {

// What the table of modes says about playing one.
struct HowToPlayData {
  struct StepData {
    std::string texture, loc;
    engine::Color color;
    FIELDS(texture, loc, color)
  };
  std::vector<StepData> steps;
  FIELDS(steps)

  static HowToPlayData of(const GameModeSetting& mode);
};

}  // namespace QV::Gui
