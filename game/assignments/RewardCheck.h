#pragma once
// Rewards, letters and assignments stand in sheets and in content/live as they are written there: a misspelt one would
// be given to nobody, and one of a wrong number be refused by the server.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

std::vector<std::string> checkRewards(ConfigurationsModule& tables);

}  // namespace QV::Meta
