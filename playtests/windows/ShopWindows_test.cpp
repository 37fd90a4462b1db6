// Whatever is sold, as the player sees it, and what he is asked before he pays.
#include <doctest/doctest.h>

#include "engine/core/Template.h"
#include "engine/world/MeshImage.h"
#include "game/flow/events/ILiveEvent.h"
#include "game/flow/events/IShopShelf.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/widgets/RewardBoxGui.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/gui/widgets/ShopItem.h"
#include "game/gui/widgets/ShopSectionGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/calendars/CalendarsManager.h"
#include "game/requests/DebugRequests.h"
#include "game/shop/offers/OffersManager.h"
#include "playtests/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;
using namespace QV::Gui;
using Server::Cost, Server::Currency, Server::RewardDataRaw, Server::RewardType, Server::StoreProduct;

namespace {
// Only GOLD sets an amount. The expected texts below rest on it: "400" on the button, and a
// discount of 50 when the former price is 800.
const Cost FREE{Currency::Free}, FILM{Currency::WatchAd}, GOLD{Currency::Gold, 400};
// The amount stays 0 for real money, because what the player reads is looked up in the store by
// the product's id.
Cost product(const char* id) { return {Currency::RealMoney, 0, id}; }

// A store that a test fills one product at a time. An id that isn't in the map is answered with
// null, which is how the tests play a price that hasn't come yet.
struct Prices : IStorePrices {
  std::map<std::string, StoreProduct> all;
  const StoreProduct* GetProductInformation(const Cost& cost) const override {
    auto found = all.find(cost.inappId);
    // A std::map leaves its entries where they are when others are added, so a pointer handed out
    // here outlives the products that a test puts in later.
    return found == all.end() ? nullptr : &found->second;
  }
};

// Puts single widgets under the open menu, without the window they normally stand in. Most tests
// then hand made-up data to the widget's own show(), while the others publish events or load
// records and look at the real dialogs.
struct Selling : HomeRun {
  // Both pointers are dereferenced unchecked, so the template has to exist and its root has to
  // carry a T.
  template <class T> T& show(const char* templateName) {
    return *engine::Template::create(templateName, &menu->object(), &menu->container())->get<T>();
  }
};
}  // namespace

TEST_CASE_FIXTURE(Selling, "a look that is newer than the program is seen as soon as it has come") {
  const RewardDataRaw look{RewardType::HeroSkin, 3, 0, 0, "Sarah"};
  auto& thing = show<RewardThingGui>("reward-thing");
  auto& box = show<RewardBoxGui>("reward-box");
  thing.show(look);
  box.show(look);
  // Gives the mesh of the first active picture that has one. Pictures with an empty mesh are
  // passed over, and an empty string means that nothing is drawn yet.
  auto seen = [](const GUIElement& where) {
    for (const auto* picture : where.object().all<engine::MeshImage>(engine::Search::ActiveOnly))
      if (!picture->mesh().empty()) return picture->mesh();
    return std::string();
  };
  // Nothing has been waited for up to here, so the plain look has to be there at once. "Sarah.3",
  // made of the hero's name and the 3 in the reward, may come later, and the wait ends only when
  // both widgets show it at the same moment.
  CHECK(seen(thing) == "Sarah");
  CHECK(seen(box) == "Sarah");
  CHECK(waitFor([&] { return seen(thing) == "Sarah.3" && seen(box) == "Sarah.3"; }));
}

TEST_CASE_FIXTURE(Selling, "a hero's cards that are sold look like cards, and he himself doesn't") {
  auto& reward = show<ShopRewardGui>("shop-reward");
  // One widget serves both passes, with the card first: the second pass thus also proves that the
  // "Card" part is hidden again. The first pair is spelled out because the list's type is deduced
  // from it, and the braces after it can't provide one.
  for (const auto& [type, isCard] : {std::pair(RewardType::HeroCard, true), {RewardType::HeroSkin, false}}) {
    reward.show({type, 1, 0, 0, "Zoe"});
    CHECK(reward.object().find("Card")->isActive() == isCard);
  }
}

