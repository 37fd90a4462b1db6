#pragma once

#include "simulation/model/BulletComponents.h"

class Frame;
struct Lightning;

// Chain lightning jumps on to the nearest enemy that it hasn't struck yet. `chain` tells of the last strike; its list
// of those who were struck is taken over, or freed.
void doChain(Frame& f, Vec2 position, Fixed h, int jumps, ChainBullet chain);

Lightning lightningOf(const Frame& f, PlayerRef owner);  // how that player's lightning jumps
