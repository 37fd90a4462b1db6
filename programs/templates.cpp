// Builds every template and lists what is wrong with them
// rooms: engine framework game
#include "engine/core/Engine.h"
#include "engine/core/Template.h"

int main() {
  engine::Engine engine;
  int mistakes = engine::Template::checkAll();
  std::printf("%d mistakes in the templates\n", mistakes);
  return mistakes > 0;
}
