// When special offers begin, and what becomes of them, with the real game server.
#include <doctest/doctest.h>

#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/MatchEvents.h"
#include "game/heroes/HeroEvents.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/ConnectionEvents.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/shop/ShopManager.h"
#include "game/shop/offers/OfferConditions.h"
#include "game/shop/offers/OffersManager.h"
#include "playtests/journey/HomeServices.h"

using namespace Corvane::Core;
using namespace QV;
using namespace QV::Meta;
using Server::Currency, Server::RewardType;
using Variant = OfferVariantData;

namespace {
// A player whose begun offers are noted, in the order in which they begin. The list is a member
// with an initialiser of its own, so it exists before the constructor's body subscribes the
// handler that fills it.
struct Customer : HomeServices {
  Customer() {
    bus().GetEvent<Events::OfferStarted>().Subscribe(
        &*player, [this](const Events::OfferStarted& started) { begun.push_back(started.fullId); });
  }
  // The order matters: the server's clock moves, the refresh brings the new time to the client,
  // and only then does now() give the session its right beginning. An event published before the
  // refresh would still carry yesterday's time.
  void nextDay() {
    constexpr int64_t DAY = 86400;
    own->skipTime(DAY);
    refresh();
    Events::SessionStarted session;
    session.serverTime = now();
    publish(session);
    settle();
  }
  int64_t now() { return int64_t(player->serverTime.currentTimeStamp()); }
  // Plays one battle as the offers see it: connected, started, killed once for each name in
  // killers, ended. Each name has to be one that GetPlayerLegend finds, as its result is
  // dereferenced. A name given twice counts as two deaths.
  void battle(const std::vector<std::string>& killers = {}) {
    Events::ConnectedToBattle battle{};
    battle.battleId = std::to_string(++m_Battles);
    publish(battle);
    publish(Events::GameStart{service<ModeSlotsManager>().GetGameModeSettings("Deathmatch"), nullptr});
    for (const std::string& killer : killers)
      publish(Events::KilledMe{LegendLink{.ability = heroes.GetPlayerLegend(killer)->ability()}});
    Events::BattleEndForMeEvent end{};
    // The position changes from battle to battle: 2, 3, 4, 5, then 1 for the fifth. It stays
    // between 1 and 5.
    end.playerPosition = 1 + m_Battles % 5;
    end.playerKills = 3;
    // The player fights as Sarah in each battle; the rows for heroBattles below rely on this.
    end.legendLink.ability = heroes.GetPlayerLegend("Sarah")->ability();
    publish(Events::BattleEndedForMe{end});
    settle();
  }

  OffersManager& offers = service<OffersManager>();
  ShopManager& shop = service<ShopManager>();
  LegendsManager& heroes = service<LegendsManager>();
  // Ids of begun offers. It grows until a test empties it.
  std::vector<std::string> begun;
  int m_Battles = 0;
};
}  // namespace

