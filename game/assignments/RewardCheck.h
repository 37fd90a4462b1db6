#pragma once
// Finds mistakes in achievements, and in the rewards, inbox letters and assignments of the sheets and of content/live.
// Nobody would ever get a reward with a misspelt name, and the server would refuse one with a wrong number.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

std::vector<std::string> checkRewards(ConfigurationsModule& tables);

}  // namespace QV::Meta
