#pragma once

#include "simulation/model/BulletComponents.h"

class Frame;
struct Lightning;

// The arc jumps on to the nearest enemy that it hasn't struck. `chain` is what the last strike was like; its list
// belongs to the chain from here on.
void doChain(Frame& f, Vec2 position, Fixed h, int jumps, ChainBullet chain);

Lightning lightningOf(const Frame& f, PlayerRef owner);  // the shots of that player
