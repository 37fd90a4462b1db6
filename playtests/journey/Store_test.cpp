// Real money: whatever happens between paying and getting, the player has his goods once.
#include <doctest/doctest.h>

#include <atomic>
#include <filesystem>

#include "engine/core/Device.h"
#include "engine/core/Random.h"
#include "framework/accounts/Authentication.h"
#include "framework/gui/GenericDialog.h"
#include "framework/store/LocalStore.h"
#include "framework/store/StoreRecords.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/progression/XpPoolManager.h"
#include "game/requests/PlayerDataRequest.h"
#include "game/requests/ShopRequests.h"
#include "game/shop/PassSeller.h"
#include "game/shop/ShopManager.h"
#include "game/shop/offers/OffersManager.h"
#include "game/shop/piggy/PiggyBankManager.h"
#include "game/shop/vip/VipManager.h"
#include "game/social/InboxManager.h"
#include "playtests/journey/HomeServices.h"

using namespace Corvane::Core;
using namespace QV;
using Server::Currency, Server::RewardType;

namespace {
struct Payer : HomeServices {
  static constexpr int PILE = 500;
  Payer() { open(); }
  void open() {
    bus().GetEvent<ShowStoreSheet>().Subscribe(&*player, [this](auto&) {
      if (!std::exchange(staysOpen, false)) container().get<LocalStore>().finish(std::exchange(isSure, true));
    });
    auto& store = container().get<IAPModule>();
    REQUIRE(waitFor([&] { return store.initializationState() == IAPModule::InitState::Success; }));
    REQUIRE(waitFor([&] { return hasAll(); }));  // waits for what was paid for in an earlier run
    settle();
  }
  // The program has ended, and begins again on the same device. From now on no request is lost.
  void startAnew() {
    restart();
    own->setFaults({});
    enterHome();
    open();
  }
  engine::Task<bool> buy() { return service<Meta::ShopManager>().TryBuyCurrency("GoldPile"); }
  int gold() { return has(Currency::Gold); }
  size_t payments() { return service<Meta::ShopManager>().record().spendData.size(); }
  bool hasAll() {  // whether the player has all that he paid for
    return std::ranges::all_of(container().get<IAPModule>().purchases(), &StoreOrder::confirmed);
  }
  std::string askStore(const std::string& operation, const std::string& what = R"("ids": [])") {
    const std::string secret = container().get<PersistenceModule>().Load<StoreUser>().secret;
    const std::string body = R"({"secret": ")" + secret + R"(", )" + what + "}";
    return await(httpPost({.url = own->url() + "/store/" + operation, .body = body, .timeOut = 10})).body;
  }
  std::string ask(const std::string& request, const std::string& form) {  // as another phone asks the game server
    const std::string version = engine::Device::get().appVersion;
    return await(httpPost({.url = own->url() + "/1-0-0/" + request,
                           .body = "clientVersion=" + version + "&" + form,
                           .timeOut = 10}))
        .body;
  }
  bool isStoreWaiting() {  // the store hasn't heard yet that the player has what he paid for
    return askStore("orders").find(R"("confirmed":false)") != std::string::npos;
  }
  // The connection breaks while this request is under way, and again whenever it is tried.
  template <class Deed> void lose(const std::string& request, Deed deed, Fault::Kind kind = Fault::CutBefore) {
    const auto isLost = std::make_shared<std::atomic<bool>>(false);
    own->setFaults([=](const std::string& id) {
      if (id != request) return Fault{};
      *isLost = true;
      return Fault{kind};
    });
    deed();
    REQUIRE(waitFor([&] { return bool(*isLost); }));
  }
  void skip(int days) {
    constexpr int DAY = 86400;
    own->skipTime(days * DAY);
    refresh();
    settle();
  }

  bool isSure = true;      // what he says to the store's next question
  bool staysOpen = false;  // he doesn't answer that question yet
};
}  // namespace

TEST_CASE_FIXTURE(Payer, "whoever pays has his Gold, whoever leaves the store's sheet pays nothing") {
  const int before = gold();
  isSure = false;
  CHECK_FALSE(await(buy()));
  CHECK(gold() == before);
  CHECK(await(buy()));
  CHECK(gold() == before + PILE);
  CHECK(payments() == 1);
  startAnew();
  CHECK(gold() == before + PILE);
}

