#pragma once
#include <string>
#include <vector>

// Builds a match of every mode, and returns all mistakes of the content that show up. `content` is the folder that has
// the folders Configurations, Definitions and maps.
std::vector<std::string> checkMatches(const std::string& content);
