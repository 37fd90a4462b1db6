#pragma once

#include "lockstep/numbers/Fixed.h"

class Frame;
struct LiveData;
struct RuntimePlayer;

// Factor of the time to reload: the team's, the hero's own, and less for a berserker who is hurt.
Fixed GetReloadingMult(const Frame& f, const RuntimePlayer* player, const LiveData& live);