TEST_CASE_FIXTURE(Payer, "a request or an answer that is lost with the program doesn't cost the player his goods") {
  int expected = gold();
  for (const char* lost : {"purchaseCurrency", "store/confirm", "store/buy"})
    for (const auto kind : {Fault::CutBefore, Fault::CutAfter}) {
      CAPTURE(std::string(lost));
      CAPTURE(int(kind));
      lose(
          lost, [&] { (void)buy(); }, kind);
      step();
      startAnew();
      const bool wasPaid = std::string(lost) != "store/buy" || kind == Fault::CutAfter;
      expected += wasPaid ? PILE : 0;
      CHECK(gold() == expected);
      refresh();
      CHECK(gold() == expected);
    }
}

TEST_CASE_FIXTURE(Payer, "a payment that is known only later brings its goods once, with the next download") {
  const int before = gold();
  own->setFaults([](const std::string& id) {
    return id == "store/buy" || id == "store/orders" ? Fault{Fault::CutAfter} : Fault{};
  });
  CHECK_FALSE(await(buy()));
  own->setFaults({});
  CHECK(gold() == before);
  for (int again = 0; again < 2; again++) {
    refresh();
    CHECK(waitFor([&] { return gold() == before + PILE && hasAll(); }));
  }
  CHECK(payments() == 1);
}

TEST_CASE_FIXTURE(Payer,
                  "whoever may have paid reads so, and buys nothing else until the store can say whether he has") {
  std::string told;
  bus().GetEvent<Gui::GenericDialogData>().Subscribe(&*player, [&](auto& dialog) { told = dialog.descriptionText; });
  int expected = gold();
  for (const auto kind : {Fault::CutBefore, Fault::CutAfter}) {
    CAPTURE(int(kind));
    own->setFaults([=](const std::string& id) { return Fault{id.starts_with("store/") ? kind : Fault::None}; });
    CHECK_FALSE(await(buy()));
    CHECK(told == "ID_IAPUnclear");
    CHECK_FALSE(await(service<Meta::PassSeller>().TryBuyLegendaryPass(false)));
    CHECK(told == "ID_IAPPurchesingSomething");
    own->setFaults({});
    REQUIRE(waitFor([&] { return !container().get<IAPModule>().isBuyingInApp() && hasAll(); }));
    settle();
    expected += kind == Fault::CutAfter ? PILE : 0;
    CHECK(gold() == expected);
  }
  lose("store/buy", [&] { CHECK_FALSE(await(buy())); });
  CHECK(told == "ID_IAPUnclear");  // the store may still be at work on his order
}

TEST_CASE_FIXTURE(Payer, "whoever pays a store that is slower than the game waits isn't told that he wasn't charged") {
  constexpr int SLOW = 500;  // milliseconds
  std::string told;
  bus().GetEvent<Gui::GenericDialogData>().Subscribe(&*player, [&](auto& dialog) { told = dialog.descriptionText; });
  const int before = gold();
  own->setFaults([](const std::string& id) { return Fault{.delay = id == "store/buy" ? SLOW : 0}; });
  auto& store = container().get<LocalStore>();
  const double patience = std::exchange(store.timeOut, 0.1);
  CHECK_FALSE(await(buy()));
  store.timeOut = patience;  // the store answers the next requests in time
  CHECK(told == "ID_IAPUnclear");
  CHECK_FALSE(await(service<Meta::PassSeller>().TryBuyLegendaryPass(false)));
  CHECK(told == "ID_IAPPurchesingSomething");
  CHECK(waitFor([&] { return gold() == before + PILE && hasAll(); }));
  CHECK(payments() == 1);
}

