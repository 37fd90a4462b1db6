/*
 * Picks an offer's tag from two flags: free goes before sale, neither gives None.
 */
#pragma once
#include "game/flow/events/ShopEvents.h"

namespace QV::Gui {

enum class ShopTag { None, Sale, Free, Popular, BestValue };

struct ShopGui {
  static ShopTag GetTag(bool isFree, bool onSale) {
    return isFree ? ShopTag::Free : onSale ? ShopTag::Sale : ShopTag::None;
  }
};

}  // namespace QV::Gui
