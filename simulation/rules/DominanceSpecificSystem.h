#pragma once

#include "simulation/model/System.h"

// Two teams score by holding areas alone. The first to have held them long enough wins.
class DominanceSpecificSystem : public System {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;

 private:
  void CheckEnd(Frame& f);
};
