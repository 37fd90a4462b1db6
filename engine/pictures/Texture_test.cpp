/*
 * Writes one black picture of exactly the largest size and one that is a single row higher, and
 * checks that Texture::load() takes the first and refuses the second.
 */
#include "engine/pictures/Texture.h"

#include <doctest/doctest.h>
#include <png.h>
#include <unistd.h>

#include <filesystem>

using namespace engine;

TEST_CASE("a picture that would fill the memory isn't loaded, though its file is small") {
  constexpr int MOST = 4096;  // points each way
  // The process number keeps test runs at the same time from overwriting each other's file.
  const std::string file = std::filesystem::temp_directory_path() / ("picture-" + std::to_string(getpid()) + ".png");
  const std::vector<uint8_t> black(size_t(MOST) * (MOST + 1));
  for (int height : {MOST, MOST + 1}) {
    CAPTURE(height);
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = MOST;
    image.height = png_uint_32(height);
    image.format = PNG_FORMAT_GRAY;
    REQUIRE(png_image_write_to_file(&image, file.c_str(), 0, black.data(), 0, nullptr));
    const auto texture = Texture::load(file);
    CHECK((texture != nullptr) == (height == MOST));
  }
  std::filesystem::remove(file);
}
