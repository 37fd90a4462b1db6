#pragma once

#include "simulation/model/System.h"

// Moves the bodies and tells the other systems what met.
class PhysicsSystem : public System {
 public:
  void Update(Frame& f) override;
};
