#pragma once
// What was in the sheets when they were last imported. Whoever has others has changed them by hand.

#include "framework/content/ConfigurationsModule.h"

uint64_t checksumOf(const Sheet& sheet);  // of its cells
// By the names of the sheets, as ConfigurationsData.json tells them.
std::map<std::string, uint64_t> importedChecksums(const std::string& folder);
