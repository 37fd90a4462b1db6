#pragma once

namespace QV {

// What services below the shop's offers ask them. Whoever asks takes a pointer, which may be none.
class IOffers {
 public:
  virtual ~IOffers() = default;
  virtual bool shopUnlocked() const = 0;  // the player was offered something before
};

}  // namespace QV
