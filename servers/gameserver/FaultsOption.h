#pragma once
#include "tools/options/Options.h"

// A command-line option that makes the server fail on purpose, to test how a client copes. faultsFrom() reads its text.
Option faultsOption(std::string& faults);
