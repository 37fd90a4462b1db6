#pragma once
// Checks the value that offers and passes promise: at "200 % value", the same rewards cost twice as much in the shop.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

// Returns a message for each offer and pass whose promised value is wrong. A reward that the shop doesn't sell counts
// as worth nothing.
std::vector<std::string> checkOfferValues(ConfigurationsModule& tables);

}  // namespace QV::Meta