TEST_CASE_FIXTURE(Selling, "a price is seen once all of it is known") {
  Prices store;
  auto& button = show<PriceButtonGui>("price-button");
  button.Construct(nullptr, &store);
  auto seen = [&](const char* part) { return button.object().find(part)->isActive(); };
  store.all["new"] = {"new", "4,99 €", "EUR", 4.99};
  // An empty text stands for a price that can't be shown yet. The last case has a known price of
  // its own, but the former one is missing from the store, so the button has to hold back both.
  // The discount of 50 comes from 400 against 800.
  const struct {
    Cost cost;
    std::optional<Cost> before;
    const char* text;
    int discount;
  } CASES[] = {{FREE, {}, "Free", 0},
               {GOLD, {}, "<icon=Gold> 400", 0},
               {GOLD, Cost{Currency::Gold, 800}, "<icon=Gold> 400", 50},
               {product("new"), {}, "4,99 €", 0},
               {product("other"), {}, "", 0},
               {product("new"), product("old"), "", 0}};
  for (const auto& each : CASES) {
    CAPTURE(std::string(each.text));
    button.show(each.cost, each.before);
    CHECK(button.get<engine::Label>()->text() == each.text);
    // `!*each.text` is true just for an empty text, so "Loading" is expected in the last two cases
    // and nowhere else.
    CHECK(seen("Loading") == !*each.text);
    CHECK(seen("Discount") == (each.discount > 0));
  }
  // The button still holds the last case and isn't shown again, so the event alone has to make it
  // read the store anew. 4.99 is about a quarter of 19.99, which gives the 75% off.
  store.all["old"] = {"old", "19,99 €", "EUR", 19.99};
  publish(Events::IAPCostChanged{});
  CHECK(button.get<engine::Label>()->text() == "4,99 €");
  CHECK(button.object().find("Old")->get<engine::Label>()->text() == "19,99 €");
  CHECK(button.object().find("Discount")->get<engine::Label>()->text() == "−75%");
}

TEST_CASE_FIXTURE(Selling, "whoever has paid for no more ads isn't asked to watch one") {
  auto& button = show<PriceButtonGui>("price-button");
  button.show(FILM);
  CHECK(button.get<engine::Label>()->text() == "<icon=video> Watch");
  CHECK(button.get<engine::Image>()->color() == *engine::paletteColor("epic"));
  // The server grants the reward, but the button learns of it from the player's refreshed data. It
  // was shown once, before that, and has to change its text and colour without another show().
  CHECK(send<Server::DebugAddRewardServerAction>(RewardType::SkipRewardedAd, 1, "")->isSuccess());
  await(player->RefreshPlayerDayaAsync());
  CHECK(button.get<engine::Label>()->text() == "<icon=fast-forward> Free");
  CHECK(button.get<engine::Image>()->color() == *engine::paletteColor("action"));
}

TEST_CASE_FIXTURE(Selling, "what can't be had now says why, and comes back by itself") {
  auto& card = show<ShopItemGui>("shop-item");
  const auto now = int64_t(player->serverTime.currentTimeStamp());
  ShopItem item{.reward = {RewardType::Currency, 60, 0, 0, "Gold"}, .cost = FREE, .buy = [] {}};
  // Shows the item afresh and returns why it can't be bought, or an empty string when it can. On
  // the way it checks that "Why" is seen exactly when the price can't be pressed, and that the
  // whole card can be pressed exactly when the price can.
  auto reason = [&] {
    card.show(item);
    const engine::Object* price = card.object().find("Price");
    const bool canBuy = price->isActive() && price->get<engine::Button>()->isInteractable();
    CHECK(canBuy != card.object().find("Why")->isActive());
    CHECK(canBuy == card.get<engine::Button>()->isInteractable());
    return canBuy ? "" : card.object().find("Reason")->get<engine::Label>()->text();
  };
  CHECK(reason() == "");
  item.left = 0;
  item.availableFrom = now + 60;  // doesn't count, as none is left
  CHECK(reason() == "Claimed");
  // The same empty stock reads differently by cost: what was free has been claimed, what costs
  // gold is sold out.
  item.cost = GOLD;
  CHECK(reason() == "Sold out");
  // With two left, the time set above counts at last, and the card shows the 60 seconds until
  // then.
  item.left = 2;
  CHECK(reason() == "60s");
  // One second more than the 60 that were left. reason() isn't used for the next check because it
  // would call show() again, and the card has to notice by itself that the time has come.
  engine->step(61);
  run.wait(0.1);
  CHECK(card.object().find("Price")->isActive());
  item.lock = "Clan level 5";
  CHECK(reason() == "Clan level 5");
  CHECK(card.object().find("Price")->isActive());  // the player sees what it will cost
}

