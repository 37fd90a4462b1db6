#pragma once

#include "simulation/model/Systems.h"

struct RuntimeConfig;

namespace SystemSetup {
// All rules of a match, in the order in which they run and hear signals.
Systems CreateSystems(const RuntimeConfig& gameConfig);
}  // namespace SystemSetup
