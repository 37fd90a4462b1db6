#pragma once
// What a device and the stand-in for its store tell each other, and what the device keeps.

#include "framework/store/IAPModule.h"

namespace Corvane::Core {

struct StoreUser {
  std::string secret;
  FIELDS(secret)
};
struct StoreQuestion {
  std::string secret, product, receipt;
  std::vector<std::string> ids;
  FIELDS(secret, product, receipt, ids)
};
struct StoreReply {
  std::optional<int> error;  // a StoreFailure
  std::vector<StoreItem> products;
  std::vector<StoreOrder> orders;
  std::optional<StoreOrder> order;
  FIELDS(error, products, orders, order)
};

}  // namespace Corvane::Core
