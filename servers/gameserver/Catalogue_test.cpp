/*
 * Runs the game's own request classes against the local server and checks both what they send and
 * what their replies set off. The first test needs no login: it builds requests and compares their
 * ids and form fields with expected text. The others use the Shop fixture, which logs a player in
 * and hands purchases a set of recording services. Its buy() splits a purchase at the moment of
 * sending, so that the expected strings show the order of effects. Each test builds up its own
 * player through debug rewards and earlier requests, so the statements within a test depend on
 * those above them.
 */
#include <doctest/doctest.h>

#include "framework/tables/TablesModule.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/PlayerDataRequest.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/ServerTime.h"
#include "game/requests/ShopRequests.h"
#include "game/requests/SocialRequests.h"
#include "servers/gameserver/TestClient.h"
#include "servers/gameserver/TestPurchases.h"

using namespace Corvane::Core;
using namespace QV::Server;
using QV::Meta::GetQuasarVolleyDataServerAction;

namespace {
// A logged-in player with services that note down what purchases do to them. since() gives the
// notes taken since its previous call, so whoever calls it also clears the way for the next check.
struct Shop : TestClient {
  std::optional<Services> services;
  Shop() {
    login();
    services.emplace();
    // Cancels each reported error, because some tests provoke refusals on purpose and then look at
    // the result code themselves.
    services->bus.GetEvent<ServerError>().Subscribe([](const ServerError& error) { error.Cancel(); });
  }
  // Returns the download unsent, so that a test can still attach targets to it or mark it as a
  // login before it goes out.
  std::shared_ptr<GetQuasarVolleyDataServerAction> download() const {
    auto& project = Project::current().container();
    return std::make_shared<GetQuasarVolleyDataServerAction>(project.get<TablesModule>(),
                                                             project.get<LocalizationModule>());
  }
  // Returns what the purchase did before it was sent, then "|", then what it did with the reply.
  template <class T, class... Arguments> std::string buy(const Arguments&... arguments) {
    // The arguments are passed on as they stand; only the services are put in front of them.
    auto purchase = std::make_shared<T>(*services, arguments...);
    StoreProduct product{"p", "4,99 €", "EUR", 4.99};
    // A real-money purchase needs its store data before it is sent. The receipt is made out for
    // the product named in the cost, not for the "p" of the made-up store product.
    if (purchase->cost.currency == Currency::RealMoney)
      purchase->AddPurchaseInfo(&product, receiptFor(purchase->cost.inappId));
    purchase->BeforeSendAction();
    // Has to be read between BeforeSendAction() and send(). Read any later, the notes from before
    // the reply would run together with those from after it, and the bar would mean nothing.
    std::string before = services->since();
    send(purchase);
    CHECK(purchase->isSuccess());
    return before + "| " + services->since();
  }
};
// For real money the amount stays 0 and the third value names the store product. In a form, MONEY
// becomes {"c":126,"a":0,"d":"vip.month"}.
const Cost GOLD{Currency::Gold, 10}, FREE{Currency::Free}, MONEY{Currency::RealMoney, 0, "vip.month"};

// Puts a space after every field, the last one included, so expected strings end in a space.
// Fields come in the order in which they were set: the tutorial row sets b before a and expects
// "b=1 a=2 ".
std::string text(const TextMap& form) {
  std::string all;
  for (const auto& [name, value] : form) all += name + "=" + value + " ";
  return all;
}
}  // namespace