TEST_CASE_FIXTURE(Payer, "nothing else is sold while what he has paid for is on its way from the game server") {
  constexpr int SLOW = 1000;  // milliseconds
  lose("purchasePass", [&] { (void)service<Meta::PassSeller>().TryBuyLegendaryPass(false); });
  restart();
  own->setFaults([](const std::string& id) { return Fault{.delay = id == "purchasePass" ? SLOW : 0}; });
  enterHome();
  int sheets = 0;
  bus().GetEvent<ShowStoreSheet>().Subscribe(&*player, [&](auto&) {
    sheets++;
    container().get<LocalStore>().finish(false);
  });
  auto& store = container().get<IAPModule>();
  REQUIRE(waitFor([&] { return store.initializationState() == IAPModule::InitState::Success; }));
  const auto buyTiers = [this] { return await(service<Meta::PassSeller>().TryBuyLegendaryPass(true)); };
  CHECK_FALSE(buyTiers());
  CHECK(sheets == 0);
  CHECK(waitFor([&] { return buyTiers() || sheets > 0; }));
  CHECK(hasAll());
}

TEST_CASE_FIXTURE(Payer, "nobody waits for the store to hear that he has his goods, but whoever buys the same again") {
  constexpr int SLOW = 500;  // milliseconds
  const int before = gold();
  own->setFaults([](const std::string& id) { return Fault{.delay = id == "store/confirm" ? SLOW : 0}; });
  CHECK(await(buy()));
  CHECK(isStoreWaiting());
  CHECK(await(service<Meta::PassSeller>().TryBuyLegendaryPass(false)));
  CHECK(isStoreWaiting());
  CHECK(await(buy()));
  CHECK(gold() == before + 2 * PILE);
  CHECK(waitFor([&] { return !isStoreWaiting(); }));
  CHECK(payments() == 3);
}

TEST_CASE_FIXTURE(Payer,
                  "whoever's line breaks while the store is at work pays for one pass, also with an older order open") {
  auto& seller = service<Meta::PassSeller>();
  askStore("buy", R"("product": "offer.hero.nobody")");  // an old order, whose goods can't be given any more
  int sheets = 0;
  bus().GetEvent<ShowStoreSheet>().Subscribe(&*player, [&](auto&) { sheets++; });
  lose("store/buy", [&] { CHECK_FALSE(await(seller.TryBuyLegendaryPass(false))); });
  CHECK_FALSE(await(seller.TryBuyLegendaryPass(true)));
  CHECK(sheets == 1);
  own->setFaults({});
  askStore("buy", R"("product": "pass.base")");  // makes the purchase, as if the lost request had reached the store
  refresh();
  CHECK(waitFor([&] { return service<Meta::SeasonPassManager>().legendaryPassActive(); }));
  CHECK(payments() == 1);
}

TEST_CASE_FIXTURE(Payer,
                  "while a payment is unclear, the store is asked for it every few seconds, however much comes") {
  std::atomic<int> asked = 0;
  own->setFaults([&](const std::string& id) {
    asked += id == "store/orders";
    return Fault{id.starts_with("store/") ? Fault::CutBefore : Fault::None};
  });
  CHECK_FALSE(await(buy()));
  for (int again = 0; again < 8; again++) refresh();
  asked = 0;
  wait(30);
  CHECK(asked > 0);
  CHECK(asked <= 15);
  own->setFaults({});
}

TEST_CASE_FIXTURE(Payer,
                  "whoever buys the same twice has it twice, also if the store hasn't heard that he has the first") {
  const int before = gold();
  lose("store/confirm", [&] { CHECK(await(buy())); });
  own->setFaults({});
  CHECK(await(buy()));
  CHECK(gold() == before + 2 * PILE);
  CHECK(payments() == 2);
}

TEST_CASE_FIXTURE(Payer,
                  "an order that the server refuses is told of once at each start, without a word to the player") {
  CHECK(await(service<Meta::PassSeller>().TryBuyLegendaryPass(false)));
  REQUIRE(waitFor([&] { return !isStoreWaiting(); }));
  askStore("buy", R"("product": "pass.base")");  // a second payment for the pass that he has: the server will refuse it
  restart();
  std::atomic<int> tried = 0, logins = 0;
  own->setFaults([&](const std::string& id) {
    tried += id == "purchasePass";
    logins += id == "login";
    return Fault{};
  });
  enterHome();
  REQUIRE(waitFor([&] { return tried == 1; }));
  for (int again = 0; again < 3; again++) {
    refresh();
    settle();
  }
  own->setFaults({});
  CHECK(tried == 1);
  CHECK(logins == 0);
}

