#pragma once
// Builds what a map looks like: each of its pieces is a mesh of the same name, stretched to the piece's size. Things
// that can break or be opened aren't built here: they have views of their own.

#include "engine/core/Object.h"
#include "simulation/field/GameMapData.h"

void buildScenery(const GameMapData& map, engine::Object& parent);
// The same in many steps, which may be spread over several frames. The map must stay until the last one.
std::vector<std::function<void()>> sceneryOf(const GameMapData& map, engine::Object& parent);
// Builds a house that can be entered. Its objects: Walls, Shell (the roof and awnings), and Dark, a dark floor that is
// shown only while the house is closed.
engine::Object& buildHouse(const GameMapData& map, const Building& house, engine::Object& parent);