TEST_CASE("requests have the fields that the server expects, in their order") {
  struct Row {
    std::shared_ptr<ServerActionData> action;
    std::string id, form;
  };
  // Leaves out assists, coins, both kinds of tokens and the battle time, which must still be sent
  // as 0. Zoe stands before Riko in killedBy and gets the number 1, so the numbering isn't
  // alphabetical. The assignment's field goes in between the killers and the menu time.
  BattleEndServerAction::Battle battle{.place = 2,
                                       .eliminations = 3,
                                       .battleId = "b",
                                       .analyticsName = "m",
                                       .rewardSheet = "r",
                                       .heroId = "Leon",
                                       .killedBy = {{"Zoe", 2}, {"Riko", 1}},
                                       .assignments = TextMap().set("Dassignment0gain", 4),
                                       .menuSeconds = 5};
  // The rows pin down spellings that differ between requests. A flag may be sent as "True", "true"
  // or "0", or not at all, as in "upgradeslot". A team code is sent in lower case, and empty
  // pings, a blank offer slot, std::nullopt and a threshold of -1 add no field, whereas an empty
  // clan name does. When an alliance's name, icon and autoJoin all change at once, only the icon
  // is sent; when the name alone changes, the old and new names are sent and the id is empty.
  for (const Row& row : {
           Row{std::make_shared<BattleEndServerAction>(battle), "battleresult",
               "battleId=b analyticsName=m heroId=Leon rewardConfig=r place=2 eliminations=3 assists=0 coins=0 "
               "shTokens=0 hotwTokens=0 "
               "killedBy1={\"id\":\"Zoe\",\"v\":2} killedBy2={\"id\":\"Riko\",\"v\":1} Dassignment0gain=4 "
               "menu_time_add=5 battle_time=0 "},
           Row{std::make_shared<JoinTeamAction>("AbC", Pings{}), "jointeam", "teamCode=abc "},
           Row{std::make_shared<BattleStartServerAction>("b", "m", "Leon", 1, Pings{{"eu", 30}}), "battlestart",
               "battleId=b gamemode=m heroId=Leon skinVariant=1 pings={\"eu\":30} "},
           Row{std::make_shared<EquipAttachmentCommand>("Leon", "scope", 2, false), "equipattachment",
               "heroId=Leon attachmentId=scope quality=2 all=0 "},
           Row{std::make_shared<UpgradeAttachmentSlotAction>(1, 2, false), "upgradeslot", "slot=1 lvl=2 "},
           Row{std::make_shared<UnlockHeroPathCommand>("Leon", 1, 2, 0, MONEY), "claimheropath",
               "heroId=Leon level=1 row=2 node=0 cost={\"c\":126,\"a\":0,\"d\":\"vip.month\"} "},
           Row{std::make_shared<SelectCustomizationCommand>(
                   SelectCustomizationCommand::CreateTrailSelect("fire", "Leon")),
               "selectTrail", "heroId=Leon trailId=fire "},
           Row{std::make_shared<ClaimTowServerAction>(3, false), "claimTow", "level=3 "},
           Row{std::make_shared<ClaimTrophyRoadAction>(3, false), "claimTrophyRoad", "level=3 subs=False "},
           Row{std::make_shared<SkipAssignmentServerAction>("D", 1, 0, true), "skipassignment",
               "group=D index=1 adSkip=true "},
           Row{std::make_shared<StartSpecialOfferAction>("o", " "), "triggerOffer", "offerId=o "},
           Row{std::make_shared<PiggyProcessedCommand>(), "piggyProcess", "code=-1 "},
           Row{std::make_shared<DenyFriendAction>("p"), "frienddeny", "toAdd=p "},
           Row{std::make_shared<GetFullClanDataAction>("c", false), "getclandata", "clanid=c "},
           Row{UpdateClanBaseAction::ChangeAutojoin(true, 5), "changeclanautojoin", "newValue=True newThreshold=5 "},
           Row{std::make_shared<SearchAllianceServerAction>("", std::nullopt, -1, 7), "searchalliance",
               "allianceName= heroPower=7 "},
           Row{std::make_shared<UpdateAllianceNameServerAction>(9, "new", "old"), "changealliancename",
               "hardPrice=9 newName=new oldName=old "},
           Row{std::make_shared<AllianceNameAndTagChangeServerAction>(9, std::nullopt, std::nullopt, "N", "O"),
               "changealliancename", "hardPrice=9 newTag=N oldTag=O "},
           Row{std::make_shared<CreateAllianceServerAction>(CreateAllianceServerAction::Wish{
                   .softPrice = 5, .icon = "i", .language = "en", .name = "n", .tag = "t"}),
               "createalliance", "softPrice=5 icon=i autoJoin=True autoJoinThreshold=0 language=en name=n tag=t "},
           Row{std::make_shared<AllianceAutoJoinConfigurationServerAction>(true, false), "changeallianceautojoin",
               "newValue=True oldValue=False "},
           Row{std::make_shared<UpdateAllianceParametersServerAction>(
                   JsonPart{R"({"name": "a", "icon": "1", "autoJoin": true})"},
                   JsonPart{R"({"name": "b", "icon": "2", "autoJoin": false})"}),
               "changeallianceemblem", "newValue=2 oldValue=1 "},
           Row{std::make_shared<UpdateAllianceParametersServerAction>(JsonPart{R"({"autoJoin": true, "name": "a"})"},
                                                                      JsonPart{R"({"autoJoin": true, "name": "b"})"}),
               "", "newValue=b oldValue=a "},
           Row{std::make_shared<TutorialFinishedCommand>("t", TextMap().set("b", "1").set("a", "2")),
               "tutorialfinished", "tutorialId=t b=1 a=2 "},
       }) {
    CHECK(row.action->id() == row.id);
    // Nothing was sent here, so a request must have its fields complete as soon as it is
    // constructed.
    CHECK(text(row.action->postData) == row.form);
  }
}

