// Shows the game's texts and numbers in each language
// rooms: engine framework
#include "engine/window/Program.h"
#include "framework/modules/Project.h"
#include "framework/modules/SceneLoader.h"

int main(int argc, char** argv) {
  return engine::runProgram({argc, argv}, {.title = "Texts"}, [](engine::Engine&) {
    using namespace Corvane::Core;
    Project::start().container().get<SceneLoader>().LoadScenes({"Texts"});
  });
}