TEST_CASE_FIXTURE(Payer,
                  "whoever has just paid for what the server doesn't give any more reads so, and pays for it once") {
  CHECK(await(service<Meta::PassSeller>().TryBuyLegendaryPass(false)));
  std::vector<std::string> told;
  bus().GetEvent<Gui::GenericDialogData>().Subscribe(&*player,
                                                     [&](auto& dialog) { told.push_back(dialog.descriptionText); });
  service<Meta::SeasonPassManager>().Load({});  // as if he had bought the pass on another phone
  for (int again = 0; again < 2; again++) CHECK_FALSE(await(service<Meta::PassSeller>().TryBuyLegendaryPass(false)));
  CHECK(told == std::vector<std::string>(2, "ID_ShopErrorItemUnavailable"));
  const auto isOpen = [](const StoreOrder& order) { return !order.confirmed; };
  CHECK(std::ranges::count_if(container().get<IAPModule>().purchases(), isOpen) == 1);
}

TEST_CASE_FIXTURE(Payer, "a program that ends at any moment leaves the player with his goods once") {
  constexpr int ENDS = 12;
  constexpr float LONGEST = 0.6f;  // seconds that a purchase takes
  engine::Random::setSeed(7);
  const int before = gold();
  for (int i = 0; i < ENDS; i++) {
    (void)buy();
    wait(engine::Random::between(0.f, LONGEST));
    startAnew();
    CHECK(hasAll());
    CHECK(gold() == before + PILE * int(payments()));
  }
  CHECK(payments() > 0);
}

TEST_CASE_FIXTURE(Payer, "battles fill the bank, and money opens it, also when its time is over meanwhile") {
  auto& bank = service<Meta::PiggyBankManager>();
  CHECK(bank.CanShowPiggyBank());
  CHECK_FALSE(bank.CanOpenPiggyBank());
  CHECK_FALSE(await(bank.PurchasePiggyBank()));
  give(RewardType::PiggyPoints, 4000, "");
  refresh();
  REQUIRE(bank.CanOpenPiggyBank());
  const int before = gold(), level = bank.GetPiggyBank().level;
  CHECK(await(bank.PurchasePiggyBank()));
  const int inside = gold() - before;
  CHECK(inside > 0);
  CHECK(bank.GetPiggyBank().level == level + 1);
  CHECK_FALSE(bank.GetPiggyBank().isFull());

  give(RewardType::PiggyPoints, 4000, "");
  refresh();
  auto& store = container().get<IAPModule>();
  REQUIRE(waitFor([&] { return store.GetProductInformation(bank.GetPiggyBank().cost.inappId); }));
  lose("purchasePiggy", [&] { (void)bank.PurchasePiggyBank(); });
  own->skipTime(30 * 86400);
  startAnew();
  CHECK(gold() > before + inside);
  CHECK(hasAll());
}

TEST_CASE_FIXTURE(Payer, "an order whose offer is gone by now ends, as the player has what he paid for") {
  const auto offer = [&] { return service<Meta::OffersManager>().GetOffer("StarterPack"); };
  CHECK(
      send<Server::DebugStartSpecialOfferAction>("StarterPack", "", std::vector<Server::RewardDataRaw>())->isSuccess());
  refresh();
  REQUIRE(waitFor([&] { return container().get<IAPModule>().GetProductInformation("offer.starter"); }));
  lose("store/confirm", [&] { (void)service<Meta::OffersManager>().TryBuyOffer(*offer()); });
  const int has = gold();
  startAnew();  // waits until no order is open
  CHECK_FALSE(offer());
  CHECK(gold() == has);
  CHECK(payments() == 1);
}

TEST_CASE_FIXTURE(Payer, "whoever paid an offer's full price has it, also when it is on sale by then") {
  auto& store = container().get<IAPModule>();
  const auto offer = [&] { return service<Meta::OffersManager>().GetOffer("NemesisPackZoe"); };
  const auto begin = [&] {
    CHECK(send<Server::DebugStartSpecialOfferAction>("NemesisPack", "Zoe", std::vector<Server::RewardDataRaw>())
              ->isSuccess());
    refresh();
    REQUIRE(offer());
    REQUIRE(waitFor([&] { return store.GetProductInformation(offer()->GetCost().inappId); }));
  };
  begin();
  CHECK_FALSE(offer()->IsInSale());
  lose("purchaseOffer", [&] { (void)service<Meta::OffersManager>().TryBuyOffer(*offer()); });
  begin();
  CHECK(offer()->IsInSale());
  startAnew();
  CHECK(hasAll());
  CHECK(service<Meta::LegendsManager>().GetPlayerLegend("Zoe")->isFound());
  CHECK_FALSE(offer());
}

