// The shop's screen, with the real game server: its tabs, what leads there, and what a purchase changes.
#include <doctest/doctest.h>

#include "framework/tables/TablesModule.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/offers/OfferLookGui.h"
#include "game/gui/widgets/ShopItem.h"
#include "game/gui/widgets/ShopSectionGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/calendars/CalendarsManager.h"
#include "game/requests/DebugRequests.h"
#include "game/shop/ShopManager.h"
#include "playtests/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;
using namespace QV::Gui;
using Server::Currency, Server::RewardType;

namespace {
// Puts a player with a hero and 9000 Gold before the open shop. What is given on the server
// reaches the client with the refresh, so that has to come before the screen is opened. The
// helpers below take paths that begin at the screen, and a part that they name must exist.
struct ShopVisit : HomeRun {
  ShopVisit() {
    auto& heroes = service<Meta::LegendsManager>();
    CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
    CHECK(send<Server::DebugAddRewardServerAction>(RewardType::Currency, 9000, "Gold")->isSuccess());
    // The first offer unlocks the shop.
    using Server::DebugStartSpecialOfferAction, Server::RewardDataRaw;
    CHECK(send<DebugStartSpecialOfferAction>("StarterPack", "", std::vector<RewardDataRaw>())->isSuccess());
    await(player->RefreshPlayerDayaAsync());
    menu->open("ShopScreen");
    REQUIRE(run.until("ShopScreen"));
    run.wait(0.5);
  }
  engine::Object& screen() { return menu->Get("ShopScreen")->object(); }
  // Where a section begins, in heights of the visible part of the list: 0 at its top, 1 at its end.
  float placeOf(const char* section) { return placeOf(*screen().find(section)); }
  // Takes the part's upper edge through world space into the coordinates of the view, where y
  // grows upwards. In a view 1000 high, an edge 300 below the top gives 0.3; a part that begins
  // above the visible area gives a negative number. Only y is used, so any x will do.
  float placeOf(const engine::Object& part) {
    const engine::Rect &view = *screen().find("View")->rect(), &rect = *part.rect();
    const float top = view.object().world().inverse().point(rect.object().world().point({0, rect.max().y, 0})).y;
    return (view.max().y - top) / view.size().y;
  }
  bool isChosen(const char* tab) { return screen().find(std::string("Tabs/") + tab + "/Chosen")->isActive(); }
};
}  // namespace

TEST_CASE_FIXTURE(ShopVisit, "each tab lands on its part, and follows the finger") {
  // Deals comes last, so that the list stands there when the finger moves it away below.
  const struct {
    const char *tab, *section;
  } CASES[] = {{"Crates", "Sections/Crates"}, {"Resources", "Sections/Gold"}, {"Deals", "Sections/Deals"}};
  for (const auto& [tab, section] : CASES) {
    CAPTURE(std::string(tab));
    CHECK(run.tap(std::string("ShopScreen/Tabs/") + tab));
    run.wait(1);
    CHECK(isChosen(tab));
    // The section must begin in the upper half of the view. The small negative bound allows for
    // rounding.
    CHECK(placeOf(section) >= -0.01f);
    CHECK(placeOf(section) < 0.5f);
  }
  // Two quick strokes of 600 each carry the list away from Deals. Its tab must then lose the mark,
  // though no other tab has been tapped.
  run.drag({270, 300}, {270, 900}, 0.1);
  run.wait(1);
  run.drag({270, 300}, {270, 900}, 0.1);
  run.wait(1);
  CHECK_FALSE(isChosen("Deals"));
}

