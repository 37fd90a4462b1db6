// What players buy in the shop, with the real game server: both sides agree on what they have then.
#include <doctest/doctest.h>

#include "framework/gui/GenericDialog.h"
#include "game/crates/CratesManager.h"
#include "game/crates/FreeRewardManager.h"
#include "game/flow/events/FlowEvents.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/ConnectionEvents.h"
#include "game/requests/PurchaseRequests.h"
#include "game/shop/ShopManager.h"
#include "playtests/journey/HomeServices.h"

using namespace Corvane::Core;
using namespace QV;
using Server::Currency, Server::RewardType;

namespace {
// Buys things in every way the shop offers and compares what the client believes with what the
// server has stored. The usual pattern is to buy, note the state with `known`, download the
// player's data and expect the same state again. The fixture hands out money on the server and
// downloads it, then counts the dialogs shown and keeps the last sum that was lacking. Other cases
// make the server refuse or delay its answers, or move its clock, to see that the client returns
// to the server's state.
struct Shopping : HomeServices {
  Shopping() {
    for (const char* money : {"Gold", "Shards"}) give(RewardType::Currency, 9000, money);
    refresh();
    bus().GetEvent<Gui::GenericDialogData>().Subscribe(&*player, [this](auto&) { told++; });
    bus().GetEvent<Events::NotEnoughCurrency>().Subscribe(&*player, [this](auto& lack) { missing = lack.missing; });
  }
  // All that a purchase can change, but for a timer that the server sets anew in each download.
  std::string known() {
    Meta::ShopDataRaw record = shop.record();
    // `record` is a copy, so clearing the timer leaves the shop itself unchanged.
    record.firstPurchaseRewardTimer = 0;
    return jsonText(record) + player->data.wallet.GetAnalyticsJson();
  }

  // Member initialisers run before the constructor's body, so the shop already exists when the
  // first download there arrives.
  Meta::ShopManager& shop = service<Meta::ShopManager>();
  int told = 0, missing = 0;
};
}  // namespace

TEST_CASE_FIXTURE(Shopping, "after any purchase, a download changes nothing") {
  const auto free = std::ranges::find_if(shop.dailyDeals(), [](auto& deal) { return deal.cost.isFree(); });
  // If no deal were free, the index would be the number of deals, and the purchase would fail in
  // the loop below.
  const int index = int(free - shop.dailyDeals().begin());
  // Functions rather than tasks, so that each purchase starts only when its turn comes, after the
  // download that followed the one before.
  const std::pair<const char*, std::function<engine::Task<bool>()>> WAYS[] = {
      {"a crate for nothing", [&] { return shop.TryBuyCrate("CrateFree"); }},
      {"a crate for Gold", [&] { return shop.TryBuyCrate("CrateWood"); }},
      {"ten crates", [&] { return shop.TryBuyCrate("CrateSteel", true); }},
      {"a capsule", [&] { return shop.TryBuyCrate("Capsule"); }},
      {"money for Gold", [&] { return shop.TryBuyCurrency("BucksRoll"); }},
      {"money for an advertisement", [&] { return shop.TryBuyCurrency("GoldAd"); }},
      {"a free deal", [&] { return shop.TryBuyDailyDeal(index); }},
      {"a weapon", [&] {
         auto& sarah = *service<Meta::LegendsManager>().GetPlayerLegend("Sarah");
         for (const auto& weapon : sarah.GetPossibleWeapons())
           if (weapon.directCost) return shop.PurchaseWeapon(sarah, weapon.weapon->skinName);
         // No deal has the index -1, so if no weapon had a direct price, this case would fail
         // instead of passing with nothing bought.
         return shop.TryBuyDailyDeal(-1);
       }}};
  for (const auto& [name, buy] : WAYS) {
    CAPTURE(std::string(name));
    CHECK(await(buy()));
    const std::string before = known();
    refresh();
    CHECK(known() == before);
  }
  CHECK(has(Currency::Bucks) >= 300);
  CHECK(told == 0);
}

