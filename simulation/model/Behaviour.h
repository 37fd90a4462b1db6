#pragma once
// How bots, NPCs and summons run their behaviour graphs, which are the files in content/behaviours.

#include <string>

#include "lockstep/machines/MachineAgent.h"

class Frame;

namespace Behaviour {
MachineAgent start(const Frame& f, std::string_view graph);    // by its name, such as "spiderling"
void update(Frame& f, EntityRef entity, MachineAgent& agent);  // one frame
// The agent's state, and the transition that led there: "Alive.Combat.Fight: Roam -> Fight if HasEnemy".
std::string explain(const Frame& f, const MachineAgent& agent);
}  // namespace Behaviour