TEST_CASE_FIXTURE(Payer, "whoever has paid for an offer has it, also if it is long over when he comes back") {
  auto& offers = service<Meta::OffersManager>();
  REQUIRE(
      send<Server::DebugStartSpecialOfferAction>("StarterPack", "", std::vector<Server::RewardDataRaw>())->isSuccess());
  refresh();
  offers.SetSpecialOfferShown("StarterPack");  // from now on its time runs
  REQUIRE(waitFor([&] { return container().get<IAPModule>().GetProductInformation("offer.starter"); }));
  lose("purchaseOffer", [&] { (void)offers.TryBuyOffer(*offers.GetOffer("StarterPack")); });
  own->skipTime(90 * 86400);
  startAnew();
  CHECK(service<Meta::LegendsManager>().GetPlayerLegend("Lily")->isFound());
  CHECK(payments() == 1);
}

TEST_CASE_FIXTURE(Payer, "whoever has just bought a hero isn't asked at once to buy more of him") {
  auto& offers = service<Meta::OffersManager>();
  REQUIRE(send<Server::DebugStartSpecialOfferAction>("NemesisPack", "Zoe", std::vector<Server::RewardDataRaw>())
              ->isSuccess());
  refresh();
  REQUIRE(waitFor([&] {
    return container().get<IAPModule>().GetProductInformation(offers.GetOffer("NemesisPackZoe")->GetCost().inappId);
  }));
  CHECK(service<Meta::ShopManager>().HasFirstPurchaseBonus());
  CHECK(await(offers.TryBuyOffer(*offers.GetOffer("NemesisPackZoe"))));
  CHECK_FALSE(service<Meta::ShopManager>().HasFirstPurchaseBonus());
  settle();
  CHECK(service<Meta::LegendsManager>().GetPlayerLegend("Zoe")->isFound());
  CHECK_FALSE(offers.GetOffer("HeroBundleZoe"));
}

TEST_CASE_FIXTURE(Payer, "an offer's time runs from its first look on, however often it is seen") {
  REQUIRE(
      send<Server::DebugStartSpecialOfferAction>("StarterPack", "", std::vector<Server::RewardDataRaw>())->isSuccess());
  const auto seen = [this](int64_t end) {
    container().get<ServerModule>().BufferAction(
        Server::ShopItemShownCommand::CreateForSpecialOffer("StarterPack", end));
    refresh();
    return service<Meta::OffersManager>().GetOffer("StarterPack")->offer().expireTimestamp;
  };
  constexpr int64_t HOUR = 3600;
  const auto now = int64_t(player->serverTime.currentTimeStamp());
  CHECK(seen(now + 10 * HOUR) == now + 10 * HOUR);
  CHECK(seen(now + 72 * HOUR) == now + 10 * HOUR);
}

TEST_CASE_FIXTURE(Payer, "the pass is bought by itself, and its tiers later, each once") {
  auto& seller = service<Meta::PassSeller>();
  auto& pass = service<Meta::SeasonPassManager>();
  const int tier = pass.currentTier();
  CHECK(await(seller.TryBuyLegendaryPass(false)));
  CHECK(pass.legendaryPassActive());
  CHECK(pass.currentTier() == tier);
  CHECK_FALSE(await(seller.TryBuyLegendaryPass(false)));
  CHECK(await(seller.TryBuyLegendaryPass(true)));
  CHECK(pass.legendaryPassPlusActive());
  CHECK(pass.currentTier() == tier + pass.tiersInLegendaryPassBundle());
  CHECK_FALSE(seller.canBuy(true));
  refresh();
  CHECK(pass.currentTier() == tier + pass.tiersInLegendaryPassBundle());
  CHECK(payments() == 2);
}