TEST_CASE_FIXTURE(Shopping, "after some battles money holds more, until some of it is bought") {
  // It may take several battles until the event begins. The limit of 20 keeps the loop from
  // running forever, and the `REQUIRE` below then reports that none came.
  for (int i = 0; !shop.GetActiveCurrencyEvent(Currency::Bucks) && i < 20; i++) {
    publish(Events::ConnectedToBattle{.battleId = std::to_string(i)});
    publish(Events::GameStart{service<Meta::ModeSlotsManager>().GetGameModeSettings("Deathmatch"), nullptr});
    publish(Events::BattleEndedForMe{Events::BattleEndForMeEvent{}});
    settle();
  }
  REQUIRE(shop.GetActiveCurrencyEvent(Currency::Bucks));
  const std::string before = known();
  refresh();
  CHECK(known() == before);
  const int bucks = has(Currency::Bucks);
  CHECK(await(shop.TryBuyCurrency("BucksCase")));
  settle();
  // The case brings 1950 while the event lasts, and the purchase ends the event. The same sum
  // after the download shows that the server has counted the extra money, too.
  CHECK(has(Currency::Bucks) == bucks + 1950);
  CHECK_FALSE(shop.GetActiveCurrencyEvent(Currency::Bucks));
  refresh();
  CHECK(has(Currency::Bucks) == bucks + 1950);
}

TEST_CASE_FIXTURE(Shopping, "what can't be had costs nothing") {
  // Leaves 50 Gold in the client's wallet.
  player->data.wallet.Pay(has(Currency::Gold) - 50, Currency::Gold);
  const std::string poor = known();
  CHECK_FALSE(await(shop.TryBuyCrate("CrateOfGlass")));
  CHECK_FALSE(await(shop.TryBuyCrate("CrateWood", true)));  // this crate can't be bought ten at a time
  CHECK_FALSE(await(shop.TryBuyDailyDeal(99)));
  // Each of the three impossible purchases has shown one dialog.
  CHECK(told == 3);
  CHECK_FALSE(await(shop.TryBuyCrate("CrateWood")));
  // Too little money is announced by an event of its own: 50 Gold are there and 10 are lacking, so
  // the crate costs 60.
  CHECK(missing == 10);
  CHECK(known() == poor);
  // Brings back the server's data, so that the purchases below fail by the server's refusal and
  // not for want of Gold.
  refresh();

  const std::string before = known();
  const Fault refused{Fault::ResultCode, 4001};
  // Only requests whose id begins with "purchase" are refused, so downloads still work.
  own->setFaults([=](const std::string& id) { return id.starts_with("purchase") ? refused : Fault{}; });
  auto& sarah = *service<Meta::LegendsManager>().GetPlayerLegend("Sarah");
  CHECK_FALSE(await(shop.TryBuyCurrency("BucksRoll")));
  CHECK_FALSE(await(shop.TryBuyCrate("CrateWood")));
  CHECK_FALSE(await(shop.PurchaseWeapon(sarah, "Cadence")));
  CHECK_FALSE(sarah.IsWeaopnOwned("Cadence"));
  // `known` puts the wallet last, so this compares the wallet alone, before any download could
  // have mended it. The shop's record is compared only after the next one.
  CHECK(before.ends_with(player->data.wallet.GetAnalyticsJson()));
  refresh();
  CHECK(known() == before);
  own->setFaults({});

  // Both purchases start before either is awaited. The second is turned down because the first is
  // still under way.
  auto first = shop.TryBuyCrate("CrateWood"), second = shop.TryBuyCrate("CrateGold");  // two taps at once
  CHECK(await(first));
  CHECK_FALSE(await(second));
}

