/*
 * Checks the purchase limits, pauses, "new" marks and currency event of the shop records with
 * small made-up clock values. The last case also reads a record from JSON, which ties the short
 * keys to their members.
 */
#include "game/shop/ShopRecords.h"

#include <doctest/doctest.h>

#include "framework/content/config/Json.h"

using namespace QV::Meta;

TEST_CASE("goods can be bought until their limit, and again after their pause") {
  const ShopPartDataRaw bought{.nextPurchaseTime = {{"pause", 100}}, .purchasedCount = {{"often", 5}, {"pause", 1}}};
  // This slot is in neither map, so its count and its next time are both 0.
  CHECK(bought.CanPurchase("never", 1, 0));
  CHECK_FALSE(bought.CanPurchase("pause", 0, 99));
  CHECK(bought.CanPurchase("pause", 0, 100));
  CHECK_FALSE(bought.CanPurchase("often", 5, 0));
  CHECK(bought.CanPurchase("often", 6, 0));
  CHECK(bought.CanPurchase("often", 0, 0));

  constexpr int64_t MIDNIGHT = 50;
  CHECK(bought.GetNextAvailableTime("pause", 0, MIDNIGHT) == 100);  // without a limit, midnight changes nothing
  CHECK(bought.GetNextAvailableTime("pause", 1, MIDNIGHT) == 100);
  // Sold out with no pause recorded, so the later of 50 and 0 is taken.
  CHECK(bought.GetNextAvailableTime("often", 5, MIDNIGHT) == MIDNIGHT);
}

TEST_CASE("goods are new until they are seen, and again after each pause") {
  ShopPartDataRaw part;
  CHECK(part.NeedShowNew("crate"));
  // Seen at 500, after the pause ended at 400, so the slot is no longer new. The purchase below
  // moves the end to 1030, which makes it new again.
  part.lastShowTime["crate"] = 500;
  part.nextPurchaseTime["crate"] = 400;
  CHECK_FALSE(part.NeedShowNew("crate"));
  part.PurchaseLocally("crate", 30, 1000);
  CHECK(part.nextPurchaseTime["crate"] == 1030);
  CHECK(part.NeedShowNew("crate"));
}

TEST_CASE("packs hold more during an event, until one of them is bought") {
  CurrencyShopRaw shop;
  QV::Meta::ShopDataRaw whole;
  Corvane::Core::readJsonText(
      R"({"cd": {"use": {"a": 2}, "evnt": {"e": 200, "mult": 1.5, "pkg": ["a"]}}, "fpr": -1,
          "spend": [{"when": 5, "USD": 4.5}, {"when": 9, "USD": 1}]})",
      whole);
  // A copy, so the purchases below leave `whole` as it was read.
  shop = whole.currencyData;
  // 4.5 and 1 have exact binary forms, so comparing the sums with == is reliable.
  CHECK(whole.GetEstimateSpend() == 5.5);
  CHECK(whole.GetEstimateSpendFrom(5) == 1);
  REQUIRE(shop.eventFor("a", 199));
  CHECK(shop.eventFor("a", 199)->multiplier == 1.5f);
  CHECK_FALSE(shop.eventFor("a", 200));
  CHECK_FALSE(shop.eventFor("b", 199));
  // Slot "b" isn't among the event's packs, so the event goes on.
  shop.PurchaseLocally("b", 0, 100);
  CHECK(shop.eventFor("a", 199));
  shop.PurchaseLocally("a", 0, 100);
  CHECK_FALSE(shop.eventFor("a", 199));
  // Two purchases came from the JSON and one was made here.
  CHECK(shop.GetPurchasedCount("a") == 3);
}
