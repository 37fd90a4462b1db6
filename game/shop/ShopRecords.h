#pragma once
#include <cstdint>
#include <map>
#include <string>

namespace QV::Meta {

// How often the player has bought a part of the shop's offers, by their slots.
struct ShopPartDataRaw {
  std::map<std::string, int64_t> nextPurchaseTime;  // of the server's clock
  std::map<std::string, int32_t> purchasedCount;    // until the server begins anew

  bool CanPurchase(const std::string& slot, int limit, int64_t now) const;  // a limit of 0: as often as he likes
};

}  // namespace QV::Meta
