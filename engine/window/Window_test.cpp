#include "engine/window/Window.h"

#include <doctest/doctest.h>
#include <png.h>
#include <unistd.h>

#include <filesystem>

#include "engine/core/Device.h"
#include "engine/core/ScriptedRun.h"

using namespace engine;

namespace {
// The colour of a pixel, as 0xRRGGBB; y points up.
unsigned pixelOf(const std::string& file, int x, int y) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  png_image_begin_read_from_file(&image, file.c_str());
  image.format = PNG_FORMAT_RGB;
  std::vector<uint8_t> pixels(PNG_IMAGE_SIZE(image));
  png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr);
  const uint8_t* p = &pixels[size_t((int(image.height) - 1 - y) * int(image.width) + x) * 3];
  return unsigned(p[0] << 16 | p[1] << 8 | p[2]);
}
}  // namespace

TEST_CASE("a script sees in a picture what its fingers did, without a display") {
  std::string file = std::filesystem::temp_directory_path() / ("window" + std::to_string(getpid()) + ".png");
  Engine engine;
  Window window(engine, {.title = "Test", .width = 400, .height = 800, .isHidden = true});
  (void)engine.scenes.load("TouchBoard", Scenes::Load::Alone);
  ScriptedRun run(engine);
  REQUIRE(run.until("Board/Center"));
  CHECK(Screen::get().width == 400);
  Input::touch(1, TouchPhase::Began, {200, 400});
  run.wait(0.5);
  REQUIRE(run.picture(file));
  CHECK(pixelOf(file, 5, 5) == 0x141821);
  CHECK(pixelOf(file, 200, 330) == 0xef476f);  // lit
  CHECK(pixelOf(file, 200, 360) == 0xffd166);  // the marker's frame
  std::filesystem::remove(file);
  run.key(Key::Back);
  CHECK(engine.isQuitting());
}
