#pragma once

#include "simulation/field/GameMapData.h"

// Over every value that a match could read. Each field counts, in the order of FIELDS.
uint64_t hashOf(const GameMapData& map, const NavMesh& ground);
