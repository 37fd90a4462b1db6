#pragma once
// ConfigurationsData.json lists the sheets, each with its version and the checksum of that version. A sheet whose
// checksum is another one now was changed by hand: players fetch it, though their program came with that version.

#include "framework/content/ConfigurationsModule.h"

uint64_t checksumOf(const Sheet& sheet);  // of its cells
// The checksums in ConfigurationsData.json, by the names of the sheets.
std::map<std::string, uint64_t> importedChecksums(const std::string& folder);

// Names the sheets that were changed since they got their version.
std::vector<std::string> checkVersions(const std::string& folder);
// Writes ConfigurationsData.json anew. A sheet that was changed since its version, or is like such a sheet, gets the
// next version, so that all players fetch it. `data` may list sheets that the file doesn't list yet.
void raiseVersions(const std::string& folder, ConfigurationsData data);
void raiseVersions(const std::string& folder);