TEST_CASE("ten days bring every kind of player some offers, and nobody too many") {
  constexpr int DAYS = 10, BATTLES = 4;
  struct Kind {
    const char* name;
    std::vector<std::string> killers;
    bool spendsAll, sees;  // sees: each offer that begins is shown to him, so its time runs
  };
  for (const Kind& kind :
       {Kind{"only fights", {}, false, true}, Kind{"spends all that he has", {}, true, true},
        Kind{"loses to the same heroes", {"Zoe", "Leon", "Zoe"}, false, true}, Kind{"never looks", {}, true, false}}) {
    CAPTURE(std::string(kind.name));
    // Each kind of player gets a customer of his own, so the histories and limits of one don't
    // affect the next.
    Customer one;
    size_t most = 0;
    for (int day = 0; day < DAYS; day++) {
      one.nextDay();
      for (int battle = 0; battle < BATTLES; battle++) {
        one.battle(kind.killers);
        // Takes the ids out and leaves the list empty, so that each is handled once. It also keeps
        // the loop valid if showing one offer makes another begin, which would append to the list.
        for (const std::string& id : std::exchange(one.begun, {})) {
          MESSAGE(std::string(kind.name), ", day ", day + 1, ": ", id);
          if (kind.sees) one.offers.SetSpecialOfferShown(id);
        }
        // Measured after each battle and not only at the end, as offers may run out in between.
        most = std::max(most, one.offers.GetActiveSpecialOffers().size());
      }
      // Looks up the price and the wallet at each call, as a purchase changes what he can pay.
      // With 250 gold and a price of 100, it allows two purchases and stops at 50.
      const auto canBuy = [&](const CrateShopRow& row) {
        const Server::Cost price = one.shop.GetCrateCost(row);
        return kind.spendsAll && price.currency == Currency::Gold && one.player->data.playerLevel() > 0 &&
               one.player->data.wallet.CanPay(price.amount, Currency::Gold);
      };
      for (const CrateShopRow& row : one.shop.GetVisibleShopCrateRows())
        while (canBuy(row)) {
          CHECK(one.await(one.shop.TryBuyCrate(row.SlotName)));
          one.settle();
        }
    }
    int all = 0;
    // offeredTimes also counts repetitions, so the sum is the number of offers made and not the
    // number of different ones.
    for (const auto& [id, history] : one.offers.record().offerHistory) all += history.offeredTimes;
    CHECK(all >= 3);
    CHECK(all <= DAYS + 2);  // one offer a day, and a few more if crates happen to bring new heroes
    CHECK(most <= 4);
  }
}

TEST_CASE_FIXTURE(Customer, "an offer begins, is seen, bought and gone, and a download changes nothing") {
  CHECK_FALSE(shop.shopUnlocked());
  CHECK_FALSE(shop.HasFirstPurchaseBonus());
  for (int i = 0; i < 3; i++) battle();
  // Compares the whole list: the starter pack must have begun exactly once, and nothing else with
  // it.
  REQUIRE(begun == std::vector<std::string>{"StarterPack"});
  CHECK(shop.shopUnlocked());
  CHECK(shop.HasFirstPurchaseBonus());
  CHECK(offers.GetActiveSpecialOffers().empty());  // an offer is active only once he has seen it
  give(RewardType::Currency, 5000, "Gold");
  give(RewardType::HeroSkin, 0, "Lily");
  refresh();

  // Puts the record into text that can be compared. record() is copied here, so clearing the
  // timestamps leaves the manager's own record as it is.
  auto told = [&] {
    auto record = offers.record();
    // The client's clock differs from the server's.
    for (auto& [id, history] : record.offerHistory) history.lastDoneTimestamp = 0;
    return jsonText(record);
  };
  // Settles first, so that nothing still under way changes the data between the two readings. Then
  // the record and the wallet that the client has worked out must equal what the server sends.
  auto same = [&] {
    settle();
    const std::string before = told(), money = player->data.wallet.GetAnalyticsJson();
    refresh();
    CHECK(told() == before);
    CHECK(player->data.wallet.GetAnalyticsJson() == money);
  };
  offers.SetSpecialOfferShown("StarterPack");
  // Being shown is what made the offer active. REQUIRE keeps the access to the first element below
  // from reading an empty list.
  REQUIRE(offers.GetActiveSpecialOffers().size() == 1);
  const SpecialOfferClient starter = offers.GetActiveSpecialOffers()[0];
  // A lower bound and no exact time, as the clocks go on during the test: more than 71 * 3600 =
  // 255600 seconds must be left.
  CHECK(starter.offer().expireTimestamp > now() + 71 * 3600);
  CHECK(starter.nameLocalized() == "First Things First");
  CHECK(starter.descriptionLocalized().find("Lily joins you") != std::string::npos);
  CHECK(starter.hero() == heroes.GetPlayerLegend("Lily"));
  CHECK(starter.isOneTimeOffer());
  CHECK(starter.GetCost().inappId == "offer.starter");
  same();

  // Offers that are always there.
  REQUIRE(offers.GetXpDoublerOffer());
  CHECK(await(offers.TryBuyOffer(*offers.GetXpDoublerOffer())));
  // Unlike the starter pack, which is a one-time offer, this one is still there after it was
  // bought.
  CHECK(offers.GetXpDoublerOffer());
  CHECK(offers.showSkipAdsOffer());
  const auto ofAds = offers.rewardsOfAds();
  REQUIRE(ofAds.size() == 5);
  CHECK(ofAds.back() == Server::RewardDataRaw{.type = Server::RewardType::VisualBatteryRefill, .amount = 3 * 200});
  same();

  // The offer has three things: whoever buys one can still buy the others.
  auto mega = [&] { return *offers.GetOffer("MegaSupplies"); };
  publish(OfferTriggered("nothing"));
  for (int day = 0; day < 3; day++) nextDay();
  REQUIRE(offers.GetOffer("MegaSupplies"));
  CHECK(mega().isMegaOffer());
  REQUIRE(mega().count() == 3);
  // Buys the second of the three things, as the index begins at 0. Afterwards only this one may
  // count as purchased.
  CHECK(await(offers.TryBuyOffer(mega(), 1)));
  CHECK(mega().isPurchased(1));
  CHECK_FALSE(mega().isPurchased(0));
  CHECK_FALSE(await(offers.TryBuyOffer(mega(), 1)));
  same();
  // Still 1, as the refused second attempt must not be counted.
  CHECK(offers.record().historyOf("MegaSupplies").purchasedOne == 1);
}

