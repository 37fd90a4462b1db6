#pragma once
#include "engine/core/Recipes.h"
#include "engine/world/Mesh.h"

namespace engine {

// Lines with a mistake are logged and left out.
std::shared_ptr<Mesh> readMesh(const Recipe& recipe, float detail = 1);

}  // namespace engine
