#pragma once

#include "lockstep/numbers/Fixed.h"

class Frame;
struct LiveData;
struct RuntimePlayer;

// What the time for reloading is multiplied by. It comes from the boosts of the player's team, for a hero boss from his
// own ability. Whoever has the berserker's booster reloads faster while he is hurt.
Fixed GetReloadingMult(const Frame& f, const RuntimePlayer* player, const LiveData& live);
