// Builds every template and lists what is wrong with them, or shows one
// CMake links: engine framework game
#include <filesystem>

#include "engine/core/Content.h"
#include "engine/core/Template.h"
#include "engine/gallery/Preview.h"
#include "engine/window/Program.h"

static int checkAll() {
  engine::Engine engine;
  int mistakes = engine::Template::checkAll();
  std::printf("%d mistakes in the templates\n", mistakes);
  return mistakes > 0;
}

static std::vector<std::string> templateNames() {
  std::vector<std::string> names;
  for (const std::filesystem::path file : engine::Content::all("", ".template")) names.push_back(file.stem());
  return names;
}

int main(int argc, char** argv) {
  std::string name, picture;
  const engine::ProgramOptions options(
      argc, argv, {{"[NAME]", name, templateNames, "shows one"}, {"--picture FILE", picture, Path::New, "draws it"}});
  if (name.empty()) return checkAll();
  const engine::Window::Options window{.title = name, .isHidden = !picture.empty()};
  return engine::runProgram(options, window, [&](engine::Engine& engine) { engine::preview(engine, name, picture); });
}
