#pragma once
// Builds what a map looks like: each of its pieces is a mesh of the same name, stretched to the piece's size.

#include "engine/core/Object.h"
#include "simulation/field/GameMapData.h"

void buildScenery(const GameMapData& map, engine::Object& parent);
