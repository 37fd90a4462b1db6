#pragma once
// Special offers name things of other tables, and the words of OfferConditions.cpp: a misspelt one would be offered to
// nobody. What the shop sells needs a shelf, and a price that can be paid.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

std::vector<std::string> checkOffers(ConfigurationsModule& tables);

}  // namespace QV::Meta
