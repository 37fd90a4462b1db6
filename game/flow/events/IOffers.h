#pragma once

namespace QV {

// What services below the shop's offers ask them. They take a pointer, as a scene may have no offers.
class IOffers {
 public:
  virtual ~IOffers() = default;
  virtual bool shopUnlocked() const = 0;  // the player was offered something before
};

}  // namespace QV
