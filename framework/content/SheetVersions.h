#pragma once
// ConfigurationsData.json lists the sheets, each with its version and what was in it then. Whoever has others has
// changed them by hand: players fetch those anew, though their program has them.

#include "framework/content/ConfigurationsModule.h"

uint64_t checksumOf(const Sheet& sheet);  // of its cells
// By the names of the sheets, as ConfigurationsData.json tells them.
std::map<std::string, uint64_t> importedChecksums(const std::string& folder);

// Names those that were changed since.
std::vector<std::string> checkVersions(const std::string& folder);
// Writes the list anew. What was changed since, or is like such a sheet, gets the next version, so that all players get
// it. `data`: with sheets that it lacks.
void raiseVersions(const std::string& folder, ConfigurationsData data);
void raiseVersions(const std::string& folder);
