#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Whether matches are made from this sheet. Only players who have the same versions of all such sheets can play
// together; other sheets, such as the shop's, may differ.
bool isMatchSheet(std::string_view sheet);

// The checksum of all other files that matches are made from: maps, behaviours, definitions.
uint64_t checksumOfMatchFiles(const std::string& content);
