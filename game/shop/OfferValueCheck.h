#pragma once
// "200 % value" is a promise: what is in an offer or a pass costs that much in the shop.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

// Names each that promises something else. What the shop doesn't sell comes on top, and is never promised.
std::vector<std::string> checkOfferValues(ConfigurationsModule& tables);

}  // namespace QV::Meta
