#pragma once

#include "simulation/model/BulletComponents.h"

class Frame;
struct Lightning;

// Chain lightning jumps on to the nearest enemy that it hasn't struck yet. `chain` describes its last strike and has
// the list of enemies struck so far. When no further jump is possible, the list is freed.
void doChain(Frame& f, Vec2 position, Fixed h, int jumps, ChainBullet chain);

Lightning lightningOf(const Frame& f, PlayerRef owner);  // how that player's lightning jumps
