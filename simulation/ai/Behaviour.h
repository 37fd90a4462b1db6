#pragma once
// How bots, NPCs and summons get and run their behaviour graph.

#include <string_view>

#include "lockstep/machines/MachineAgent.h"

class Frame;

namespace Behaviour {
MachineAgent start(const Frame& f, std::string_view graph);     // by its name, such as "spiderling"
void update(Frame& f, EntityRef entity, MachineAgent& agent);  // one frame
}  // namespace Behaviour
