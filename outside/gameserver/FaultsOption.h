#pragma once
#include "tools/options/Options.h"

// An option for faults of the server, to try how a client copes; faultsFrom reads its text.
Option faultsOption(std::string& faults);
