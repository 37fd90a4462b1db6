// Shows every element, style, size and icon of the interface on pages
// CMake links: engine
#include "engine/gallery/Gallery.h"
#include "engine/window/Program.h"

int main(int argc, char** argv) {
  std::string folder;
  const engine::ProgramOptions options(argc, argv,
                                       {{"--picture FOLDER", folder, Path::Folder, "writes all pages as PNG files"}});
  engine::Window::Options window{.title = "Gallery", .isHidden = !folder.empty()};
  return engine::runProgram(options, window, [&](engine::Engine& engine) {
    (void)engine.scenes.load("Gallery", engine::Scenes::Load::Alone);
    if (!folder.empty()) engine::takePictures(engine, folder);
  });
}
