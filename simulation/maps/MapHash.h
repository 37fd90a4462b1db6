#pragma once

#include "simulation/field/GameMapData.h"

// A hash over every value that a match could read: each field counts, in the order of FIELDS.
uint64_t hashOf(const GameMapData& map, const NavMesh& ground);
