#pragma once
// Special offers name things of other tables, and the words of OfferConditions.cpp: a misspelt one would be offered to
// nobody.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

std::vector<std::string> checkOffers(ConfigurationsModule& tables);

}  // namespace QV::Meta
