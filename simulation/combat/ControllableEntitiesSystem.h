#pragma once

#include "lockstep/numbers/Fixed.h"
#include "lockstep/state/Refs.h"
#include "simulation/model/System.h"

// What a player steers in place of his character: Zoe's drone, until it explodes and she stands where it was.
class ControllableEntitiesSystem : public System {
 public:
  void Update(Frame& f) override;

  static void UpdateControllableMove(Frame& f, EntityRef controllable, bool moving, Fixed moveAngle);
};
