#pragma once
// How things fall to the ground below them, or rise while their fall speed is negative.

#include "lockstep/physics/Transforms.h"
#include "simulation/model/MotionComponents.h"

class Frame;

namespace FallingHelper {
constexpr Fixed NO_EDGE = -1;

// Lets an entity fall for one frame. `checkRadius` is its footprint. With `denyFall`, the entity can rise but not fall.
// `hLimit` is the top of the ladder at the entity's place (NO_EDGE: no ladder): an entity that is up there stays up.
void FallUpdate(Frame& f, EntityRef entity, const Transform2D& transform, TransformVertical& vertical, FallData& fall,
                Fixed checkRadius, bool denyFall = false, Fixed hLimit = NO_EDGE);

void AddLandEffect(Frame& f, EntityRef entity, FallEndEffects effect);  // for the next landing
}  // namespace FallingHelper
