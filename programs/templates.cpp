// Builds every template and lists what is wrong with them; ./run templates NAME shows one, --picture FILE draws it
// rooms: engine framework game
#include "engine/core/Template.h"
#include "engine/gallery/Preview.h"
#include "engine/window/Program.h"

static int checkAll() {
  engine::Engine engine;
  int mistakes = engine::Template::checkAll();
  std::printf("%d mistakes in the templates\n", mistakes);
  return mistakes > 0;
}

int main(int argc, char** argv) {
  if (argc < 2) return checkAll();
  std::string name = argv[1], picture;
  std::vector<char*> others{argv[0]};
  for (int i = 2; i < argc; i++) {
    if (std::string_view(argv[i]) == "--picture" && i + 1 < argc) picture = argv[++i];
    else others.push_back(argv[i]);
  }
  engine::Window::Options window{.title = name, .isHidden = !picture.empty()};
  return engine::runProgram(int(others.size()), others.data(), window,
                            [&](engine::Engine& engine) { engine::preview(engine, name, picture); });
}
