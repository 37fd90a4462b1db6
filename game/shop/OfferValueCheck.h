#pragma once
// "300 % value" is a promise: what is in an offer costs that much in the shop.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

// Names each offer that promises something else. Of one that holds more than the shop sells, the rest may be worth
// anything. `store` lists the products that cost real money.
std::vector<std::string> checkOfferValues(ConfigurationsModule& tables, const std::string& store);

}  // namespace QV::Meta