TEST_CASE_FIXTURE(Payer, "whoever pays for a pass after its season has the one that he saw, and not the next one") {
  auto& seller = service<Meta::PassSeller>();
  const auto buyLate = [&](bool hasPass) {  // true: he buys its extra tiers
    if (hasPass) CHECK(await(seller.TryBuyLegendaryPass(false)));
    constexpr int untilNext = 3600;  // seconds
    own->skipTime(service<Meta::SeasonManager>().secondsToEnd() + 60 - untilNext);
    refresh();
    SUBCASE("with the store's sheet left open, while his data are loaded anew") {
      staysOpen = true;
      const engine::Task<bool> purchase = seller.TryBuyLegendaryPass(hasPass);
      wait(0.1);
      own->skipTime(untilNext);
      refresh();
      container().get<LocalStore>().finish(true);
      CHECK(await(purchase));
      CHECK(player->isRefreshPlanned());  // the game has taken the present pass for the one that was bought
    }
    SUBCASE("with the store's sheet left open, while he plays on another phone") {
      staysOpen = true;
      const engine::Task<bool> purchase = seller.TryBuyLegendaryPass(hasPass);
      wait(0.1);
      const std::string proof = await(container().get<Authentication>().primaryAccount().GetLoginToken());
      const std::string session = ask("login", "firebaseToken=" + proof);
      own->skipTime(untilNext);
      const size_t token = session.find(R"("token":")") + 9;
      ask("getplayerdata", "token=" + session.substr(token, session.find('"', token) - token));
      container().get<LocalStore>().finish(true);
      CHECK_FALSE(await(purchase));  // this phone has to log in again
      CHECK(waitFor([&] { return payments() == (hasPass ? 2 : 1) && hasAll(); }));
    }
    SUBCASE("with the store's sheet opened after he has played on another phone") {
      staysOpen = true;
      ask("login", "firebaseToken=" + await(container().get<Authentication>().primaryAccount().GetLoginToken()));
      const engine::Task<bool> purchase = seller.TryBuyLegendaryPass(hasPass);
      wait(1);  // this phone logs in again
      settle();
      own->skipTime(untilNext);
      refresh();
      container().get<LocalStore>().finish(true);
      CHECK(await(purchase));
    }
    SUBCASE("with an approval on the next day") {
      const std::string phone = engine::Device::get().dataFolder, other = phone + "-other";
      std::filesystem::copy(phone, other, std::filesystem::copy_options::recursive);
      lose("store/buy", [&] { CHECK_FALSE(await(seller.TryBuyLegendaryPass(hasPass))); });
      own->skipTime(untilNext + 86400);
      own->setFaults({});
      askStore("buy", hasPass ? R"("product": "pass.bundle")" : R"("product": "pass.base")");
      SUBCASE("in another run of the game") {}
      SUBCASE("on another phone, which has never shown the store's sheet") { engine::Device::get().dataFolder = other; }
      startAnew();
    }
    SUBCASE("with a program that ended before the server heard of it") {
      lose("purchasePass", [&] { (void)seller.TryBuyLegendaryPass(hasPass); });
      own->skipTime(28 * 86400);
      startAnew();
    }
    CHECK(payments() == (hasPass ? 2 : 1));
  };
  CHECK(send<Server::DebugSetSeasonPassTierAction>(4)->isSuccess());
  const auto tiers = service<Meta::SeasonManager>().rawData().seasonPassData;
  std::string wanted;
  SUBCASE("the pass") {
    wanted = jsonText(*tiers.at(1).legendaryReward);
    buyLate(false);
  }
  SUBCASE("its extra tiers") {
    wanted = jsonText(*tiers.at(10).legendaryReward);
    buyLate(true);
  }
  refresh();
  service<Meta::InboxManager>().GetAllMessages();
  settle();
  std::string letters;
  for (const auto& letter : service<Meta::InboxManager>().allMessages()) letters += jsonText(letter->rewards);
  CHECK(letters.find(wanted) != letters.npos);
  CHECK_FALSE(service<Meta::SeasonPassManager>().legendaryPassActive());
  CHECK(service<Meta::SeasonPassManager>().currentTier() == 0);
  CHECK(hasAll());
}

