#pragma once
// Reads the behaviour graphs of bots, NPCs and summons from content/behaviours. The graph in spiderling.txt becomes the
// asset "spiderling".

#include <memory>
#include <string>
#include <vector>

class Assets;
class Leaves;
class Machine;

namespace Behaviour {
std::unique_ptr<Machine> read(const std::string& name, std::string_view text, std::vector<std::string>& mistakes);
// Reads all graphs of the folder and returns the mistakes found.
std::vector<std::string> load(Assets& assets, const std::string& folder);
}  // namespace Behaviour

// The actions and decisions that the graphs may name.
void addNpcLeaves(Leaves& leaves);
void addBotLeaves(Leaves& leaves);
