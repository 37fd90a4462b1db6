#pragma once
// Finds mistakes in the tables by which something could never be bought: special offers that name unknown things or
// conditions, and goods of the shop that none of its sections shows or whose price can't be paid.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

std::vector<std::string> checkOffers(ConfigurationsModule& tables);

}  // namespace QV::Meta
