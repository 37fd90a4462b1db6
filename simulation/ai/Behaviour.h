#pragma once
// How bots, NPCs and summons get and run their behaviour graph. Each is a file of content/behaviours; its name is the
// path of its asset.

#include <string>
#include <vector>

#include "lockstep/machines/MachineAgent.h"

class Assets;
class Frame;
class Leaves;
class Machine;

namespace Behaviour {
MachineAgent start(const Frame& f, std::string_view graph);      // by its name, such as "spiderling"
void update(Frame& f, EntityRef entity, MachineAgent& agent);    // one frame
std::string explain(const Frame& f, const MachineAgent& agent);  // "Alive.Combat.Fight: Roam -> Fight if HasEnemy"

std::unique_ptr<Machine> read(const std::string& name, std::string_view text, std::vector<std::string>& mistakes);
// Reads all graphs of the folder and answers the mistakes found.
std::vector<std::string> load(Assets& assets, const std::string& folder);
}  // namespace Behaviour

// What the graphs may name.
void addNpcLeaves(Leaves& leaves);
void addBotLeaves(Leaves& leaves);
