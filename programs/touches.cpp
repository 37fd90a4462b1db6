// Tries the window: fingers, keys and the edges of the screen
// CMake links: engine
#include "engine/window/Program.h"

int main(int argc, char** argv) {
  return engine::runProgram({argc, argv}, {"Touches"}, [](engine::Engine& engine) {
    (void)engine.scenes.load("TouchBoard", engine::Scenes::Load::Alone);
  });
}
