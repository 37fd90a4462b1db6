#pragma once

#include "simulation/model/System.h"

// Moves the bodies and tells the other systems which of them collided.
class PhysicsSystem : public System {
 public:
  void Update(Frame& f) override;
};
