// Draws how bots and NPCs behave: ./run graph NAME --picture FILE
// rooms: simulation lockstep
#include <cstring>

#include "lockstep/machines/Machine.h"
#include "simulation/ai/Behaviour.h"

int main(int argc, char** argv) {
  Assets assets;
  std::vector<std::string> mistakes = Behaviour::load(assets, "content/behaviours");
  for (const std::string& mistake : mistakes) std::printf("%s\n", mistake.c_str());
  const Machine* graph = argc > 1 ? assets.find<Machine>(argv[1]) : nullptr;
  if (!graph || (argc != 2 && (argc != 4 || std::strcmp(argv[2], "--picture")))) {
    std::printf("./run graph NAME [--picture FILE]\nThere are these graphs:\n");
    for (const auto& [id, asset] : assets.all()) std::printf("  %s\n", asset->Path.c_str());
    return 2;
  }
  if (argc == 2) {
    std::printf("%s", graph->picture().c_str());
    return !mistakes.empty();
  }

  // Graphviz lays it out. It reads the graph from its input, so that no name becomes a part of the command.
  setenv("PICTURE", argv[3], 1);
  FILE* dot = popen("dot -Tpng -Gdpi=110 -o \"$PICTURE\"", "w");
  if (!dot) {
    std::printf("dot can't be started\n");
    return 1;
  }
  std::fputs(graph->picture().c_str(), dot);
  return pclose(dot) || !mistakes.empty();
}
