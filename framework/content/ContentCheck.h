#pragma once
// Reads all sheets of a folder and names every mistake with its file, its line and the name of its column, here B2:
//   Configurations/BotGroups.json:5: B2: ...

#include <string>
#include <vector>

std::vector<std::string> checkSheets(const std::string& folder);
// Checks sheets that replace sheets of `folder` for some of the players. `variants` has a folder of such sheets for
// each variant.
std::vector<std::string> checkVariants(const std::string& folder, const std::string& variants);
