#pragma once
// For tests: two empty folders, as on a new device. One is for the content, the other for the data that the program
// stores.

#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/core/Content.h"
#include "engine/core/Device.h"

struct TestFolder {
  std::filesystem::path path = std::filesystem::temp_directory_path() / ("framework" + std::to_string(getpid()));
  std::string formerData = std::exchange(engine::Device::get().dataFolder, path / "data");

  TestFolder() {
    std::filesystem::remove_all(path);
    std::filesystem::create_directories(path / "data");
    write("Typefaces.fonts", "body Inter-SemiBold.otf\n");
  }
  ~TestFolder() {
    engine::Content::setFolder("content");
    engine::Device::get().dataFolder = formerData;
    std::filesystem::remove_all(path);
  }
  void write(const std::string& file, const std::string& text) const {
    std::filesystem::create_directories((path / file).parent_path());
    std::ofstream(path / file) << text;
    engine::Content::setFolder(path);  // this also forgets what was read from the folder before
  }
  std::string read(const std::string& file) const { return engine::Content::read(path / file).value_or(""); }
};