TEST_CASE_FIXTURE(Customer, "a trigger fires for its own event alone") {
  // One battle, fought as Sarah, is what the rows below count: a playedBattles of 1 fires and 2
  // doesn't, and heroBattles fires for Sarah and her weapon from 1 on, but not from 2.
  battle({"Zoe"});
  auto& results = service<Game::GameResultHolder>();
  const PlayerLegend& sarah = *heroes.GetPlayerLegend("Sarah");
  const Game::GameResultEvent result(results);
  const Game::FinishBattleEvent finished(results);
  const Events::PlayerDataGetDone download;
  const Variant gold{Variant::VariantType::Currency, "Gold", 1}, hero{Variant::VariantType::Hero, "Sarah"},
      weapon{Variant::VariantType::HeroWeapon, "Sarah-Longshot"};
  OffersRaw record;
  // "Old" was offered and not bought, "Bought" was both. The trigger "expired" fires for the first
  // alone, but not if the list also names an offer that was bought, nor for one that was never
  // offered.
  record.offerHistory["Old"] = {.offeredTimes = 1};
  record.offerHistory["Bought"] = {.offeredTimes = 1, .purchasedOne = 1};

  using Events::CurrencySpended, Events::UnlockSkin;
  const Events::LevelUp reached{5, {}};
  // Chosen around the bound of 100 in the rows: 150 and 101 start above it and fire, 100 starts at
  // it and doesn't. What counts is falling to the bound, not being low already.
  const CurrencySpended spent[] = {{Currency::Gold, 150, 100}, {Currency::Gold, 101, 40}, {Currency::Gold, 100, 50}};
  const Events::NotEnoughCurrency missing{Currency::Gold, 5, ""};
  const Events::PurchaseAnalyticEvent offer{.category = "specialOffer", .item = "Old"};
  const Heard level(reached);
  const Heard from150(spent[0]), from101(spent[1]), from100(spent[2]);
  const Heard lack(missing);
  // Only the first one is the finding of a hero. The second is a further skin for the same hero
  // and must not fire heroUnlocked.
  const UnlockSkin found("Sarah", 0, true, ""), skin("Sarah", 1, false, "");
  const Heard bought(offer);
  // The 3 isn't what heroLevelUp compares with its range: [1, 2] fires and [2, 3] doesn't.
  const Events::HeroLevelUp risen(sarah, 3);
  const struct {
    const char* trigger;
    // A reference, so the events have to outlive the rows. The OfferTriggered temporaries do, as
    // initialisation with braces extends their life to that of the array.
    const Events::TriggerEventBase& event;
    const Variant* variant;
    bool fires;
    // What the trigger writes besides its answer. lvlup gives the level reached even if it lies
    // outside the range, but nothing if the range lacks its second bound.
    std::string data = "";
  } ROWS[] = {
      {R"({"lvlup": [5, 5]})", level, nullptr, true, "5"},
      {R"({"lvlup": [6, 9]})", level, nullptr, false, "5"},
      {R"({"lvlup": [5]})", level, nullptr, false},
      {R"({"lvlup": [5, 5]})", result, nullptr, false},
      {R"({"heroLevelUp": [1, 2]})", risen, nullptr, true},
      {R"({"heroLevelUp": [2, 3]})", risen, nullptr, false},
      {R"({"currencyLess": [0, 100]})", from150, &gold, true},
      {R"({"currencyLess": [0, 100]})", from101, &gold, true},
      {R"({"currencyLess": [0, 100]})", from100, &gold, false},
      {R"({"currencyLess": [100]})", from150, &gold, false},
      {R"({"notEnough": true})", lack, &gold, true},
      {R"({"notEnough": true})", lack, nullptr, false},
      {R"({"heroUnlocked": 1})", found, &hero, true},
      {R"({"heroUnlocked": 1})", skin, &hero, false},
      {R"({"expired": ["Old"]})", download, nullptr, true},
      {R"({"expired": ["Old", "Bought"]})", download, nullptr, false},
      {R"({"expired": ["Never"]})", download, nullptr, false},
      {R"({"timerange": [0, 99999999999]})", result, nullptr, true},
      {R"({"timerange": [0, 9]})", result, nullptr, false},
      {R"({"timerange": [0, 99999999999]})", download, nullptr, false},
      {R"({"chain": "specialOffer+Old"})", bought, nullptr, true},
      {R"({"chain": ["crate+Gold", "specialOffer+Old"]})", bought, nullptr, true},
      {R"({"chain": "specialOffer+New"})", bought, nullptr, false},
      {R"({"together": "Old"})", OfferTriggered("Old"), nullptr, true},
      {R"({"together": "New"})", OfferTriggered("Old"), nullptr, false},
      {R"({"playedBattles": 1})", result, nullptr, true},
      {R"({"playedBattles": 2})", result, nullptr, false},
      {R"({"heroBattles": [1, 4]})", finished, &hero, true},
      {R"({"heroBattles": [1, 4]})", finished, &weapon, true},
      {R"({"heroBattles": [2, 4]})", finished, &hero, false},
      {R"({"heroBattles": [1, 4]})", finished, &gold, false},
      {R"({"always": "always"})", result, nullptr, false},
      {R"({"tomorrow": 1})", result, nullptr, false},
      {R"({"tomorrow": 1, "playedBattles": 1})", result, nullptr, true},
  };
  for (const auto& row : ROWS) {
    CAPTURE(std::string(row.trigger));
    const OfferOccasion at{row.event, double(now()), record, {}, player->data, heroes, shop};
    std::string data;
    bool fires = false;
    // The triggers of one config are alternatives, as one that passes is enough. That is why the
    // last row fires although "tomorrow" alone does nothing.
    for (const auto& trigger : SpecialOfferTrigger::CreateFromConfigs(row.trigger))
      fires |= trigger.IsPassed(row.variant, at, data);
    CHECK(fires == row.fires);
    CHECK(data == row.data);
  }
}

