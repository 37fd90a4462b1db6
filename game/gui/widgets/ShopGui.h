#pragma once
#include <optional>

#include "game/flow/events/ShopEvents.h"

namespace QV::Gui {

enum class ShopTag { None, Sale, Free, Popular, BestValue };

struct ShopGui {
  static ShopTag GetTag(bool isFree, bool onSale) {
    return isFree ? ShopTag::Free : onSale ? ShopTag::Sale : ShopTag::None;
  }
  // Where the shop sells it; none for money that is only won.
  static std::optional<ShopSection> CurrencyToSection(Server::Currency currency) {
    switch (currency) {
      case Server::Currency::Gold: return ShopSection::Gold;
      case Server::Currency::Bucks: return ShopSection::Bucks;
      case Server::Currency::Shards: return ShopSection::Shards;
      default: return std::nullopt;
    }
  }
};

}  // namespace QV::Gui