TEST_CASE_FIXTURE(Shopping, "newer data that come between a purchase and its answer change nothing in the end") {
  auto& free = service<Meta::FreeRewardManager>();
  auto& sarah = *service<Meta::LegendsManager>().GetPlayerLegend("Sarah");
  const std::pair<const char*, std::function<void()>> WAYS[] = {
      {"for Gold", [&] { (void)shop.TryBuyCrate("CrateWood"); }},
      {"for Shards", [&] { (void)sarah.PurchaseSkinAsync(1); }},
      {"money for Gold", [&] { (void)shop.TryBuyCurrency("BucksRoll"); }},
      {"money for an advertisement", [&] { (void)shop.TryBuyCurrency("GoldAd"); }},
      {"a free reward", [&] { free.ClaimFreeReward(free.currentIndex()); }}};
  // First each purchase is refused with 4207, then each is accepted. A refusal must not give the
  // price back twice, and an accepted purchase must not be lost to the older data.
  for (const int answer : {4207, 0})
    for (const auto& [name, buy] : WAYS) {
      CAPTURE(answer);
      CAPTURE(std::string(name));
      own->setFaults([answer](const std::string& id) {
        if (id == "getplayerdata") return Fault{.delay = 50};
        return answer ? Fault{Fault::ResultCode, answer} : Fault{};
      });
      // The purchase is sent only after this download has ended, so the downloaded data lack the purchase.
      auto newer = player->RefreshPlayerDayaAsync();
      // Lets the slow download get under way before the purchase is made.
      wait(0.1);
      buy();
      settle();
      REQUIRE(newer.isDone());
      const std::string before = player->data.wallet.GetAnalyticsJson();
      // The wallet need not show which free reward comes next, so the index is compared as well.
      const int claimed = free.currentIndex();
      own->setFaults({});
      refresh();
      CHECK(player->data.wallet.GetAnalyticsJson() == before);
      CHECK(free.currentIndex() == claimed);
    }
}

TEST_CASE_FIXTURE(Shopping, "whoever wants what isn't sold any more soon sees what is") {
  give(RewardType::CrateToken, 10, "");
  refresh();
  int downloads = 0;
  // Subscribed after the fixture's and the test's own downloads, so the count starts with those
  // that the refusals cause.
  bus().GetEvent<Server::PlayerDataRefresh>().Subscribe(&*player, [&](auto&) { downloads++; });
  publish(Events::GameFlowEnterMenu{});
  own->setFaults([](const std::string& id) {
    return id == "purchaseCrate" || id == "startUnlockingCrate" ? Fault{Fault::ResultCode, 4207} : Fault{};
  });
  CHECK_FALSE(await(shop.TryBuyCrate("CrateWood")));
  CHECK(waitFor([&] { return downloads == 2; }));  // two events of one download: its begin and its end
  auto& crates = service<Meta::CratesManager>();
  // Without a crate in this slot no unlocking could be asked for, and the second refusal would
  // never come.
  REQUIRE(crates.GetSlot(0).haveCrate());
  await(crates.StartUnlockingCrate(0, false));
  CHECK(waitFor([&] { return downloads == 4; }));
  CHECK(told == 0);
}

TEST_CASE_FIXTURE(Shopping, "the shop tells once what is there again, and until he has seen it") {
  int passed = 0;
  // `isCrate` adds 1 for a crate and 0 for anything else.
  bus().GetEvent<Events::ShopTimePass>().Subscribe(&*player,
                                                   [&](const Events::ShopTimePass& what) { passed += what.isCrate; });
  publish(Events::GameFlowEnterMenu{});
  CHECK(shop.isAnyCrateFree());
  CHECK(shop.NeedShowBadgeForAnyCrate());
  // Seeing the crate removes the badge, though the crate is still free until it is taken.
  shop.SetCrateAsShown("CrateFree");
  CHECK_FALSE(shop.NeedShowBadgeForAnyCrate());
  CHECK(await(shop.TryBuyCrate("CrateFree")));
  CHECK_FALSE(shop.isAnyCrateFree());
  wait(0.5);
  CHECK(passed == 0);
  CHECK_FALSE(await(shop.TryBuyCrate("CrateFree")));
  // Four hours pass on the server only. The download tells the client, and the wait gives the shop
  // time to announce the crate, which it must do exactly once.
  own->skipTime(14400);
  refresh();
  wait(1);
  CHECK(passed == 1);
  CHECK(shop.NeedShowBadgeForAnyCrate());  // another crate is available, this time for watching an advertisement
}
