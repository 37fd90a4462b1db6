#include "game/shop/ShopRecords.h"

#include <doctest/doctest.h>

TEST_CASE("an offer can be bought until its limit, and again after its pause") {
  const QV::Meta::ShopPartDataRaw bought{.nextPurchaseTime = {{"pause", 100}}, .purchasedCount = {{"often", 5}}};
  CHECK(bought.CanPurchase("never", 1, 0));
  CHECK_FALSE(bought.CanPurchase("pause", 0, 99));
  CHECK(bought.CanPurchase("pause", 0, 100));
  CHECK_FALSE(bought.CanPurchase("often", 5, 0));
  CHECK(bought.CanPurchase("often", 6, 0));
  CHECK(bought.CanPurchase("often", 0, 0));
}
