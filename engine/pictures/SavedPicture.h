#pragma once
#include <string>

namespace engine {

// Writes what the graphics card has drawn, into the window or a texture, as a PNG file. False: the log says why.
bool savePicture(const std::string& file, int width, int height, bool isOpaque);

}  // namespace engine
