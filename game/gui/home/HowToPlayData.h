#pragma once
#include "engine/core/Vector.h"
#include "game/match/builders/GameModeSetting.h"

namespace QV::Gui {

// How a mode is played, as the table of modes explains it.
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
