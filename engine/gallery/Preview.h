#pragma once
#include "engine/core/Engine.h"

namespace engine {

// Shows one template of the interface alone, and again whenever somebody saves it. With a picture file, it writes one
// picture there and quits.
void preview(Engine& engine, const std::string& name, const std::string& pictureFile);

}  // namespace engine
