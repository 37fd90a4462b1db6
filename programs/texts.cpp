// Shows the game's texts and numbers in each language
// CMake links: engine framework
#include "engine/core/Content.h"
#include "engine/window/Program.h"
#include "framework/modules/Project.h"
#include "framework/modules/SceneLoader.h"

int main(int argc, char** argv) {
  return engine::runProgram({argc, argv}, {.title = "Texts"}, [](engine::Engine&) {
    using namespace Corvane::Core;
    auto& scenes = Project::start().container().get<SceneLoader>();
    engine::Content::addFolder("downloads");  // in place of the server that would send these files
    scenes.LoadScenes({"Texts"});
  });
}
