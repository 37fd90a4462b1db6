#pragma once
// The prices of the platform's store, in the player's own currency. Where there is no store, classes that need an
// IStorePrices get null.

#include "game/requests/PurchaseServices.h"

namespace QV::Events {
struct IAPCostChanged {};  // prices have come or changed
}  // namespace QV::Events

namespace QV {

class IStorePrices {
 public:
  virtual ~IStorePrices() = default;
  virtual const Server::StoreProduct* GetProductInformation(const Server::Cost& cost) const = 0;  // none: not known yet
};

}  // namespace QV
