// Shows small worlds by the names of their templates; --picture FILE writes a picture of the first
// rooms: engine
#include "engine/core/ScriptedRun.h"
#include "engine/core/Template.h"
#include "engine/window/Program.h"

int main(int argc, char** argv) {
  std::string file, world = "TestStage";
  std::vector<char*> others;
  for (int i = 0; i < argc; i++) {
    if (std::string_view(argv[i]) == "--picture" && i + 1 < argc) file = argv[++i];
    else if (i == 1 && argv[i][0] != '-') world = argv[i];
    else others.push_back(argv[i]);
  }
  engine::Window::Options window{.title = world, .width = 540, .height = 1170, .isHidden = !file.empty()};
  return engine::runProgram(int(others.size()), others.data(), window, [&](engine::Engine& engine) {
    engine::Template::create(world, nullptr);
    if (file.empty()) return;
    engine::ScriptedRun run(engine);
    run.wait(0.5);
    run.picture(file);
    engine.quit();
  });
}