TEST_CASE_FIXTURE(Selling, "cards of a hero whom the player hasn't found are for sale, and say that he is locked") {
  auto& card = show<ShopItemGui>("shop-item");
  card.show({.reward = {RewardType::HeroCard, 2, 0, 0, "Jenn"}, .cost = GOLD, .buy = [] {}});
  auto text = [&] { return card.object().find("CardsText")->get<engine::Label>()->text(); };
  CHECK(text() == "Locked");
  CHECK(card.get<engine::Button>()->isInteractable());
  // Gives the player the hero straight in his data. The card isn't shown again, so its text has to
  // follow the change from "Locked" to a count.
  player->data.AddReward({RewardType::HeroSkin, 0, 0, 0, "Jenn"}, true);
  CHECK(text() == "0 / 1");
}

TEST_CASE_FIXTURE(Selling, "money of the game is spent after a question, other things at once") {
  const RewardDataRaw gold{RewardType::Currency, 60, 0, 0, "Gold"}, crate{RewardType::Lootbox, 1, 0, 0, "crate-gold"};
  // A null `dialog` means that the press alone must buy. Otherwise `dialog` is the window that
  // asks, and `yes` the path of the button that agrees. The two cases for GOLD differ only in the
  // reward, which decides which window asks.
  const struct {
    RewardDataRaw reward;
    Cost cost;
    const char *dialog, *yes;
  } CASES[] = {{gold, FREE, nullptr, nullptr},
               {gold, FILM, nullptr, nullptr},
               {gold, product("gold.bag"), nullptr, nullptr},
               {gold, GOLD, "ShopConfirmPurchaseDialog", "ShopConfirmPurchaseDialog/Buy"},
               {crate, GOLD, "CratePurchaseDialog", "CratePurchaseDialog/One"}};
  auto& card = show<ShopItemGui>("shop-item");
  for (const auto& each : CASES) {
    CAPTURE(each.cost.json());
    int bought = 0;
    // Each pass hands over a new `buy`, since the counter it refers to lives only as long as the
    // pass.
    card.show({.reward = each.reward, .cost = each.cost, .buy = [&] { bought++; }});
    card.press();
    // Checked before the dialog is touched: where there is a question, the press by itself mustn't
    // have bought anything.
    CHECK(bought == (each.dialog ? 0 : 1));
    if (!each.dialog) continue;
    REQUIRE(run.until(each.dialog));
    run.wait(0.5);
    CHECK(run.tap(each.yes));
    CHECK(bought == 1);
    // The dialog has to be gone before the next pass, or until() could find this one in place of
    // the new.
    menu->container().get<GUIModule>().HideAllDialogs();
    CHECK(run.gone(each.dialog));
  }
}

TEST_CASE_FIXTURE(Selling, "the question for a pack of money closes when the day ends on which it holds more") {
  // `more` is half as much again as `usual` (1300 + 650 = 1950) and carries the usual reward
  // along. `cards` carries it too, but is no currency itself, so the end of the day mustn't close
  // its question.
  const RewardDataRaw usual{RewardType::Currency, 1300, 0, 0, "Bucks"},
      more{RewardType::Currency, 1950, 0, 0, "Bucks", {usual}},
      cards{RewardType::HeroCard, 12, 0, 0, "Zoe", {usual}};  // some of these cards will become Bucks
  for (const auto& [reward, closes] : {std::pair(usual, false), {more, true}, {cards, false}}) {
    CAPTURE(reward.amount);
    publish(Events::OpenPurchase{reward, GOLD, nullptr});
    REQUIRE(run.until("ShopConfirmPurchaseDialog"));
    // The end of another kind of offer comes first and has to leave all three questions open. Only
    // then does the event for the currency follow, which closes the one for `more`.
    publish(Events::ShopTimePass{.isCrate = true});
    run.wait(1);
    CHECK(isSeen("ShopConfirmPurchaseDialog"));
    publish(Events::ShopTimePass{.isCurrencyDoubler = true});
    run.wait(1);
    CHECK(isSeen("ShopConfirmPurchaseDialog") != closes);
    menu->container().get<GUIModule>().HideAllDialogs();
    CHECK(run.gone("ShopConfirmPurchaseDialog"));
  }
}