TEST_CASE_FIXTURE(ShopVisit, "what one looks at stays where it is while offers come and go") {
  auto& offers = service<Meta::OffersManager>();
  const std::vector<Server::RewardDataRaw> usual;
  for (const char* hero : {"Zoe", "Lily"}) {
    REQUIRE(send<Server::DebugStartSpecialOfferAction>("NemesisPack", hero, usual)->isSuccess());
    refresh();
    // An offer's full id is the pack's name followed by the hero's, as in "NemesisPackZoe".
    offers.SetSpecialOfferShown(std::string("NemesisPack") + hero);
  }
  run.wait(0.5);
  // Finds the card anew at each use, because a change of the offers may replace the cards. Null
  // means that no active card shows this offer.
  const auto cardOf = [&](const std::string& offer) -> const engine::Object* {
    for (const OfferLookGui* card : screen().all<OfferLookGui>(engine::Search::ActiveOnly))
      if (card->fullId() == offer) return &card->object();
    return nullptr;
  };
  const std::string above = offers.GetActiveSimpleOffers().at(0).fullId(),
                    below = offers.GetActiveSimpleOffers().at(1).fullId();
  const Meta::OffersRaw both = offers.record();
  // The second record lacks just the upper of the two offers. The REQUIRE below makes sure that
  // exactly one entry went, or the comparison of places would say nothing.
  Meta::OffersRaw one = both;
  std::erase_if(one.activeOffers, [&](const auto& offer) { return offer.fullId() == above; });
  REQUIRE(one.activeOffers.size() + 1 == both.activeOffers.size());
  // The event tells the shop to look at the offers again, so it has to come after they are loaded.
  const auto changeOffers = [&](const Meta::OffersRaw& all) {
    offers.Load(all);
    publish(Events::ShopUpdated{});
    run.wait(0.5);
  };

  // With the list scrolled to the lower card, taking away the one above shortens what lies before
  // it. The card must stay at the same height of the view, both when the other goes and when it
  // comes back.
  screen().find("View")->get<engine::ScrollView>()->scrollTo(*cardOf(below)->rect(), 0);
  const float card = placeOf(*cardOf(below));
  changeOffers(one);
  CHECK_FALSE(cardOf(above));
  CHECK(placeOf(*cardOf(below)) == doctest::Approx(card));
  changeOffers(both);
  CHECK(placeOf(*cardOf(below)) == doctest::Approx(card));

  // The same must hold for a section that shows no offers itself.
  publish(Events::OpenShop{ShopSection::Bucks});
  run.wait(1);
  const float money = placeOf("Sections/Bucks");
  changeOffers(one);
  CHECK(placeOf("Sections/Bucks") == doctest::Approx(money));
}

TEST_CASE_FIXTURE(ShopVisit, "what its tables garble isn't sold, and all else is") {
  auto& tables = container().get<TablesModule>().tables();
  // The cells fail in different ways: an empty list, JSON that breaks off, and a number where a
  // price should be. Only the damage to SingleOffer takes away the section Xp; the other three
  // sections must stay in every case.
  const struct {
    const char *table, *column, *cell;
    bool hasDoublers;
  } CASES[] = {{"SingleOffer", "Rewards", "[]", false},
               {"SingleOffer", "Rewards", "{\"type", false},
               {"CrateShop", "MainCost", "{\"c", true},
               {"CurrencyShop", "Cost", "7", true}};
  for (const auto& [table, column, cell, hasDoublers] : CASES) {
    CAPTURE(std::string(table) + "." + column + " = " + cell);
    std::string error;
    const Sheet whole = readSheet(tables.pathOf(table), error).value();
    Sheet garbled = whole;
    // The column is found by its name in the first row, and cells are replaced from row 2 on, so
    // the two rows above stay as they are. For a name that isn't there, the place would lie past
    // the end and at() would throw.
    const size_t place = size_t(std::ranges::find(whole[0], column) - whole[0].begin());
    for (size_t row = 2; row < garbled.size(); row++) garbled[row].at(place) = cell;
    tables.UpdateConfiguration(table, garbled);
    // The shop is left and opened again, so that it is shown with the garbled table.
    menu->open("MainScreen");
    run.wait(0.5);
    menu->open("ShopScreen");
    run.wait(0.5);
    CHECK(isSeen("ShopScreen"));
    CHECK(screen().find("Sections/Xp")->isActive() == hasDoublers);
    for (const char* section : {"Sections/Deals", "Sections/Crates", "Sections/Gold"})
      CHECK(screen().find(section)->isActive());
    // JSON errors may appear in the log only as part of a report about the table.
    for (const std::string& problem : log.problems)
      CHECK((problem.find("A table says") != problem.npos || problem.find("json.exception") == problem.npos));
    // Puts the sheet back, as otherwise the damage would last into the next case, which may garble
    // another table.
    tables.UpdateConfiguration(table, whole);
  }
}