TEST_CASE_FIXTURE(Payer,
                  "whoever closed the store's sheet in one season and pays in the next has the pass of the next") {
  CHECK(send<Server::DebugSetSeasonPassTierAction>(4)->isSuccess());
  isSure = false;
  CHECK_FALSE(await(service<Meta::PassSeller>().TryBuyLegendaryPass(false)));
  own->skipTime(service<Meta::SeasonManager>().secondsToEnd() + 60);
  refresh();
  CHECK(await(service<Meta::PassSeller>().TryBuyLegendaryPass(false)));
  refresh();
  CHECK(service<Meta::SeasonPassManager>().legendaryPassActive());
}

// The payment may be for the pass of a season that has ended since. So the client doesn't guess what the payment has
// changed, but downloads the player's data.
TEST_CASE_FIXTURE(Payer, "what was paid for in an earlier run is shown as the server has it") {
  for (const bool isPaid : {false, true}) {
    CAPTURE(isPaid);
    if (isPaid)
      lose(
          "purchasePass", [&] { (void)service<Meta::PassSeller>().TryBuyLegendaryPass(false); }, Fault::CutAfter);
    startAnew();
    int downloads = 0;
    bus().GetEvent<Server::PlayerDataRefresh>().Subscribe(&*player, [&](auto& event) { downloads += event.started; });
    const auto loads = [&] {
      await(player->RefreshPlayerDataIfNeeded());
      return downloads > 0;
    };
    // If he has paid, the data are loaded once the store knows that he has the pass.
    CHECK((isPaid ? waitFor(loads) : loads()) == isPaid);
  }
}

TEST_CASE_FIXTURE(Payer, "a tier that Gold buys while the season ends brings what its window showed, by letter") {
  const auto buyTier = [this] { CHECK(service<Meta::SeasonPassManager>().BuyNextTier()); };
  const int untilNext = service<Meta::SeasonManager>().secondsToEnd() + 60;
  SUBCASE("just after the end") {
    own->skipTime(untilNext);
    buyTier();
    refresh();
  }
  SUBCASE("with a program that ended before the server heard of it") {
    buyTier();
    module->onAppQuit();
    own->skipTime(untilNext);
    startAnew();
  }
  CHECK(service<Meta::SeasonPassManager>().currentTier() == 0);
  const auto& letters = service<Meta::InboxManager>().allMessages();
  const auto owed = std::ranges::find(letters, "ID_OwedLetter", [](auto& letter) { return letter->title; });
  REQUIRE(owed != letters.end());
  const auto& firstTier = service<Meta::SeasonManager>().rawData().seasonPassData.front();
  CHECK(jsonText((*owed)->rewards) == jsonText(std::vector{*firstTier.reward}));
}

TEST_CASE_FIXTURE(Payer, "a subscription brings more until it ends, and goes on by itself until the player ends it") {
  auto& vip = service<Meta::VipManager>();
  auto& pool = service<Meta::XpPoolManager>();
  const int usual = pool.maxXp();
  CHECK(vip.CanOfferTrial());
  CHECK(await(vip.Purchase(vip.weeklyVipIap())));
  CHECK(vip.haveActiveVip());
  CHECK_FALSE(vip.CanOfferTrial());
  CHECK(pool.maxXp() > usual);
  CHECK(payments() == 0);  // the subscription began with a free period

  skip(8);
  CHECK(vip.haveActiveVip());  // the subscription was renewed
  std::atomic<bool> isTold = false;
  own->setFaults([&](const std::string& id) {
    if (id == "store/end") isTold = true;
    return Fault{};
  });
  vip.ManageSubscription();  // he ends the subscription
  REQUIRE(waitFor([&] { return bool(isTold); }));
  settle();
  own->setFaults({});
  CHECK(vip.haveActiveVip());  // he keeps VIP for the time that he paid for
  skip(8);
  CHECK_FALSE(vip.haveActiveVip());
  CHECK(pool.maxXp() == usual);

  const auto now = int64_t(player->serverTime.currentTimeStamp());
  vip.Load({.subscription = Meta::VipDataRaw::Subscription{now + 1, "vip"}});
  CHECK(vip.haveActiveVip());  // VIP lasts until its last second is over
}
