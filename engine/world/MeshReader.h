#pragma once
#include "engine/world/Mesh.h"
#include "engine/core/Recipes.h"

namespace engine {

// Lines with a mistake are logged and left out.
std::shared_ptr<Mesh> readMesh(const Recipe& recipe);

}  // namespace engine
