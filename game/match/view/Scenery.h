#pragma once
// Builds what a map looks like: each of its pieces is a mesh of the same name, stretched to the piece's size.
// What can break or be opened isn't among them: it has views of its own.

#include "engine/core/Object.h"
#include "simulation/field/GameMapData.h"

void buildScenery(const GameMapData& map, engine::Object& parent);
