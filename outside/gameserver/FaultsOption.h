#pragma once
#include "tools/options/Options.h"

// What goes wrong, for faultsFrom: to try what a client makes of it.
Option faultsOption(std::string& faults);
