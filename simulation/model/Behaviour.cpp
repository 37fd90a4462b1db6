#include "simulation/model/Behaviour.h"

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
