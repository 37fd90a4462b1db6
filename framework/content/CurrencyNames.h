#pragma once
// The names of currencies, as they are written in players' records and in reports.

#include <optional>
#include <string_view>

#include "framework/content/Cost.h"

namespace QV::Server {

std::string_view nameOf(Currency currency);                    // "?": there is no such currency
std::optional<Currency> currencyNamed(std::string_view text);  // takes a name or a number
std::string reported(const Cost& cost);                        // such as {"c":"Bucks","a":150}

}  // namespace QV::Server
