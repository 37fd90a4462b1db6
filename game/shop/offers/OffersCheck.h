#pragma once
// Finds mistakes in the tables of special offers. Offers name things of other tables, and the words of
// OfferConditions.cpp: one with a misspelt name would reach nobody. What the shop sells needs a section of the shop,
// and a price that can be paid.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

std::vector<std::string> checkOffers(ConfigurationsModule& tables);

}  // namespace QV::Meta
