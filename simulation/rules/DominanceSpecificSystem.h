#pragma once

#include "simulation/model/System.h"

// Two teams score by holding areas alone. The first to have held them long enough wins.
class DominanceSpecificSystem : public System {
 public:
  static constexpr int SECONDS_TO_WIN = 240;  // for one player in one area
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;

 private:
  void CheckEnd(Frame& f);
};
