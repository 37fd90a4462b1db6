/*
 * Answers whether a spot is free by asking the physics what a circle around it overlaps; an empty
 * answer means that nothing is near.
 */
#include "simulation/field/ProximityHelper.h"

#include "simulation/field/Layers.h"
#include "simulation/model/Frame.h"

bool ProximityHelper::CheckIfSomethingIsNear(Frame& f, Vec2 position, Fixed from) {
  return !f.Physics()
              .overlap(Shape2D::circle(ROOM), position, 0, EngineLayers::CheckBonusMask,
                       HIT_STATICS | HIT_KINEMATICS | HIT_DYNAMICS, {.bottom = from})
              .empty();
}

bool ProximityHelper::CheckIfPlayerIsNear(Frame& f, Vec2 position) {
  // Static colliders aren't asked for, so walls don't count.
  return !f.Physics()
              .overlap(Shape2D::circle(15), position, 0, EngineLayers::PlayerMask, HIT_KINEMATICS | HIT_DYNAMICS,
                       {.bottom = -1})
              .empty();
}
