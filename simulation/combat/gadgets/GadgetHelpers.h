#pragma once
// What several gadgets do alike.

#include "simulation/combat/GadgetConfig.h"

namespace GadgetHelpers {
void slowWhoIsHurt(Frame& f, const Hero& hero, EntityRef gadget);  // by the booster for it

// A bot that has little left runs from an enemy's gadget.
bool isScared(Frame& f, EntityRef gadget, PlayerBot& bot, const LiveData& botLive);
// One that is hurt goes to a friend's station.
void beDrawnTo(Frame& f, EntityRef station, EntityTypes type, PlayerBot& bot, const LiveData& botLive);
}  // namespace GadgetHelpers
