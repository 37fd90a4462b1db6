#pragma once

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"

class Frame;

namespace TreasureSpawner {
// A treasure with legs runs on in the direction of the hit.
void ProcessRunAwayHit(Frame& f, EntityRef treasure, Vec2 direction);
}  // namespace TreasureSpawner