// Compares the full list of effects for each kind of purchase. The crate, the currency and the
// tiered free reward already act before the bar; for the others here nothing may happen until the
// reply has come.
TEST_CASE_FIXTURE(Shop, "each purchase does its own before it is sent, and with the reply") {
  auto money = [](const char* product) { return Cost{Currency::RealMoney, 0, product}; };
  auto give = [&](RewardType type, int amount, const char* param = "") {
    CHECK(send<DebugAddRewardServerAction>(type, amount, param)->isSuccess());
  };
  // Provides for the purchases below, for example 100 HeroTokens for a price of 50 and 100
  // ClanCredits for a price of 20. The special offer is started and the clan created before
  // anything is bought from them.
  give(RewardType::PiggyPoints, 40);
  give(RewardType::Currency, 100, "HeroTokens");
  give(RewardType::Currency, 100, "ClanCredits");
  give(RewardType::Currency, 300, "Gold");
  give(RewardType::ClanFeature, 1);
  CHECK(send<StartSpecialOfferAction>("MegaSupplies")->isSuccess());
  CHECK(send<CreateClanServerAction>(300, "0-3", 1, "Crews")->isSuccess());

  // The crate is opened before the server has answered; its contents arrive with the reply, as the
  // Lootbox reward after the bar.
  CHECK(buy<BuyCrateServerAction>(Cost{Currency::Gold, 60}, "CrateWood", 1) ==
        "opened crate-of-CrateWood completed 0 count CrateWood shop | reward Lootbox crates report crate CrateWood ");
  CHECK(buy<BuyCurrencyServerAction>(Cost{Currency::WatchAd}, "GoldAd") ==
        "completed 1 local Currency count GoldAd shop | currencies report currency GoldAd ");
  CHECK(buy<BuyDailyDealServerAction>(FREE, 0) == "| reward Currency completed 1 deals report dailyDeal 0 ");
  // This has to stay the first real-money purchase of the test: "first" is expected here and for
  // none of the later ones.
  CHECK(buy<BuyLegendaryPassAction>(money("pass.base"), true, false) ==
        "| report legendaryPass base paid spend first completed 0 ");
  CHECK(buy<BuyLegendaryPassAction>(money("pass.bundle"), false, true) ==
        "| reward SeasonPassExperience report legendaryPass expand paid spend completed 0 ");
  CHECK(buy<BuySpecialOfferAction>(Cost{Currency::Gold, 250}, "MegaSupplies", "SuppliesCrates") ==
        "| reward Lootbox reward Lootbox completed 2 report specialOffer MegaSupplies ");
  CHECK(buy<BuyPiggyServerAction>(money("piggy.small"), BuyPiggyServerAction::Piggy{}) ==
        "| reward Currency reward Currency completed 2 report piggybank purchasePiggy paid spend ");
  CHECK(buy<BuyVipAction>(money("vip.month"), "vip.month") == "| report vip vip.month completed 0 ");
  CHECK(buy<BuyToWPassAction>(money("tow.pass")) == "| report towPass purchaseTowPass paid spend completed 0 ");
  CHECK(buy<PurchaseHotwShopAction>(Cost{Currency::HeroTokens, 50}, 0, 2) ==
        "| reward Lootbox completed 1 report hotw_shop 0-2 ");
  CHECK(buy<PurchaseClanShopAction>(Cost{Currency::ClanCredits, 20}, 0) ==
        "| reward Blueprint completed 1 report clanShop 0 ");
  // claimCalendar() takes a day only if its number equals the count of days already claimed, so a
  // player who has claimed none must ask for 0.
  CHECK(buy<CalendarClaimAction>(FREE, "welcome", 0) == "| reward Currency completed 1 report calendar-welcome 0 ");
  CHECK(buy<ClaimFreeRewardTiered>(FREE, 0) ==
        "opened free-crate completed 0 | reward Currency report freereward 0 tier 0 ");

  // Checks the form of a real-money purchase without sending it. The store's fields follow those
  // of the purchase itself. The price goes out twice, as the store's text "4,99 €" and as the
  // number 4.99, and purchasePackId repeats the slot "pack", not the store product's "p".
  BuySpecialOfferAction offer(*services, MONEY, "pack", "offer");
  StoreProduct product{"p", "4,99 €", "EUR", 4.99};
  offer.AddPurchaseInfo(&product, "receipt");
  CHECK(
      text(offer.postData) ==
      "cost={\"c\":126,\"a\":0,\"d\":\"vip.month\"} slot=pack offer=offer purchaseReceipt=receipt purchasePrice=4,99 € "
      "purchaseCurrency=EUR purchasePriceNum=4.99 purchasePackId=pack ");

  // Purchases get answers that the local server never sends.
  auto answered = [&](auto purchase, const char* reply) {
    // Hands the reply straight to the purchase. As BeforeSendAction() isn't called, the result has
    // no bar and no effects from before sending.
    purchase->OnResponse(reply);
    return services->since();
  };
  // Here shopData is a list without crates. The purchase must still be reported, with "no crates"
  // in place of the update.
  CHECK(answered(std::make_shared<BuyCrateServerAction>(*services, GOLD, "a", 1), R"({"id": 1, "shopData": [1]})") ==
        "no crates report crate a ");
  CHECK(answered(std::make_shared<BuyCurrencyServerAction>(*services, GOLD, "b"),
                 R"({"id": 1, "shopData": {"evnt": null}})") == "currencies report currency b ");
  // Silent mode drops the report and the "completed" that the same purchase leaves above, but the
  // first-purchase bonus and the VIP data still take effect.
  auto silent = std::make_shared<BuyVipAction>(*services, MONEY, "vip.month");
  silent->SetSilentMode();
  CHECK(answered(silent, R"({"id": 1, "vipData": {}, "firstPurchaseBonus": true})") == "first vip ");
  // The reply holds no rewards, hence "completed 0", but its other parts are still applied: ads
  // are removed and the spending is updated.
  CHECK(answered(std::make_shared<ClaimFreeRewardTiered>(*services, FREE, 1),
                 R"({"id": 1, "removedAds": true, "spend": []})") == "report freereward 1 no ads spend completed 0 ");
}

