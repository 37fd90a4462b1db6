// The windows of events, with the real game server.
#include <doctest/doctest.h>

#include "engine/interface/Label.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/OpenLiveEvents.h"
#include "game/gui/widgets/CurrenciesGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/liveevents/ScavengerHuntManager.h"
#include "playtests/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;
using Server::Currency, Server::RewardType;

namespace {
// A player at home who has a hero, the slot for group events and 500 hero tokens. The grants reach
// the local data with refresh(), so the main screen is opened after it. The member week is bound
// before the constructor's body runs and refers to the live service, so later calls of Load() and
// refresh() show through it.
struct EventWindows : HomeRun {
  EventWindows() {
    auto& heroes = service<Meta::LegendsManager>();
    CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
    grant(RewardType::ModeSlot, 1, "GroupEvents");
    grant(RewardType::Currency, 500, "HeroTokens");
    refresh();
    menu->open("MainScreen");
    run.wait(1);
  }
  int has(Currency currency) { return player->data.wallet.Get(currency); }
  Meta::HeroOfTheWeekManager& week = service<Meta::HeroOfTheWeekManager>();
};
}  // namespace

TEST_CASE_FIXTURE(EventWindows, "hasty fingers buy a thing for tokens once, and its stock is seen to go") {
  publish(Events::OpenHeroOfTheWeekShop{});
  run.wait(1);
  // A copy from before the purchase: the checks compare it with the live deals, which lose one
  // piece.
  const auto deals = week.groups()[0].deals;
  const int last = int(deals.size()) - 1, tokens = has(Currency::HeroTokens);
  // The tile has the same index as its deal. The pointer is kept through the purchase, because the
  // text of this very tile has to change while the shop stays open.
  auto* item = &seen("HotWShopDialog/Groups").get<Tiles>()->tile(0).find("Items")->get<Tiles>()->tile(last);
  item->find("Price")->get<engine::Button>()->click();
  REQUIRE(run.until("CratePurchaseDialog"));
  run.wait(1);
  // Both taps come before the reply is awaited. The tokens must fall by one price and the stock by
  // one piece: of 3 pieces, "2 left" remain.
  for (int tap = 0; tap < 2; tap++) run.tap("CratePurchaseDialog/One");
  untilReplied();
  CHECK(has(Currency::HeroTokens) == tokens - deals[size_t(last)].item.cost.amount);
  CHECK(week.groups()[0].deals[size_t(last)].left == deals[size_t(last)].left - 1);
  CHECK(item->find("Left")->get<engine::Label>()->text() == std::to_string(deals[size_t(last)].left - 1) + " left");
}

TEST_CASE_FIXTURE(EventWindows,
                  "each hunt's tokens have a sign and a name of their own, also those that are left over") {
  const auto& hunt = service<Meta::ScavengerHuntManager>();
  std::set<std::string> signs, names;
  // Sixteen steps of two days each, 32 days in all. Days without a hunt are skipped, and the sets
  // drop repeats, so a hunt that is met twice counts once.
  for (int day = 0; day < 32; day += 2) {
    skipTime(2 * 86400);
    refresh();
    if (!hunt.haveScavengeHunt()) continue;
    // The amount is 5 each time, so two texts can differ by their sign alone.
    signs.insert(Meta::Wallet::textOf({Currency::ScavengeHuntTokens, 5}));
    names.insert(Gui::CurrenciesGui::GetName(Currency::ScavengeHuntTokens, container().get<LocalizationModule>()));
  }
  CHECK(signs.size() == 4);
  CHECK(names.size() == 4);
}

TEST_CASE_FIXTURE(EventWindows, "home's box names one event after the other") {
  std::set<std::string> names;
  for (int day = 0; day < 8; day += 2) {  // within eight days there are a tug of war, a hunt and a frenzy
    publish(Events::LiveEventsChanged{});
    // The box changes its text by itself, so it is read once a second for 20 seconds before the
    // time jumps on by two days.
    for (int i = 0; i < 20; i++) {
      run.wait(1);
      if (isSeen("MainScreen/Events/Name")) names.insert(seen("MainScreen/Events/Name").get<engine::Label>()->text());
    }
    skipTime(2 * 86400);
    refresh();
  }
  for (const std::string name : {"Hero of the week", "Tug of war", "Scavenger hunt"})
    CHECK_MESSAGE(names.contains(name), name);
  // The frenzy shows its discount in place of a name. The first character is a real minus sign,
  // not a hyphen, and a hyphen here would never match.
  CHECK(
      std::ranges::any_of(names, [](const std::string& name) { return name.starts_with("−") && name.ends_with("%"); }));
}

TEST_CASE_FIXTURE(EventWindows, "an event opens once by itself, and its windows close when it ends") {
  CHECK(isSeen("MainScreen/Events"));
  publish(Events::GameFlowEnterMenu{});
  // Up to three windows are given two seconds each, and Back closes those of other events. The
  // loop ends early once the wanted one is seen.
  for (int events = 0; events < 3 && !isSeen("HotWDialog"); events++) {  // another event's window may open first
    run.wait(2);
    if (!isSeen("HotWDialog")) run.key(engine::Key::Back);
  }
  REQUIRE(waitToSee("HotWDialog"));
  CHECK_FALSE(week.needPopUp());
  REQUIRE(run.tap("HotWDialog/Rules"));
  run.wait(1);
  CHECK(isSeen("ToWRulesDialog"));
  week.Load({.endTime = 1});  // as if it had ended long ago
  // The rules lie on top of the event's window. Both have to go, though the event ended under the
  // lower one.
  CHECK(waitToSee("ToWRulesDialog", false));
  CHECK(waitToSee("HotWDialog", false));
  untilReplied();
  CHECK(week.haveActive());  // the next event has begun
}

TEST_CASE_FIXTURE(EventWindows, "a ladder may be scrolled in the moment in which its event ends") {
  publish(Events::OpenHeroOfTheWeek{});
  run.wait(1);
  const auto& rows = *seen("HotWDialog/Track").get<engine::RowList>();
  // The list has no row object for a place outside the view, so rowAt(0) is null until one scrolls
  // to the top.
  REQUIRE(!rows.rowAt(0));  // the highest tier lies above what is seen
  week.Load({.endTime = 1});
  seen("HotWDialog/View").get<engine::ScrollView>()->setPosition({0, 1});
  // About two frames: enough for the list to create the top row, but too short for the window to
  // have gone. The row then exists without a tier to show, and must be inactive.
  run.wait(0.03);
  REQUIRE(rows.rowAt(0));
  CHECK_FALSE(rows.rowAt(0)->isActive());
}