TEST_CASE_FIXTURE(ShopVisit, "blueprints that take a slot beyond its last level aren't for sale") {
  auto& shop = service<Meta::ShopManager>();
  Meta::ShopDataRaw record = shop.record();
  record.dailyDeals.dailyDeals = {
      {.reward = {RewardType::Blueprint, 3, 0, 0, "Boots"}, .cost = {Currency::Bucks, 150}, .availableToBuy = 3}};
  const int needed = service<Meta::WeaponAttachmentsManager>().blueprintsToTheTop(WeaponAttachmentSlot::Boots);
  // If 50 blueprints were needed, the first round would give 49, so one more is still of use and
  // the deal is for sale. The second gives the last one, the slot can rise no further, and the
  // price must go.
  for (const auto& [given, isSold] : {std::pair(needed - 1, true), {1, false}}) {
    player->data.AddReward({RewardType::Blueprint, given, 0, 0, "Boots"}, false);
    // The record is the same in both rounds. It is loaded again so that the deal is judged after
    // the blueprints have been added.
    shop.Load(record);
    CHECK(screen().find("Sections/Deals/Price")->isActive() == isSold);
  }
  CHECK(screen().find("Sections/Deals/Reason")->get<engine::Label>()->text() == "Maxed out");
}

TEST_CASE_FIXTURE(ShopVisit, "while some money holds more, its tab says how long") {
  // This object is held while the shop is loaded again, so the tab has to be changed in place and
  // not rebuilt.
  const engine::Object& left = *screen().find("Tabs/Resources/SaleLeft");
  CHECK_FALSE(left.isActive());
  auto& shop = service<Meta::ShopManager>();
  Meta::ShopDataRaw record = shop.record();
  // Two hours from now by the client's idea of the server's time, the clock that a sale's end is
  // set by here.
  const auto end = int64_t(player->serverTime.currentTimeStamp()) + 7200;
  record.currencyData.eventOffer = Meta::CurrencyEventDataRaw{.expire = end, .multiplier = 2, .packs = {"GoldBag"}};
  shop.Load(record);
  CHECK(left.isActive());
  CHECK(left.get<engine::Label>()->text().starts_with("Sale "));

  const engine::Object& atHome = *menu->object().find("BottomWidget/Buttons/Shop/SaleLeft");
  CHECK(atHome.isActive());
  // The sale now ends in 2 seconds. After 3 the note must have gone by itself, without another
  // Load to tell it.
  record.currencyData.eventOffer->expire = int64_t(player->serverTime.currentTimeStamp()) + 2;
  shop.Load(record);
  CHECK(atHome.isActive());
  run.wait(3);
  CHECK_FALSE(atHome.isActive());
}

TEST_CASE_FIXTURE(ShopVisit, "a sale doesn't hide that something new waits in the shop") {
  auto& offers = service<Meta::OffersManager>();
  REQUIRE(send<Server::DebugStartSpecialOfferAction>("NemesisPack", "Zoe", std::vector<Server::RewardDataRaw>())
              ->isSuccess());
  refresh();
  Meta::OffersRaw record = offers.record();
  for (auto& pack : record.activeOffers)
    for (auto& offer : pack.offers) offer.triggeredFromLastPurchase = 9;
  offers.Load(record);
  offers.SetSpecialOfferShown("NemesisPackZoe");
  auto& shop = service<Meta::ShopManager>();
  // The crates are recorded as bought just now, which is meant to leave what the button says to
  // the deal that is loaded below.
  Meta::ShopDataRaw goods = shop.record();
  for (const auto& row : shop.GetVisibleShopCrateRows())
    goods.crateData.PurchaseLocally(row.SlotName, 9000, int64_t(player->serverTime.currentTimeStamp()));
  const engine::Object& way = *menu->object().find("BottomWidget/Buttons/Shop");
  // The two deals differ only in their currency. A free one puts "Free" on the tag, and News stays
  // off beside it. With Gold the tag says "Sale" instead, and News has to be on, since that tag
  // doesn't tell of anything new.
  for (const auto& [currency, tag] : {std::pair(Currency::Free, "Free"), {Currency::Gold, "Sale"}}) {
    goods.dailyDeals = {
        {{.reward = {RewardType::HeroCard, 10, 0, 0, "Sarah"}, .cost = {currency, 0}, .availableToBuy = 1}}};
    shop.Load(goods);
    CHECK(way.find("Tag")->get<engine::Label>()->text() == tag);
    CHECK(way.find("News")->isActive() == (currency != Currency::Free));
  }
}

