// The windows in which real money is paid.
#include <doctest/doctest.h>

#include "framework/gui/TextWithLink.h"
#include "framework/store/LocalStore.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/ShopEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/requests/DebugRequests.h"
#include "game/shop/piggy/PiggyBankManager.h"
#include "game/shop/vip/VipManager.h"
#include "playtests/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;

namespace {
// Every test below starts from this state: a hero is picked, the player owns piggy points and the
// shop has finished its setup. Each step waits for the one before.
struct Payer : HomeRun {
  Payer() {
    auto& heroes = service<Meta::LegendsManager>();
    CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
    // The points are added by a request to the server. The refresh that follows fetches the
    // player's data again, so that the bank is read with them.
    CHECK(send<Server::DebugAddRewardServerAction>(Server::RewardType::PiggyPoints, 400, "")->isSuccess());
    await(player->RefreshPlayerDayaAsync());
    auto& store = container().get<IAPModule>();
    // REQUIRE ends the test here. With a shop that isn't ready, the presses below would fail for a
    // reason that has nothing to do with them.
    REQUIRE(waitFor([&] { return store.initializationState() == IAPModule::InitState::Success; }));
  }
  // Takes the first active match in any scene, and an empty text if there is none. The path must
  // lead to an object with a label, as the label is used unchecked.
  std::string textOf(std::string_view path) {
    for (engine::Scene* scene : engine->scenes.all())
      if (engine::Object* found = scene->find(path, engine::Search::ActiveOnly))
        return found->get<engine::Label>()->text();
    return "";
  }
  void press(const std::string& button) {
    REQUIRE(waitToSee(button));
    run.wait(0.5);
    REQUIRE(run.tap(button));
  }
};
}  // namespace

TEST_CASE_FIXTURE(Payer, "the bank and the subscription open the store's sheet, and whoever leaves it pays nothing") {
  auto& bank = service<Meta::PiggyBankManager>();
  // A copy, because the bank changes with the payment and both checks below compare with the level
  // from before.
  const int level = bank.GetPiggyBank().level;
  publish(Events::OpenPiggyBank{});
  press("PiggyBankDialog/Window/Buy");
  press("StoreDialog/Window/Close");
  REQUIRE(waitToSee("StoreDialog", false));
  CHECK(bank.GetPiggyBank().level == level);
  press("PiggyBankDialog/Window/Buy");
  press("StoreDialog/Window/Pay");
  CHECK(waitToSee("PiggyBankDialog", false));
  CHECK(bank.GetPiggyBank().level == level + 1);

  auto& vip = service<Meta::VipManager>();
  publish(Events::OpenVipOffer{});
  press("VipOfferDialog/Window/Offer/Weekly/Price");
  REQUIRE(waitToSee("StoreDialog/Window/Price"));
  run.wait(0.5);
  CHECK(textOf("StoreDialog/Window/Price") == "7 days free, then 2,99 €");
  press("StoreDialog/Window/Pay");
  CHECK(waitToSee("VipOfferDialog/Window/Active/Manage"));
  CHECK(vip.haveActiveVip());

  menu->open("AccountDeletionDialog");  // whoever deletes his account may end the subscription first
  publish(Gui::SubscriptionsWanted{});  // as by the link in the dialog's text
  CHECK(waitToSee("StoreDialog"));
  CHECK(textOf("StoreDialog/Window/Price") == "2,99 €");  // only the first period is free
}

TEST_CASE_FIXTURE(Payer, "whoever pays for a pass as its season ends can soon buy the next one") {
  CHECK(send<Server::DebugSetSeasonPassTierAction>(10)->isSuccess());
  refresh();
  const auto& season = service<Meta::SeasonManager>();
  const int former = season.seasonNumber();
  publish(Events::GameFlowEnterMenu{});
  menu->open("SeasonPassScreen");
  press("SeasonPassScreen/Strip/Buy");
  press("PassOfferDialog/Window/Parts/Pass/Buy/Price");
  REQUIRE(waitToSee("StoreDialog/Window/Pay"));
  // The sheet stays open while the season ends, so the payment arrives a minute too late: with 100
  // seconds left, 160 are skipped.
  skipTime(season.secondsToEnd() + 60);
  press("StoreDialog/Window/Pay");
  REQUIRE(waitFor([&] {
    // Each look at the season first lets the game run on for a moment.
    run.wait(0.1);
    return season.seasonNumber() != former;
  }));
  untilReplied();
  CHECK_FALSE(service<Meta::SeasonPassManager>().legendaryPassActive());
}
