#include "framework/content/Cost.h"

#include "framework/content/CurrencyNames.h"
#include "framework/content/config/JsonRecord.h"
#include "tools/json/json.h"

namespace QV::Server {

// A currency with an unknown name makes a price that nobody can pay: real money for a product without a name, which no
// store has.
void readJson(const nlohmann::json& from, Cost& cost) {
  const auto currency = from.find("c");
  if (currency == from.end() || !currency->is_string())
    cost = {Currency(from.value("c", 0)), from.value("a", 0), from.value("d", "")};
  else if (const auto named = currencyNamed(currency->get<std::string>()))
    cost = {*named, from.value("a", 0), from.value("d", "")};
  else cost = {.currency = Currency::RealMoney};
}

void writeJson(nlohmann::json& to, const Cost& cost) { to = nlohmann::json::parse(cost.json()); }

std::string Cost::json() const {
  nlohmann::ordered_json to{{"c", int(currency)}, {"a", amount}};
  if (!inappId.empty()) to["d"] = inappId;
  return to.dump();
}

}  // namespace QV::Server
JSON_RECORD(QV::Server::Cost)
