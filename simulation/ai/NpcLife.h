#pragma once
// One tick of an entity that moves by itself, such as an NPC, a clone or a drone.

#include "lockstep/state/Refs.h"

class Frame;
struct MachineAgent;

namespace NpcLife {
void fall(Frame& f, EntityRef entity);
void live(Frame& f, EntityRef entity, MachineAgent& agent);  // fall(), then the behaviour graph, then any knockback
}  // namespace NpcLife
