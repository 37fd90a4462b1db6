#pragma once
// A feature that sells something in the shop beside the shop's own goods: offers, the piggy bank, VIP, a pass.

namespace QV::Events {

// An event: something in the shop has begun or ended by itself. The flags tell what, but not whether it began or ended.
struct ShopTimePass {
  bool isSpecialOffer = false, isDailyDeal = false, isCrate = false, isCurrency = false;
  bool isPiggy = false, isPurchaseBonus = false,
       isCurrencyDoubler = false;  // packs of a currency hold more for a while
  bool operator==(const ShopTimePass&) const = default;
  bool any() const { return *this != ShopTimePass{}; }
};

}  // namespace QV::Events

namespace QV {

struct IShopShelf {
  virtual ~IShopShelf() = default;
  virtual bool needsShopBadge() const { return false; }  // it sells something that the player hasn't seen yet
  // Notes in `passed` what began or ended after `last` and up to `now`, in seconds of the server's clock. Called four
  // times a second.
  virtual void checkTime(double /*last*/, double /*now*/, Events::ShopTimePass& /*passed*/) {}
};

}  // namespace QV
