/*
 * Reads the pixels of the framebuffer that is bound for reading, undoes their multiplication by
 * alpha and writes them as a PNG.
 */
#include "engine/pictures/SavedPicture.h"

#include <png.h>

#include "engine/core/Log.h"
#include "engine/pictures/OpenGL.h"

namespace engine {

bool savePicture(const std::string& file, int width, int height, bool isOpaque) {
  std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 4);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  for (size_t i = 0; i < pixels.size(); i += 4) {
    int alpha = isOpaque ? 255 : pixels[i + 3];
    pixels[i + 3] = uint8_t(alpha);
    // PNG keeps colours apart from alpha: 64 at an alpha of 128 becomes 127. Alpha 0 is left out,
    // as it can't be divided by; an opaque picture keeps its colours.
    for (size_t c = 0; c < 3 && alpha > 0; c++) pixels[i + c] = uint8_t(std::min(255, pixels[i + c] * 255 / alpha));
  }
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(width), image.height = png_uint_32(height);
  image.format = PNG_FORMAT_RGBA;
  // A negative stride: OpenGL's first row is the lowest.
  if (png_image_write_to_file(&image, file.c_str(), 0, pixels.data(), -width * 4, nullptr)) return true;
  logError("can't write " + file + ": " + image.message);
  return false;
}

}  // namespace engine