TEST_CASE_FIXTURE(ShopVisit, "cards of one's own hero say which level he has") {
  auto& shop = service<Meta::ShopManager>();
  Meta::ShopDataRaw record = shop.record();
  for (const auto& [hero, isOwn] : {std::pair("Sarah", true), {"Zoe", false}}) {
    // A single deal is loaded, so the path below can only mean its card. The level is looked up
    // after the load, because the cards may have been made anew.
    record.dailyDeals.dailyDeals = {
        {.reward = {RewardType::HeroCard, 10, 0, 0, hero}, .cost = {Currency::Bucks, 150}, .availableToBuy = 3}};
    shop.Load(record);
    const engine::Object& level = *screen().find("Sections/Deals/HeroLevel");
    CHECK(level.isActive() == isOwn);
    // Sarah is the hero picked in the fixture, and she is still at her first level.
    if (isOwn) CHECK(level.get<engine::Label>()->text() == "1");
  }
}

TEST_CASE_FIXTURE(ShopVisit, "whoever lacks money is led to where it is sold, and back") {
  const std::vector<Server::RewardDataRaw> nothing;
  // The first offer unlocks the shop.
  REQUIRE(send<Server::DebugStartSpecialOfferAction>("StarterPack", "", nothing)->isSuccess());
  auto refreshed = player->RefreshPlayerDayaAsync();
  REQUIRE(waitFor([&] { return refreshed.isDone(); }));
  menu->open("LegendsScreen");
  REQUIRE(run.until("LegendsScreen"));
  // The fixture has left the shop open. It has to be gone first, or the wait for it after the tap
  // could be met by the old screen.
  REQUIRE(run.gone("ShopScreen"));
  publish(Events::NotEnoughCurrency{Currency::Bucks, 250});
  REQUIRE(run.until("NotEnoughDialog"));
  run.wait(0.5);
  CHECK(run.tap("NotEnoughDialog/Visit"));
  REQUIRE(run.until("ShopScreen"));
  run.wait(1);
  CHECK(isChosen("Resources"));
  CHECK(std::abs(placeOf("Sections/Bucks")) < 0.5f);
  // Back must lead to the screen where the money was lacking, not to the main one.
  run.key(engine::Key::Back);
  CHECK(run.until("LegendsScreen"));
}

TEST_CASE_FIXTURE(ShopVisit, "money leads to where it is sold, also while screens are changing") {
  // In the second round the shop itself is the screen that is coming, so it has to turn to the
  // money although it was opened without that wish.
  for (const char* coming : {"MainScreen", "ShopScreen"}) {
    CAPTURE(std::string(coming));
    menu->open("LegendsScreen");
    run.wait(1);
    menu->open(coming);
    // So short a wait leaves the change of screens unfinished, and the REQUIRE after it makes sure
    // that the tap really falls within it.
    run.wait(0.05);
    REQUIRE(!container().get<GUIModule>().isScreenStateMachineInIdleState());
    REQUIRE(run.tap("CurrenciesWidget/Bucks"));
    run.wait(1);
    CHECK(isSeen("ShopScreen"));
    CHECK(isChosen("Resources"));
  }
}

TEST_CASE_FIXTURE(ShopVisit, "the question before a purchase names as many cards as come") {
  publish(Events::OpenPurchase{{.type = RewardType::HeroCard,
                                .amount = 10,
                                .param = "Sarah",
                                .subRewards = {{.type = RewardType::Currency, .amount = 12, .param = "Bucks"}},
                                .addDetails = "6"},  // 6 of the 10 cards are replaced by the Bucks
                               {Currency::Bucks, 100},
                               nullptr});
  REQUIRE(run.until("ShopConfirmPurchaseDialog"));
  const std::string question = seen("ShopConfirmPurchaseDialog/Question").get<engine::Label>()->text();
  CAPTURE(question);
  // Of the 10 cards 6 are replaced, so 4 come. The space after the number matters: without it,
  // "10" would also be found in a price of 100.
  CHECK(question.find("4 ") != question.npos);
  CHECK(question.find("10 ") == question.npos);
}

