// Real money: whatever happens between paying and getting, the player has his goods once.
#include <doctest/doctest.h>

#include "engine/core/Random.h"
#include "framework/store/IAPModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/XpPoolManager.h"
#include "game/requests/DebugRequests.h"
#include "game/shop/ShopManager.h"
#include "game/shop/piggy/PiggyBankManager.h"
#include "game/shop/vip/VipManager.h"
#include "outside/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;
using Server::Currency, Server::RewardType;

namespace {
struct Payer : HomeRun {
  // The listener comes first, so that it is there for the errors of the requests that follow. A
  // test begins only when the store is ready to sell.
  Payer() {
    listen();
    auto& heroes = service<Meta::LegendsManager>();
    CHECK(await(heroes.PickStartHero(*heroes.GetPlayerLegend("Sarah"))));
    refresh();
    REQUIRE(isOpen());
  }
  void listen() {
    container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
        &*player, [](const ServerError& error) { error.Cancel(); });
  }
  bool isOpen() {
    auto& store = container().get<IAPModule>();
    return waitFor([&] { return store.initializationState() == IAPModule::InitState::Success; });
  }
  // The program has ended, and begins again on the same device.
  void startAnew() {
    // The order matters: errors are listened to again in the new run, the store has to be ready,
    // and settle lets running requests finish, so that gold() is read only after late goods have
    // come in.
    restart();
    enterHome();
    listen();
    REQUIRE(isOpen());
    settle();
  }
  void refresh() { await(player->RefreshPlayerDayaAsync()); }
  void settle() {
    // A request may not have begun yet; without this pause isProcessing could be false too early
    // and the wait would end at once.
    run.wait(0.3);
    REQUIRE(waitFor([&] {
      run.wait(0.05);
      return !container().get<ServerModule>().isProcessing();
    }));
  }
  int gold() { return player->data.wallet.Get(Currency::Gold); }
  // The purchase waits for an answer to the store's sheet, so a test starts the task, presses a
  // button and only then awaits it.
  engine::Task<bool> buy() { return service<Meta::ShopManager>().TryBuyCurrency("GoldPile"); }
  void press(const char* part) {
    REQUIRE(waitToSee("StoreDialog"));
    run.wait(0.4);
    REQUIRE(run.tap(std::string("StoreDialog/") + part));
  }
  static constexpr int PILE = 500;
};
}  // namespace

TEST_CASE_FIXTURE(Payer, "who pays has his Gold, who leaves the store's sheet pays nothing") {
  const int before = gold();
  // Closing comes first and must change nothing; paying then adds 500 once. With 100 Gold before,
  // the checks want 100 and then 600. The check after refresh compares with what the server knows.
  for (const char* pressed : {"Close", "Pay"}) {
    auto bought = buy();
    press(pressed);
    const bool isPaid = std::string(pressed) == "Pay";
    CHECK(await(bought) == isPaid);
    CHECK(gold() == before + (isPaid ? PILE : 0));
    refresh();
    CHECK(gold() == before + (isPaid ? PILE : 0));
  }
  CHECK(service<Meta::ShopManager>().record().GetEstimateSpend() > 2);  // dollars
  startAnew();
  CHECK(gold() == before + PILE);
}

// The store has taken the money; the request, its answer or the store's own answer is lost, and the program with it.
TEST_CASE_FIXTURE(Payer, "a program that ends between paying and getting leaves the player with his goods once") {
  // Grows over all six rounds, since the same player goes on. Five of them are paid, so he ends
  // with 2500 more than he had.
  int expected = gold();
  for (const char* lost : {"purchaseCurrency", "store/confirm", "store/buy"})
    for (Fault::Kind kind : {Fault::CutBefore, Fault::CutAfter}) {
      CAPTURE(std::string(lost));
      CAPTURE(int(kind));
      bool isLost = false;
      own->setFaults([&](const std::string& id) {
        // Only the named request is cut, and isLost tells that it came to that. The function
        // refers to variables of this round, so it has to be removed before the round ends.
        if (id != lost) return Fault{};
        isLost = true;
        return Fault{kind};
      });
      (void)buy();
      press("Pay");
      REQUIRE(waitFor([&] { return isLost; }));
      step();
      own->setFaults({});
      startAnew();
      // Money is taken unless the purchase itself was cut before it reached the store.
      const bool wasPaid = std::string(lost) != "store/buy" || kind == Fault::CutAfter;
      expected += wasPaid ? PILE : 0;
      CHECK(gold() == expected);
      refresh();
      CHECK(gold() == expected);
      // A second restart shows whether the goods are delivered again.
      startAnew();
      CHECK(gold() == expected);
    }
}

TEST_CASE_FIXTURE(Payer, "battles fill the bank, and money opens it") {
  auto& bank = service<Meta::PiggyBankManager>();
  CHECK(bank.CanShowPiggyBank());
  CHECK_FALSE(bank.CanOpenPiggyBank());
  // A bank that can't be opened yet can't be bought either: no sheet has to be answered, and the
  // task ends with false.
  CHECK_FALSE(await(bank.PurchasePiggyBank()));
  CHECK(send<Server::DebugAddRewardServerAction>(RewardType::PiggyPoints, 400, "")->isSuccess());
  refresh();
  REQUIRE(bank.CanOpenPiggyBank());
  const int before = gold(), level = bank.GetPiggyBank().level;
  publish(Events::OpenPiggyBank{});
  REQUIRE(waitToSee("PiggyBankDialog/Window/Buy"));
  run.wait(0.5);
  REQUIRE(run.tap("PiggyBankDialog/Window/Buy"));
  press("Pay");
  REQUIRE(waitFor([&] {
    run.wait(0.05);
    return bank.GetPiggyBank().level == level + 1;
  }));
  CHECK(gold() > before);
  CHECK_FALSE(bank.GetPiggyBank().isFull());
}

TEST_CASE_FIXTURE(Payer, "a subscription brings more until it ends, and goes on by itself until the player ends it") {
  auto& vip = service<Meta::VipManager>();
  auto& pool = service<Meta::XpPoolManager>();
  constexpr int DAY = 86400;
  const int usual = pool.maxXp();
  CHECK(vip.CanOfferTrial());
  auto bought = vip.Purchase(vip.weeklyVipIap());
  press("Pay");
  CHECK(await(bought));
  CHECK(vip.haveActiveVip());
  CHECK_FALSE(vip.CanOfferTrial());
  CHECK(pool.maxXp() > usual);

  const auto skip = [&](int days) {
    own->skipTime(days * DAY);
    refresh();
    settle();
  };
  // Eight days outlast a week, so after this skip he is a VIP only through renewal; after the
  // second one, with the subscription ended, he no longer is.
  skip(8);
  CHECK(vip.haveActiveVip());  // renewed
  vip.ManageSubscription();
  press("Pay");  // ends it
  settle();
  CHECK(vip.haveActiveVip());  // what is paid stays his
  skip(8);
  CHECK_FALSE(vip.haveActiveVip());
  CHECK(pool.maxXp() == usual);
}
