#include "simulation/ai/Behaviour.h"

#include "lockstep/state/Assets.h"
#include "simulation/model/Frame.h"

MachineAgent Behaviour::start(const Frame& f, std::string_view graph) {
  const Asset* found = f.assets.find<Asset>("behaviour/" + std::string(graph));
  return {.graph = found ? found->Id : AssetRef{}};
}

void Behaviour::update(Frame&, EntityRef, MachineAgent&) {}
