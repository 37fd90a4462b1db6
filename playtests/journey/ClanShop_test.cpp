// What members buy in their clan's shop, with the real game server: client and server agree on what they have then.
#include <doctest/doctest.h>

#include "game/social/clans/ClanManager.h"
#include "game/social/clans/ClanShopManager.h"
#include "playtests/journey/HomeServices.h"

using namespace QV;
using Server::Currency, Server::RewardType;

// Buys from a clan's shop and compares what the client believes with what a new download says. The
// player needs the clan feature, gold and credits before he founds a clan, and the shop stays
// locked until he is in one. Purchases that must fail are tried last and may change nothing.
TEST_CASE_FIXTURE(HomeServices, "a clan's shop sells what its level opens, and a download changes nothing") {
  auto& shop = service<Meta::ClanShopManager>();
  auto& clans = service<Meta::ClanManager>();
  give(RewardType::ClanFeature, 1, "");
  give(RewardType::Currency, 900, "Gold");
  give(RewardType::Currency, 200, "ClanCredits");
  refresh();
  CHECK_FALSE(shop.IsUnlocked(0));  // he is in no clan yet
  CHECK(await(clans.CreateClan("My own crew", "0-3", 1)));
  refresh();

  CHECK(shop.haveNewShop());
  shop.ShopSeen();
  // Lets what ShopSeen has begun come to its end, as the download would otherwise bring back the
  // old state.
  settle();
  refresh();
  CHECK_FALSE(shop.haveNewShop());

  // Puts the wallet and what is left in each slot into one text, so that a single comparison
  // covers both.
  const auto known = [&] {
    std::string all = player->data.wallet.GetAnalyticsJson();
    for (const Meta::DailyDealRaw& slot : shop.clanShop()) all += " " + std::to_string(slot.availableToBuy);
    return all;
  };
  const int credits = has(Currency::ClanCredits), price = shop.clanShop().at(0).cost.amount;
  CHECK(await(shop.BuyClanShop(0)));
  CHECK(has(Currency::ClanCredits) == credits - price);
  const std::string bought = known();
  refresh();
  CHECK(known() == bought);

  const int last = int(shop.clanShop().size()) - 1;
  CHECK(shop.GetSlotLockLevel(last) > clans.clanData()->level);
  // The last slot needs a higher clan level, while -1 and last + 1 are just outside the list.
  for (int index : {last, -1, last + 1}) CHECK_FALSE(await(shop.BuyClanShop(index)));
  CHECK(known() == bought);
}
