#pragma once
// Rewards and assignments stand in sheets and in content/live as they are written there: a misspelt one would be given
// to nobody.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

std::vector<std::string> checkRewards(ConfigurationsModule& tables);

}  // namespace QV::Meta
