#pragma once
#include "tools/names/Enum.h"  // moved there, since the engine names its enumerations too; include it from there
