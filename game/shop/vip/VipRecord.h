#pragma once
#include <cstdint>
#include <optional>
#include <string>

namespace QV::Meta {

struct VipDataRaw {
  struct Subscription {
    int64_t expirationDate = 0;  // by the server's clock
    std::string productId;
    bool isTrial = false;
  };
  std::optional<Subscription> subscription;  // the latest; none: the player never had one
  int64_t expire() const { return subscription ? subscription->expirationDate : 0; }
};

}  // namespace QV::Meta