TEST_CASE_FIXTURE(ShopVisit, "a crate's window names the price of one, and of several") {
  service<Meta::ShopManager>().showCrate("CrateSteel");
  REQUIRE(run.until("CratePurchaseDialog"));
  // Ten crates cost 1350 and not 10 times 150, which would be 1500. The expected price is written
  // by the wallet's own textOf, so the check doesn't depend on how money is shown.
  for (const auto& [button, word, price] : {std::tuple("One", "Open 1  ", 150), {"Many", "Open 10  ", 1350}})
    CHECK(seen(std::string("CratePurchaseDialog/") + button).get<engine::Label>()->text() ==
          word + Meta::Wallet::textOf({Currency::Gold, price}));
}

TEST_CASE_FIXTURE(ShopVisit, "whoever is asked whether he buys a booster reads whose it is, and what it does") {
  // The param is JSON that names the hero and the booster. The title must come from the one, and
  // the text about the effect from the other.
  publish(Events::OpenPurchase{
      {.type = RewardType::BoosterCard, .param = R"({"h":"Sarah","id":"SpeedUp"})"}, {Currency::Bucks, 200}, nullptr});
  REQUIRE(run.until("ShopConfirmPurchaseDialog"));
  CHECK(seen("ShopConfirmPurchaseDialog/Title").get<engine::Label>()->text() == "Sarah's booster");
  CHECK(seen("ShopConfirmPurchaseDialog/Effect").get<engine::Label>()->text().find("faster") != std::string::npos);
}

TEST_CASE_FIXTURE(ShopVisit, "a purchase changes only what was bought") {
  publish(Events::OpenShop{ShopSection::Bucks});
  run.wait(1);
  const float before = placeOf("Sections/Bucks");
  // Collects the texts of all active labels in the sections, in the order in which they are found.
  // Two lists are equal only if no label has been added, lost, changed or moved.
  auto texts = [&] {
    std::vector<std::string> all;
    for (auto* label : screen().find("Sections")->all<engine::Label>(engine::Search::ActiveOnly))
      if (!label->object().above<TimeUpdater>()) all.push_back(label->text());  // times run down by themselves
    return all;
  };
  const auto known = texts();
  const int32_t bucks = player->data.wallet.Get(Currency::Bucks);
  screen().find("Sections/Bucks")->below<ShopItemGui>()->press();
  REQUIRE(run.until("ShopConfirmPurchaseDialog"));
  run.wait(0.5);
  CHECK(run.tap("ShopConfirmPurchaseDialog/Buy"));
  // The money alone isn't enough to wait for: while the server module is still busy, something may
  // yet change on the screen, and the comparisons below would come too early.
  REQUIRE(waitFor([&] {
    run.wait(0.05);
    return player->data.wallet.Get(Currency::Bucks) > bucks && !container().get<ServerModule>().isProcessing();
  }));
  CHECK(isSeen("ShopScreen"));
  CHECK(placeOf("Sections/Bucks") == doctest::Approx(before));
  CHECK(texts() == known);
}

TEST_CASE_FIXTURE(ShopVisit, "a card leads to its offer, and a heap of money to the store") {
  auto& offers = service<Meta::OffersManager>();
  const std::vector<Server::RewardDataRaw> usual;
  const std::pair<const char*, const char*> STARTED[] = {{"NemesisPack", "Zoe"}, {"CurrencyPack", "Gold"}};
  for (const auto& [id, variant] : STARTED)
    CHECK(send<Server::DebugStartSpecialOfferAction>(id, variant, usual)->isSuccess());
  await(player->RefreshPlayerDayaAsync());
  for (const auto& [id, variant] : STARTED) offers.SetSpecialOfferShown(std::string(id) + variant);
  publish(Events::OpenShop{ShopSection::SpecialOffers});
  run.wait(1);
  // The cards are gathered once and used again after a dialog has come and gone, so the shop
  // mustn't rebuild them in between.
  const auto cards = screen().all<OfferLookGui>(engine::Search::ActiveOnly);
  // Finds a card by the text that the player reads. If none has it, FAIL ends the test at once.
  const auto press = [&](const char* description) {
    for (OfferLookGui* card : cards)
      if (card->object().find("Description")->get<engine::Label>()->text() == description) return card->look();
    FAIL("no card says " << description);
  };
  press("Defeated by Zoe? Join forces!");
  REQUIRE(run.until("OfferDialog"));
  run.wait(0.5);
  run.key(engine::Key::Back);
  // This dialog has to be gone before the next press, since the last check asks that the heap of
  // money opens the store without it.
  REQUIRE(run.gone("OfferDialog"));
  press("A big heap of Gold");
  CHECK(run.until("StoreDialog"));
  CHECK_FALSE(isSeen("OfferDialog"));
}