TEST_CASE_FIXTURE(Shop, "the server takes a price once, grants a reward once, and opens what is due") {
  // Compares the result with one particular code, so false stands for any other answer.
  auto refused = [&](auto action, int code = 4001) {
    send(action);
    return action->dataBaseResultObject()->id == DatabaseResult(code);
  };
  // Makes a new request for each call, so that a refusal of the third comes from what the server
  // remembers and not from an object that was already sent.
  auto bucks = [&] {
    return std::make_shared<BuyCurrencyServerAction>(*services, Cost{Currency::Gold, 200}, "BucksCase");
  };
  CHECK_FALSE(refused(bucks()));
  CHECK_FALSE(refused(bucks()));
  CHECK(refused(bucks()));
  // The price stated by the client must match the server's: 1 instead of 200 is refused with a
  // code of its own, 4207.
  CHECK(refused(std::make_shared<BuyCurrencyServerAction>(*services, Cost{Currency::Gold, 1}, "BucksCase"), 4207));
  CHECK(refused(std::make_shared<OpenCrateAction>(0)));
  // The player hasn't earned level 7. In the testers' test below, level 9 is granted after its
  // experience has been set.
  CHECK(refused(std::make_shared<PlayerLevelUpAction>(7)));

  // At a season's end, the player can claim a reward for the rank that he has reached.
  CHECK(refused(std::make_shared<ClaimRankRewardAction>()));
  // The same claim was refused just before. The trophies must come before the skip of 28 days,
  // since the reward is for the rank reached when the season ends; the second claim afterwards is
  // refused again.
  send<DebugAddTrophiesAction>(10, "Sarah");
  server->skipTime(28 * 86400);
  CHECK(send(download())->isSuccess());
  CHECK(send<ClaimRankRewardAction>()->GetRewardOfType(RewardType::Currency)->amount == 80);
  CHECK(refused(std::make_shared<ClaimRankRewardAction>()));
}

