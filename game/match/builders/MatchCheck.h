#pragma once
#include <string>
#include <vector>

// Builds a match of every mode and names all mistakes of the content that show up. Takes the folder of
// Configurations and Definitions.
std::vector<std::string> checkMatches(const std::string& content);
