#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// Whether matches are made from a sheet. Only players who have the same versions of all of these can play together;
// what a shop sells may be something else for each.
bool isMatchSheet(std::string_view sheet);

// Of all else that matches are made from: maps, behaviours, definitions.
uint64_t checksumOfMatchFiles(const std::string& content);
