#pragma once
// A frame in the life of whoever moves by itself.

#include "lockstep/state/Refs.h"

class Frame;
struct MachineAgent;

namespace NpcLife {
void fall(Frame& f, EntityRef entity);
void live(Frame& f, EntityRef entity, MachineAgent& agent);  // falls, decides, and is pushed
}  // namespace NpcLife