TEST_CASE_FIXTURE(Selling, "the shop shows each calendar that runs, and says where something waits") {
  auto& section = show<ShopSectionGui>("shop-calendars");
  CHECK_FALSE(section.isThere());
  CHECK(send<Server::DebugStartSpecialOfferAction>("StarterPack", "", std::vector<RewardDataRaw>())->isSuccess());
  refresh();  // loads the new offer: the first offer unlocks the shop and its calendars
  // The first tier costs nothing, and from this the section gets its Free tag below.
  Meta::RuningCalendar gifts{.tiers = {{.cost = FREE, .rewards = {{RewardType::Currency, 60, 0, 0, "Gold"}}}}};
  gifts.tiers[0].ui.calendarName = "ID_Calendar";
  gifts.tiers[0].ui.value = Meta::RuningCalendar::EARLY_UNLOCK;
  service<Meta::CalendarsManager>().Load({.calendars = {{"gifts", {.current = gifts}}}});
  REQUIRE(section.isThere());
  CHECK(section.tag() == ShopTag::Free);
  // The section is there already when this event comes. A count of one card afterwards shows that
  // cards don't pile up with the news.
  publish(Events::LiveEventsChanged{});
  const auto cards = section.object().find("Cards")->children().size();
  CHECK(cards == 1);
  CHECK(section.object().find("Title")->get<engine::Label>()->text() == "Calendar");
  CHECK(section.object().find("Value/Text")->get<engine::Label>()->text() == "Early\nunlock");
  section.object().find("Card")->get<engine::Button>()->click();
  CHECK(waitToSee("CalendarDialog/Days/Day"));
}

TEST_CASE_FIXTURE(Selling, "an offer stays when another one is pressed that is gone") {
  publish(Events::OpenOffer{});
  run.wait(1);
  REQUIRE(isSeen("OfferDialog"));
  // No offer bears this name. The passing of time is published after it, so that a dialog which
  // had taken the name over would show itself here by closing.
  publish(Events::OpenOffer{"gone"});
  publish(Events::ShopTimePass{.isSpecialOffer = true});
  run.wait(1);
  CHECK(isSeen("OfferDialog"));
}

TEST_CASE_FIXTURE(Selling, "what was bought of an offer can't be pressed again, and the rest can") {
  const std::vector<RewardDataRaw> usual;
  CHECK(send<Server::DebugStartSpecialOfferAction>("MegaSupplies", "", usual)->isSuccess());
  refresh();
  auto& offers = service<Meta::OffersManager>();
  // A copy is changed and loaded back, so the manager takes the purchase in as it would any
  // record. Index 1 is the second part, hence the `false` in the middle of the expected list.
  Meta::OffersRaw record = offers.record();
  record.activeOffers.at(0).offers.at(1).purchased = true;
  offers.Load(record);
  publish(Events::OpenOffer{"MegaSupplies"});
  REQUIRE(waitToSee("OfferDialog/Parts"));
  std::vector<bool> canPress;
  for (const auto& part : seen("OfferDialog/Parts").children())
    canPress.push_back(part->get<engine::Button>()->isActive());
  CHECK(canPress == std::vector{true, false, true});
}

TEST_CASE_FIXTURE(Selling, "home says what kind of offer it is, and how long it stays") {
  auto& heroes = service<Meta::LegendsManager>();
  CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
  auto& offers = service<Meta::OffersManager>();
  menu->open("MainScreen");
  // The same NemesisPack names Leon, but not Sarah, whom the player has picked as his hero above.
  // A HeroBundle does name her.
  const struct {
    const char *offer, *variant, *text;
  } CASES[] = {{"NemesisPack", "Leon", "Leon's pack"},
               {"NemesisPack", "Sarah", "Limited offer"},
               {"HeroBundle", "Sarah", "Sarah's pack"},
               {"CurrencyPack", "Gold", "Sale"},
               {"HeroWeapon", "Sarah-Longshot", "Unique offer"},
               {"RankUp", "", "Limited offer"},
               {"MegaSupplies", "", "Full Cupboard"}};
  for (const auto& [offer, variant, text] : CASES) {
    CAPTURE(std::string(offer));
    const std::vector<RewardDataRaw> usual;
    CHECK(send<Server::DebugStartSpecialOfferAction>(offer, variant, usual)->isSuccess());
    refresh();
    Meta::OffersRaw one = offers.record();
    // An offer's full id is its name and variant joined, such as "NemesisPackLeon". All others are
    // dropped from the copy, including those of earlier passes, so that home has just this one
    // offer to show.
    std::erase_if(one.activeOffers, [&](const auto& each) { return each.fullId() != std::string(offer) + variant; });
    offers.Load(one);
    offers.SetSpecialOfferShown(std::string(offer) + variant);
    // until() returns as soon as the offer's card is seen: soon another card takes its place.
    REQUIRE(run.until("MainScreen/Offers/Left", 20));
    CHECK(seen("MainScreen/Offers/Caption").get<engine::Label>()->text() == text);
  }
}
