#pragma once
// Moved to simulation/field; goes when all that was begun before has landed.
#include "simulation/field/GameMapData.h"
