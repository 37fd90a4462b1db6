#pragma once
// Checks promises such as "200 % value": in the shop, what is in the offer or the pass must cost twice its price.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

// Names each offer and pass whose promised value is wrong. Things that the shop doesn't sell don't count.
std::vector<std::string> checkOfferValues(ConfigurationsModule& tables);

}  // namespace QV::Meta
