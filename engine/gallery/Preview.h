#pragma once
#include "engine/core/Engine.h"

namespace engine {

// Shows one template of the interface alone, and again whenever somebody saves it. With a file it only takes a picture.
void preview(Engine& engine, const std::string& name, const std::string& pictureFile);

}  // namespace engine
