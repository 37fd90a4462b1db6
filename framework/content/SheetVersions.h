#pragma once
// ConfigurationsData.json lists the sheets, each with its version and the checksum that the sheet had at that version.
// If a sheet's checksum is a different one now, the sheet was changed by hand. Until the sheet gets a new version, the
// server offers it under a special version, so that players fetch it.

#include "framework/content/ConfigurationsModule.h"

uint64_t checksumOf(const Sheet& sheet);  // of its cells
// The checksums in ConfigurationsData.json, by the names of the sheets.
std::map<std::string, uint64_t> importedChecksums(const std::string& folder);

// Names the sheets that were changed since they got their version.
std::vector<std::string> checkVersions(const std::string& folder);
// Writes ConfigurationsData.json anew. A sheet that was changed since its last version gets the next one, so that all
// players fetch it; so does each sheet that holds only differences from a changed sheet. `data` may list sheets that
// the file doesn't list yet.
void raiseVersions(const std::string& folder, ConfigurationsData data);
void raiseVersions(const std::string& folder);
