#pragma once

namespace QV {

// What other services ask the shop's offers. They take a pointer, which is null in a scene without offers.
class IOffers {
 public:
  virtual ~IOffers() = default;
  virtual bool shopUnlocked() const = 0;  // true once the player has been offered something
};

}  // namespace QV
