#pragma once
// The prices of the platform's store, in the player's own money. Windows must also work without prices, as in programs
// that only show windows: they take a pointer, which is null there.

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