namespace {
// Keeps the downloaded JSON as text. gold() takes the first "Gold": in it, skips these 7
// characters and reads digits up to the next other character, so {"Gold":120,"x":1} gives 120. The
// key must be there, with no space before its colon.
struct Wallet : DataAccessObject<Wallet, JsonPart> {
  int gold() { return std::stoi(m_RawData.text.substr(m_RawData.text.find("\"Gold\":") + 7)); }
};
}  // namespace

TEST_CASE_FIXTURE(Shop, "login, download, battle: fifty gold more") {
  Wallet wallet, lost, whole;
  ServerTime clock;
  int logins = 0;
  auto heard = services->bus.GetEvent<IGetDataServerAction>().Subscribe(
      [&](const IGetDataServerAction& finished) { logins += finished.isLogin(); });
  // Loads one download into several targets, each with the path of its part; the empty path stands
  // for the whole reply. Used once before the battle and once after it, so that the two amounts of
  // gold can be compared.
  auto fill = [&] {
    auto gone = std::make_unique<Wallet>();
    auto action = download();
    action->AddData<JsonPart>(wallet, "playerData/wallet");
    action->AddData<ServerTimeData>(clock, "playerData/time");
    action->AddData<JsonPart>(lost, "clan");
    action->AddData<JsonPart>(whole, "");
    action->AddData<JsonPart>(*gone, "seasson");
    // Destroys a target after it was attached and before the reply arrives. The download must pass
    // over it instead of writing to it.
    gone.reset();
    action->setIsLogin(true);
    CHECK(send(action)->isSuccess());
  };
  fill();
  // A part without data is logged under the type of its target, not its path.
  CHECK(log.has("Null server data for: Wallet"));
  CHECK(std::abs(clock.currentTimeStamp() - double(std::time(nullptr))) < 60);
  int before = wallet.gold();
  // Both targets find the same gold, one in the wallet's part and one by searching the whole
  // reply.
  CHECK(whole.gold() == before);
  CHECK(logins == 1);

  // Receives the typed result instead of raw JSON. It is attached by reference, so it has to
  // outlive the request. The variant "B" set on the request must come back in the configuration.
  struct : IPlayerDataManager<GetDataServerResult>, engine::Referable {
    std::string variant;
    void ProcessPlayerData(const GetDataServerResult& result) override { variant = result.configuration->variant; }
  } manager;
  auto other =
      std::make_shared<GetDataServerActionNew<GetDataServerResult>>(Project::current().container().get<TablesModule>());
  other->AddPlayerDataManager(manager);
  other->setConfigsVariant("B");
  CHECK(send(other)->isSuccess());
  CHECK(manager.variant == "B");

  CHECK(send<PickHeroServerAction>("Sarah", 0)->isSuccess());
  CHECK(send<BeforeBattleServerAction>("Deathmatch", 3)->serverResult->gameMode->matchmakingValue == 0);
  // The battle is started under "b1" and the result below names the same id, which is how the two
  // belong together.
  CHECK(send<BattleStartServerAction>("b1", "Deathmatch", "Sarah", 0, Pings{})->isSuccess());
  BattleEndServerAction::Battle battle{.place = 1, .battleId = "b1", .heroId = "Sarah"};
  auto result = send<BattleEndServerAction>(battle);
  REQUIRE(result->isSuccess());
  CHECK(result->serverResult->trophyAndRank->totalAddedTrophies() == 8);
  CHECK(result->serverResult->ToString().find("Mastery path: before Level 1, xp 0 limit 160") != std::string::npos);
  CHECK(send<BattleEndServerAction>(battle)->isSuccess());  // the same battle is reported again
  fill();
  // Read only after the second report of the battle, so whatever a repeated report paid out would
  // show up here.
  CHECK(wallet.gold() == before + 60);
}

