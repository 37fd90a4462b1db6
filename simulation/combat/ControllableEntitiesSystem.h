#pragma once

#include "lockstep/numbers/Fixed.h"
#include "lockstep/state/Refs.h"
#include "simulation/model/System.h"

// What a player steers in place of his character: Zoe's drone, until the drone explodes and Zoe appears in its place.
class ControllableEntitiesSystem : public System {
 public:
  void Update(Frame& f) override;

  static void UpdateControllableMove(Frame& f, EntityRef controllable, bool moving, Fixed moveAngle);
};
