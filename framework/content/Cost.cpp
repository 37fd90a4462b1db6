#include "framework/content/Cost.h"

#include <nlohmann/json.hpp>

namespace QV::Server {

void readJson(const nlohmann::json& from, Cost& cost) {
  cost = {Currency(from.value("c", 0)), from.value("a", 0), from.value("d", "")};
}

void writeJson(nlohmann::json& to, const Cost& cost) { to = nlohmann::json::parse(cost.json()); }

std::string Cost::json() const {
  nlohmann::ordered_json to{{"c", int(currency)}, {"a", amount}};
  if (!inappId.empty()) to["d"] = inappId;
  return to.dump();
}

}  // namespace QV::Server
