#pragma once
// Helpers that several gadgets share.

#include "simulation/combat/GadgetConfig.h"

namespace GadgetHelpers {
// With the booster GadgetSlowEnemy, the gadget slows whoever it hurts.
void slowWhoIsHurt(Frame& f, const Hero& hero, EntityRef gadget);

// A bot with little health left runs from an enemy's gadget. Returns whether it does.
bool isScared(Frame& f, EntityRef gadget, PlayerBot& bot, const LiveData& botLive);
// A bot with less than half its health goes to a station of its own team.
void beDrawnTo(Frame& f, EntityRef station, EntityTypes type, PlayerBot& bot, const LiveData& botLive);
}  // namespace GadgetHelpers
