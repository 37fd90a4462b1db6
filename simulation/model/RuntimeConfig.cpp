#include "simulation/model/RuntimeConfig.h"

#include "simulation/model/Commands.h"
#include "simulation/model/Frame.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WireForms.h"
