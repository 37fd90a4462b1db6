#pragma once
// "200 % value" is a promise: what is in an offer or a pass costs that much in the shop.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

// Names each offer and pass whose promised value isn't its true one. Things that the shop doesn't sell don't count.
std::vector<std::string> checkOfferValues(ConfigurationsModule& tables);

}  // namespace QV::Meta
