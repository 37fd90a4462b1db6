#pragma once
// Stands in for a platform's store. A device sends the secret of its user: {"secret": "..."}. Each payment is an order
// with a receipt, which game servers look up; the order is handed out again until the device confirms it. Subscriptions
// go on by themselves until the player ends them.
//
// What is sold, and for how much, stands in content/live/Store.json.

#include <nlohmann/json_fwd.hpp>
#include <string>

#include "servers/database/Database.h"

class StoreServer {
 public:
  explicit StoreServer(Database& database);
  // An object with what was asked for, or with "error", one of the codes that stores have for failures. Times are in
  // seconds.
  std::string answer(const std::string& operation, const std::string& body, int64_t now,
                     const nlohmann::json& catalogue);

  // For game servers: what was paid for with that receipt. {}: nobody has paid.
  //   {"product": "gold.pile", "price": 1.99, "currency": "EUR", "bought": 1790000000, "expires": 0, "trial": false,
  //   ...}
  static nlohmann::json payment(Database& database, const std::string& receipt, int64_t now);

 private:
  using json = nlohmann::json;
  struct Asked;
  struct Operation;
  static const Operation OPERATIONS[];
  bool hadSubscription(const std::string& user);
  json products(const Asked& asked);
  json buy(const Asked& asked);
  json orders(const Asked& asked);
  json confirm(const Asked& asked);
  json end(const Asked& asked);

  Database& m_Database;
};
