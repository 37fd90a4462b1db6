#include "framework/content/Cost.h"

#include <nlohmann/json.hpp>

void readJson(const nlohmann::json& from, Cost& cost) {
  cost = {Currency(from.value("c", 0)), from.value("a", 0), from.value("d", "")};
}

void writeJson(nlohmann::json& to, const Cost& cost) {
  to = {{"c", int(cost.currency)}, {"a", cost.amount}};
  if (!cost.inappId.empty()) to["d"] = cost.inappId;
}

std::string Cost::json() const {
  nlohmann::json to;
  writeJson(to, *this);
  return to.dump();
}
