// Draws how bots and NPCs behave
// CMake links: simulation lockstep
#include "lockstep/machines/Machine.h"
#include "simulation/ai/BehaviourFiles.h"
#include "tools/options/Options.h"

int main(int argc, char** argv) {
  Assets assets;
  std::vector<std::string> mistakes = Behaviour::load(assets, "content/behaviours"), names;
  for (const auto& [id, asset] : assets.all())
    if (assets.find<Machine>(asset->path)) names.push_back(asset->path);
  std::string name, picture;
  readOptions(argc, argv,
              {{"GRAPH", name, names, "of which behaviour"},
               {"--picture FILE", picture, Path::New, "draws it; else it is written as Graphviz reads it"}});
  for (const std::string& mistake : mistakes) std::printf("%s\n", mistake.c_str());
  const std::string graph = assets.find<Machine>(name)->picture();
  if (picture.empty()) {
    std::printf("%s", graph.c_str());
    return !mistakes.empty();
  }

  // The shell takes the picture's name from the environment. If the name were a part of the command, the shell would
  // run any command that the name contains.
  setenv("PICTURE", picture.c_str(), 1);
  FILE* dot = popen("dot -Tpng -Gdpi=110 -o \"$PICTURE\"", "w");
  if (!dot) {
    std::printf("dot can't be started\n");
    return 1;
  }
  std::fputs(graph.c_str(), dot);
  return pclose(dot) || !mistakes.empty();
}
