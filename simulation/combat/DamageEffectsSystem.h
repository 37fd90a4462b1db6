#pragma once

#include "simulation/model/System.h"

// What hurts over time: bleeding, burning, ground that hurts. And what was healed too much melts away.
class DamageEffectsSystem : public System {
 public:
  void Update(Frame& f) override;
};

// Runs before all others: areas tell anew in each frame whom they touch.
class ResetOldDataSystem : public System {
 public:
  void Update(Frame& f) override;
};
