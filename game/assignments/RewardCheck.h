#pragma once
// Checks the rewards, letters and assignments that are written in sheets and in content/live: nobody would ever get a
// misspelt one, and the server would refuse one with a wrong number.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

std::vector<std::string> checkRewards(ConfigurationsModule& tables);

}  // namespace QV::Meta