TEST_CASE_FIXTURE(Customer, "restrictions keep offers away") {
  const Events::PlayerDataGetDone download;
  // The last number is what the rarity rows tell apart: Sarah's 0 is below the 3 that is demanded,
  // Zoe's 3 is just enough.
  const Variant sarah{Variant::VariantType::Hero, "Sarah", 0, 0}, zoe{Variant::VariantType::Hero, "Zoe", 0, 3},
      implied{Variant::VariantType::Hero, "Sarah", 0, 0, true},
      weapon{Variant::VariantType::HeroWeapon, "Sarah-Longshot", 0, 0}, gold{Variant::VariantType::Currency, "Gold"};
  constexpr int64_t HOUR = 3600;
  OffersRaw record;
  // Offered twice, bought once, done five hours ago. Each limit is tried on both sides of these
  // numbers: a lifetime of 2 is used up and 3 isn't, a delay of 6 hours still holds and 4 is over.
  record.offerHistory["Pack"] = {.offeredTimes = 2, .purchasedAll = 1, .lastDoneTimestamp = now() - 5 * HOUR};
  // One offer without an end, one with an hour left and one that ended an hour ago. Two of them
  // run, so concurrentOffers forbids at 2 and allows at 3. For "Pack-Winter", sameType finds only
  // "Pack-Summer", as "Pack-Gone" is over.
  record.activeOffers = {{.expireTimestamp = -1, .packId = "Pack-Summer"},
                         {.expireTimestamp = now() + HOUR, .packId = "Other"},
                         {.expireTimestamp = now() - HOUR, .packId = "Pack-Gone"}};
  // A restriction that is unknown or can't be read forbids nothing, whereas a trigger of that sort
  // doesn't fire. otherDelay lists pairs of a pack and its hours: "Pack", done five hours ago,
  // passes with 4 and fails with 6.
  const struct {
    const char* restriction;
    const Variant* variant;
    bool isAllowed;
    std::string pack = "Pack";
  } ROWS[] = {
      {R"({})", nullptr, true},
      {R"({"lifetime": 2})", nullptr, false},
      {R"({"lifetime": 3})", nullptr, true},
      {R"({"lifetime": 2})", &sarah, true},     // "Pack" was offered twice, but not for Sarah
      {R"({"lifetime": 2})", &implied, false},  // isImplicit: offers are counted per pack, not per hero
      {R"({"purchaseCount": 1})", nullptr, false},
      {R"({"delay": 6})", nullptr, false},
      {R"({"delay": 4})", nullptr, true},
      {R"({"otherDelay": ["Never", 3, "Pack", 4]})", nullptr, true},
      {R"({"otherDelay": ["Pack", 6, "Never", 3]})", nullptr, false},
      {R"({"otherDelay": ["Other", 0]})", nullptr, false},  // the offer "Other" still runs
      {R"({"concurrentOffers": 2})", nullptr, false},
      {R"({"concurrentOffers": 3})", nullptr, true},
      {R"({"sameType": 1})", nullptr, false, "Pack-Winter"},
      {R"({"sameType": 2})", nullptr, true, "Pack-Winter"},
      {R"({"sameOffers": 1})", nullptr, false, "Other"},
      {R"({"sameOffers": 1})", nullptr, true, "Pack"},
      {R"({"spendMin": 1})", nullptr, false},
      {R"({"spendMax30": 1})", nullptr, true},
      {R"({"minimalPlayerLevel": 2})", nullptr, false},
      {R"({"accountAge": 1})", nullptr, true},
      {R"({"rarity": 3})", &sarah, false},
      {R"({"rarity": 3})", &zoe, true},
      {R"({"scavenger": true})", nullptr, false},
      {R"({"notOwned": true})", &sarah, false},
      {R"({"notOwned": true})", &zoe, true},
      {R"({"notOwned": true})", &weapon, true},
      {R"({"notOwned": true})", &gold, true},
      {R"({"lifetime": "once"})", nullptr, true},  // this value can't be read, which is logged
      {R"({"tomorrow": 1})", nullptr, true},
  };
  for (const auto& row : ROWS) {
    CAPTURE(std::string(row.restriction));
    const OfferOccasion at{download, double(now()), record, {}, player->data, heroes, shop};
    // Starts as allowed, so an empty config forbids nothing. Restrictions add up, unlike triggers:
    // a single one that objects keeps the offer away.
    bool isAllowed = true;
    for (const auto& restriction : SpecialOfferRestriction::CreateFromConfigs(row.restriction))
      isAllowed &= !restriction.IsNotAllowed(row.variant, at, row.pack);
    CHECK(isAllowed == row.isAllowed);
  }
}
