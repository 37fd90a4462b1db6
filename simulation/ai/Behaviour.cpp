/*
 * Turns a folder of text files into behaviour graphs and runs them for single entities. load()
 * reads each file, following references to other files, and adds the graph to the assets; start()
 * then finds it by name, and update() advances an agent through it. An agent whose graph isn't
 * found is left as it is.
 */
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

std::string Behaviour::explain(const Frame& f, const MachineAgent& agent) {
  const auto* graph = f.assets.find<Machine>(agent.graph);
  return graph ? graph->where(agent) + ": " + graph->why(agent) : "no graph";
}

// Follows "like" from file to file within the folder, so such a chain must end in a real graph.
// Line breaks after the name are cut off before ".txt" is added.
static std::string textOf(const std::filesystem::path& file) {
  std::ostringstream text;
  text << std::ifstream(file, std::ios::binary).rdbuf();
  // A graph that is no different from another one says so: "like playerbotai".
  constexpr std::string_view LIKE = "like ";
  if (!text.view().starts_with(LIKE)) return text.str();
  std::string_view other = text.view().substr(LIKE.size());
  return textOf(file.parent_path() / (std::string(other.substr(0, other.find_last_not_of("\r\n") + 1)) + ".txt"));
}

std::unique_ptr<Machine> Behaviour::read(const std::string& name, std::string_view text,
                                         std::vector<std::string>& mistakes) {
  // Built on the first call and shared by all later reads.
  static const Leaves leaves = [] {
    Leaves all;
    addNpcLeaves(all);
    addBotLeaves(all);
    return all;
  }();
  return Machine::read(name, text, leaves, mistakes);
}

std::vector<std::string> Behaviour::load(Assets& assets, const std::string& folder) {
  std::vector<std::string> mistakes;
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    assets.add(read(file.path().stem().string(), textOf(file.path()), mistakes));
  }
  return mistakes;
}