TEST_CASE_FIXTURE(Shop, "testers get what they ask for") {
  // 7000 gold covers the price of 3600 for the ten crates bought next.
  CHECK(send<DebugAddRewardServerAction>(RewardType::Currency, 7000, "Gold")->serverResult->rewards[0].amount == 7000);
  CHECK(send<BuyCrateServerAction>(*services, Cost{Currency::Gold, 3600}, "CrateGold", 10)->isSuccess());
  CHECK(send<DebugUnlockAllSkinsServerAction>()->isSuccess());
  CHECK(send<BattleStartServerAction>("b", "m", "Zoe", 0, Pings{})->isSuccess());
  CHECK(send<DebugSetLevelExperienceServerAction>(9, 4000)->isSuccess());
  CHECK(send<PlayerLevelUpAction>(9)->isSuccess());
}

// Moves the clock with engine steps instead of waiting. The clock starts at noon UTC on day 20000,
// and the player is an hour ahead, so his midnight falls at 23:00 UTC.
TEST_CASE_FIXTURE(Shop, "the server's clock goes on with real time and knows the player's midnight") {
  ServerTime clock;
  int64_t noon = 20000 * ServerTime::DAY + ServerTime::DAY / 2;
  // Before any server time is loaded, the clock must not ask for new data.
  CHECK_FALSE(clock.shouldGetNewData());
  clock.Load({.timestamp = noon, .utcOffset = 3600});
  engine->step(3600 * 10);
  CHECK(int64_t(clock.currentTimeStamp()) == noon + 36000);
  // Ten hours after noon it is 22:00 UTC. The player's day ends at the start of day 20001 less
  // 3600 seconds, which leaves exactly one hour.
  CHECK(clock.midnight() == 20001 * ServerTime::DAY - 3600);
  CHECK(clock.timeTillMidnight() == 3600);
  CHECK_FALSE(clock.shouldGetNewData());
  // One second more than the hour that was left. Now new data is due, and midnight() already names
  // the end of the following day.
  engine->step(3601);
  CHECK(clock.shouldGetNewData());
  // An argument of 0 gives false, even though a midnight has just gone by.
  CHECK_FALSE(clock.IsMidnightPassed(0));
  CHECK(clock.midnight() == 20002 * ServerTime::DAY - 3600);
  // Timestamps start on a Thursday, so three days later is a Sunday, which counts as day 0.
  CHECK(ServerTime::GetDayFromTimestamp(3 * ServerTime::DAY) == 0);
}
