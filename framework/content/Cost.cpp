#include "framework/content/Cost.h"

#include <nlohmann/json.hpp>

#include "framework/content/CurrencyNames.h"

namespace QV::Server {

void readJson(const nlohmann::json& from, Cost& cost) {
  const auto named =
      from.contains("c") && from["c"].is_string() ? currencyNamed(from["c"].get<std::string>()) : std::nullopt;
  cost = {named ? *named : Currency(from.value("c", 0)), from.value("a", 0), from.value("d", "")};
}

void writeJson(nlohmann::json& to, const Cost& cost) { to = nlohmann::json::parse(cost.json()); }

std::string Cost::json() const {
  nlohmann::ordered_json to{{"c", int(currency)}, {"a", amount}};
  if (!inappId.empty()) to["d"] = inappId;
  return to.dump();
}

}  // namespace QV::Server