TEST_CASE_FIXTURE(ShopVisit, "in an offer's window, a touch on a crate tells what is in it, and buys nothing") {
  const std::vector<Server::RewardDataRaw> usual;
  CHECK(send<Server::DebugStartSpecialOfferAction>("MegaSupplies", "", usual)->isSuccess());
  await(player->RefreshPlayerDayaAsync());
  publish(Events::OpenOffer{"MegaSupplies"});
  REQUIRE(run.until("OfferDialog"));
  run.wait(1);
  // Read before the touch, so that Gold spent by it would show.
  const int32_t gold = player->data.wallet.Get(Currency::Gold);
  CHECK(run.tap("OfferDialog/Reward"));
  CHECK(run.until("CrateSimpleDialog"));
  CHECK(player->data.wallet.Get(Currency::Gold) == gold);
}

TEST_CASE_FIXTURE(ShopVisit, "an offer that is always there closes all the same once it is bought") {
  auto& offers = service<Meta::OffersManager>();
  publish(Events::OpenOffer{});
  REQUIRE(run.until("OfferDialog"));
  run.wait(1);
  CHECK(await(offers.TryBuyOffer(*offers.GetXpDoublerOffer())));
  CHECK(run.gone("OfferDialog"));
  // The offer is still there after the purchase, so the dialog can't wait for it to vanish as its
  // sign to close.
  CHECK(offers.GetXpDoublerOffer());
}

TEST_CASE_FIXTURE(ShopVisit, "the subscription is no news as soon as it has been looked at") {
  const engine::Object& news = *screen().find("Sections/Vip/News");
  // The mark has to be on at first, or the last check would hold without proving anything.
  CHECK(news.isActive());
  publish(Events::OpenVipOffer{});
  run.wait(0.5);
  CHECK(!news.isSwitchedOn());
}

TEST_CASE_FIXTURE(ShopVisit, "a tab no longer speaks of something free as soon as the calendar's gift is taken") {
  const engine::Object& free = *screen().find("Tabs/Offers/Tag");
  CHECK(free.isActive());
  // The gift, day 0, is claimed through the manager without opening the calendar. No time is let
  // pass before the check, so the tag has to be gone by the time the claim is done.
  CHECK(await(service<Meta::CalendarsManager>().PurchaseCalendar("welcome", 0)));
  CHECK(!free.isActive());
}

TEST_CASE_FIXTURE(ShopVisit, "a pass that is looked at as its season ends gives way to the next season's") {
  winBattles(4);  // so many bring the pass
  refresh();
  const auto& season = service<Meta::SeasonManager>();
  // Goes one second past the end of the season and then refreshes. The end is asked for at each
  // call, so the second call passes the end of the following season.
  const auto pass = [&] { skipTime(season.secondsToEnd() + 1), refresh(); };
  publish(Events::OpenPassOffer{});
  REQUIRE(waitToSee("PassOfferDialog/Season"));
  pass();
  // Put together only after the season has changed, so it holds the new number. The space at the
  // end keeps "Season 1" from matching "Season 12".
  const std::string now = "Season " + std::to_string(season.seasonNumber()) + " ";
  for (const char* offer : {"ShopScreen/Pass/Season", "PassOfferDialog/Season"})
    CHECK(seen(offer).get<engine::Label>()->text().starts_with(now));

  run.key(engine::Key::Back);
  // One hour before the end, the main screen shows how soon the pass expires. Once the next season
  // has begun, its end is far off again, and the note must go while the screen stays open.
  skipTime(season.secondsToEnd() - 3600);
  refresh();
  menu->open("MainScreen");
  REQUIRE(waitToSee("MainScreen/SeasonPass/Expires"));
  pass();
  CHECK_FALSE(isSeen("MainScreen/SeasonPass/Expires"));
}
