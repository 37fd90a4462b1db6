#pragma once

#include "simulation/model/System.h"

// Two teams score by holding areas in which no enemy stands. The first to have enough points wins.
class DominanceSpecificSystem : public System {
 public:
  // The seconds that a team needs to win with one point a frame. A player alone in an area gets four a frame, so he
  // wins after 60.
  static constexpr int SECONDS_TO_WIN = 240;
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;

 private:
  void CheckEnd(Frame& f);
};
