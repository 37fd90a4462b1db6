#include "simulation/ai/Behaviour.h"

#include <filesystem>
#include <fstream>
#include <sstream>

#include "lockstep/machines/Machine.h"
#include "simulation/model/Frame.h"

MachineAgent Behaviour::start(const Frame& f, std::string_view graph) {
  const auto* found = f.assets.find<Machine>(graph);
  return {.graph = found ? found->Id : AssetRef{}};
}

void Behaviour::update(Frame& f, EntityRef entity, MachineAgent& agent) {
  if (const auto* graph = f.assets.find<Machine>(agent.graph)) graph->update(f, f.DeltaTime(), entity, agent);
}

std::vector<std::string> Behaviour::load(Assets& assets, const std::string& folder) {
  Leaves leaves;
  addNpcLeaves(leaves);
  std::vector<std::string> mistakes;
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    std::ostringstream text;
    text << std::ifstream(file.path(), std::ios::binary).rdbuf();
    assets.add(Machine::read(file.path().stem().string(), text.str(), leaves, mistakes));
  }
  return mistakes;
}
