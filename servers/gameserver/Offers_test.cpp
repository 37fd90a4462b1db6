/*
 * Plays a purchase for real money from end to end: paid() buys and confirms a product at the
 * store, and buy() passes the receipt on to the game server with the order for the offer.
 */
#include <doctest/doctest.h>

#include "servers/gameserver/Newcomer.h"

namespace {
struct Player : Newcomer {
  std::string paid(const std::string& product) {
    const auto store = [this](const char* operation, json asked) {
      asked["secret"] = "a purse of his own";
      return json::parse(server.answerStore(operation, asked.dump()));
    };
    const std::string receipt = store("buy", {{"product", product}})["order"]["receipt"];
    store("confirm", {{"receipt", receipt}});
    return receipt;
  }
  json buy(const std::string& pack, const std::string& offer, const std::string& product) {
    return ask("purchaseOffer", {{"slot", pack},
                                 {"offer", offer},
                                 {"cost", json{{"c", 126}, {"a", 0}, {"d", product}}.dump()},
                                 {"purchaseReceipt", paid(product)}});
  }
};
}  // namespace

TEST_CASE_FIXTURE(Player, "whoever pays for a pack with a hero that he has gets something else in the hero's place") {
  for (const bool hasLily : {false, true}) {
    if (hasLily) {
      // The first player has Lily and the pack by now, so the second case needs a new one.
      arrive();
      ask("debugAddReward", {{"type", "1"}, {"amount", "0"}, {"params", "Lily"}});
    }
    // Puts the pack on the player's list; purchaseOffer() would otherwise look for an offer that
    // is always open.
    ask("triggerOffer", {{"offerId", "StarterPack"}});
    const json first = buy("StarterPack", "Starter", "offer.starter")["rewards"].at(0);
    CHECK(first["param"] == (hasLily ? "Gold" : "Lily"));
    CHECK(first["amount"] == (hasLily ? 1500 : 0));
    CHECK(first["addDetails"] == (hasLily ? "supstitute" : "Shop"));
  }
}
