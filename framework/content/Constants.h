#pragma once
// Single values of the design tables "GeneralNumbers" and "StringConstants". A missing value is reported, and read as 0
// or as an empty text.

#include "framework/content/ConfigurationsModule.h"

int32_t generalNumber(ConfigurationsModule& tables, std::string_view name);
std::string stringConstant(ConfigurationsModule& tables, std::string_view name);
// Reads a string constant such as "[3, 5, 8]" as a list of numbers.
std::vector<int32_t> numberList(ConfigurationsModule& tables, std::string_view name);
