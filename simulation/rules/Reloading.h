#pragma once

#include "lockstep/numbers/Fixed.h"

class Frame;
struct LiveData;
struct RuntimePlayer;

// The factor of the time that reloading takes: from the team's boosts, or from the hero's own ability if he has no
// team, and lower for a berserker who is hurt.
Fixed GetReloadingMult(const Frame& f, const RuntimePlayer* player, const LiveData& live);
