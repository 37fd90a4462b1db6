// Shows every element, style, size and icon of the interface on pages; --picture FOLDER writes them as PNG files
// rooms: engine
#include "engine/gallery/Gallery.h"
#include "engine/window/Program.h"

int main(int argc, char** argv) {
  std::string folder;
  std::vector<char*> others;
  for (int i = 0; i < argc; i++) {
    if (std::string_view(argv[i]) == "--picture" && i + 1 < argc) folder = argv[++i];
    else others.push_back(argv[i]);
  }
  engine::Window::Options window{.title = "Gallery", .isHidden = !folder.empty()};
  return engine::runProgram(int(others.size()), others.data(), window, [&](engine::Engine& engine) {
    (void)engine.scenes.load("Gallery", engine::Scenes::Load::Alone);
    if (!folder.empty()) engine::takePictures(engine, folder);
  });
}
