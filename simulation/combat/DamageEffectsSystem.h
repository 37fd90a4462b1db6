#pragma once

#include "simulation/model/System.h"

// Deals the damage that comes over time: by bleeding, burning and damage areas. Health above the maximum, from too much
// healing, melts away.
class DamageEffectsSystem : public System {
 public:
  void Update(Frame& f) override;
};

// Runs before all other systems and forgets who stood in which area: that is found out anew in each frame.
class ResetOldDataSystem : public System {
 public:
  void Update(Frame& f) override;
};
