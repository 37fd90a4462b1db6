// Days, events and subscriptions end while something is under way: none of it is lost.
#include <doctest/doctest.h>

#include "servers/gameserver/ChangedContent.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Leaderboards.h"
#include "servers/gameserver/LetterRequests.h"
#include "servers/gameserver/Newcomer.h"

namespace {
// Each order carries it, so players who arrive one after the other in a test share one purse in
// the store.
constexpr char PURSE[] = "the secret of his own purse";

// A newcomer who has picked his hero. Tests turn the server's clock instead of waiting, send what
// his client would send, and look into the reply or his record.
struct Living : Newcomer {
  Living() { CHECK(code("pickHero", {{"heroId", "Sarah"}}) == 1); }
  int64_t code(const std::string& id, Form form = {}) { return ask(id, std::move(form))["id"]; }
  // This is a request of its own, so it counts as a download of his data. Some tests call it for
  // that alone and drop the result.
  json record() { return ask("getplayerdata")["playerData"]; }
  int64_t has(const char* currency) { return numberAt(record()["wallet"]["c"], currency); }
  void give(RewardType type, int64_t amount, const std::string& what = "") {
    CHECK(code("debugAddReward",
               {{"type", std::to_string(int(type))}, {"amount", std::to_string(amount)}, {"params", what}}) == 1);
  }
  // now() already contains `ahead`, so adding the difference lands on `time`. An earlier time
  // turns the clock back.
  void waitUntil(int64_t time) { server.ahead += time - server.now(); }

  json order(const std::string& operation, const std::string& field, const std::string& value) {
    return json::parse(server.answerStore(operation, json{{"secret", PURSE}, {field, value}}.dump()));
  }
  // Pays in the store: the game server hears of it only by the request that shows the receipt.
  Form payment(const std::string& product, Form form = {}) {
    // The first order gives the receipt, the second confirms it. A test can turn the clock between
    // this and the request that hands in the form. What the caller has put into the form, such as
    // the slot, is kept.
    const std::string receipt = order("buy", "product", product)["order"]["receipt"];
    order("confirm", "receipt", receipt);
    form["cost"] = json{{"c", 126}, {"a", 0}, {"d", product}}.dump();
    form["purchaseReceipt"] = receipt;
    return form;
  }
  // The result is the same each time, so two battles can be compared by what they bring. Each call
  // needs an id of its own.
  json battle(const std::string& id) {
    return ask("battleresult", {{"battleId", id},
                                {"analyticsName", "Deathmatch"},
                                {"heroId", "Sarah"},
                                {"place", "1"},
                                {"eliminations", "3"}});
  }
  json playUntilMoneyEvent() {  // from now on, some packs of money hold more for a day
    // An absent event reads as null, because [] on the temporary record adds a missing key instead
    // of failing. The limit ends the test if no event has come after 100 battles.
    for (int i = 0; json(record()["shop"]["cd"]["evnt"]).is_null(); i++) {
      REQUIRE(i < 100);
      battle("for the event " + std::to_string(i));
    }
    return record()["shop"]["cd"]["evnt"];
  }
  // The time is what the client says, not what the server's clock shows: tests also send one that
  // is late, ahead or absurd.
  void openSheet(const std::string& product, const std::string& time) {
    CHECK(code("storeSheetShown", {{"product", product}, {"show", time}}) == 1);
  }
};
}  // namespace

TEST_CASE_FIXTURE(Living, "whoever opens the store's sheet before an event ends has it, however late he pays") {
  constexpr int64_t LATE = 2 * DAY;
  const json event = playUntilMoneyEvent();
  // The value is passed as text; without the cast, json_set would store a string instead of a
  // number.
  server.database().run("UPDATE players SET record = json_set(record, '$.shop.fpr', CAST(? AS INTEGER)) WHERE id = ?",
                        {event["e"].dump(), playerId});  // the first purchase's bonus ends with the event
  const int64_t before = has("Gold");
  waitUntil(event["e"].get<int64_t>() - 10);
  openSheet("gold.bag", std::to_string(server.now()));
  server.ahead += LATE;
  // Opening another product's sheet mustn't displace the time that was noted for the bag.
  openSheet("gold.pile", std::to_string(server.now()));
  const Form bag = payment("gold.bag", {{"slot", "GoldBag"}});
  server.ahead += LATE;
  // Four days after its sheet opened, the purchase still counts as made 10 seconds before the
  // event's end: 1800, with the event and the first purchase's bonus. That opening serves one
  // purchase, so the next brings 1200 without either.
  CHECK(ask("purchaseCurrency", bag)["firstPurchaseBonus"] == true);
  CHECK(has("Gold") - before == 1800);
  const json again = ask("purchaseCurrency", payment("gold.bag", {{"slot", "GoldBag"}}));
  CHECK_FALSE(again.contains("firstPurchaseBonus"));
  CHECK(has("Gold") - before == 1800 + 1200);
}

TEST_CASE_FIXTURE(Living, "Gold still buys the larger pack when the phone's clock is a second behind") {
  const json event = playUntilMoneyEvent();
  const int64_t before = has("Bucks");
  // At this moment the event is over for the server, while a phone that is a second behind still
  // shows the larger pack. The price is paid in Gold, so no receipt and no sheet tells when he
  // decided.
  waitUntil(event["e"]);  // for the phone, it is the event's last second
  CHECK(code("purchaseCurrency", {{"slot", "BucksCase"}, {"cost", R"({"c": 0, "a": 200})"}}) == 1);
  CHECK(has("Bucks") - before == 1950);
}

TEST_CASE_FIXTURE(Living, "whoever has paid for an offer gets it, once, however long it has been over") {
  // Shows the offer with an hour to run and then lets 90 days go by, so each purchase below comes
  // long after its end.
  const auto begin = [this](const std::string& pack) {
    CHECK(code("triggerOffer", {{"offerId", pack}}) == 1);
    CHECK(code("offerShown", {{"offerId", pack}, {"expire", std::to_string(server.now() + HOUR)}}) == 1);
    waitUntil(server.now() + 90 * DAY);
  };
  const Form starter{{"slot", "StarterPack"}, {"offer", "Starter"}};
  begin("StarterPack");
  const Form paid = payment("offer.starter", starter);
  CHECK_FALSE(ask("purchaseOffer", paid)["rewards"].empty());
  CHECK(ask("purchaseOffer", paid)["rewards"].empty());  // asked again, as if the answer had been lost
  // The same receipt may be shown again, but a second one for the same offer is refused.
  CHECK(code("purchaseOffer", payment("offer.starter", starter)) == TOO_LATE);

  // This offer costs Gold, and no receipt comes with it, so nothing that he has paid in the store
  // is lost when it is refused.
  begin("RankUp");
  CHECK(code("purchaseOffer", {{"slot", "RankUp"}, {"offer", "RankCrate"}, {"cost", R"({"c": 0, "a": 250})"}}) ==
        TOO_LATE);
  // For the next player, the first one's receipt is used up, though the same offer has been shown
  // to him.
  arrive();
  begin("StarterPack");
  CHECK(code("purchaseOffer", paid) == RECEIPT_USED);
}

TEST_CASE_FIXTURE(Living, "whoever has paid for a piggy bank gets what was in it, also when the next one has begun") {
  constexpr int FULL = 100, FULL_GOLD = 1500;
  // Returns the amount of the first reward, or 0 if the request is refused or brings nothing.
  const auto opened = [this](const Form& paid) {
    const json reply = ask("purchasePiggy", paid);
    return reply["id"] == 1 && !reply["rewards"].empty() ? numberAt(reply["rewards"][0], "amount") : 0;
  };
  // Lets the present bank run out and begins the next one.
  const auto passTime = [this] {
    waitUntil(server.now() + 90 * DAY);
    CHECK(code("refreshPiggy") == 1);
  };
  give(RewardType::PiggyPoints, FULL);
  passTime();
  // No sheet has been reported here: the receipt alone brings the 1500 of the former bank, and
  // does so once. The next receipt finds nothing in the new bank.
  const Form late = payment("piggy.small");
  CHECK(opened(late) == FULL_GOLD);
  CHECK(opened(late) == 0);
  CHECK(opened(payment("piggy.small")) == 0);

  give(RewardType::PiggyPoints, FULL);
  // passTime goes on by 90 days, so this is one second before the next bank begins: the sheet
  // still belongs to the full one.
  openSheet("piggy.small", std::to_string(server.now() + 90 * DAY - 1));
  passTime();
  give(RewardType::PiggyPoints, FULL / 2);
  // Two banks hold something now. The sheet's time picks the former one with 1500. The sheet that
  // is opened next picks the present one, which holds 750 for 50 of 100 points.
  CHECK(opened(payment("piggy.small")) == FULL_GOLD);
  openSheet("piggy.small", std::to_string(server.now()));
  CHECK(opened(payment("piggy.small")) == FULL_GOLD / 2);
}

TEST_CASE_FIXTURE(Living, "whoever shares a phone with somebody who has VIP has none, and reads no error") {
  const Form paid = payment("vip.week", {{"slot", "vip.week"}});
  CHECK(code("purchaseVip", paid) == 1);
  arrive();
  Form silent = paid;
  // With this entry, the receipt of the first player is answered with 1 instead of RECEIPT_USED.
  // The last check shows that it still grants no VIP.
  silent["spec"] = "silent";
  CHECK(code("purchaseVip", silent) == 1);
  CHECK(code("purchaseVip", paid) == RECEIPT_USED);
  CHECK(record()["vipData"].empty());
}

TEST_CASE_FIXTURE(Living,
                  "a week of VIP that is bought during a month doesn't end it, and VIP goes on during a battle") {
  const auto until = [this] { return numberAt(record()["vipData"]["subs"], "expirationDate"); };
  CHECK(code("purchaseVip", payment("vip.month", {{"slot", "vip.month"}})) == 1);
  const int64_t month = until();
  CHECK(code("purchaseVip", payment("vip.week", {{"slot", "vip.week"}})) == 1);
  // A week from now ends before the month does, so the later date has to stay.
  CHECK(until() == month);

  const auto pool = [this] { return numberAt(record()["xpPool"], "xp"); };
  const int64_t full = pool();  // full for players without VIP
  server.ahead += HOUR;
  CHECK(pool() - full == 160);  // 80 without VIP

  const int64_t bucks = has("Bucks");
  battle("with VIP");
  const int64_t earned = has("Bucks") - bucks;
  // The battle begins 10 seconds before VIP ends and is reported 50 seconds after. It must bring
  // as many Bucks as the one with VIP, hence twice that amount in all.
  waitUntil(month - 10);
  CHECK(code("beforebattle", {{"analyticsName", "Deathmatch"}}) == 1);
  server.ahead += 60;
  battle("at the turn");
  CHECK(has("Bucks") - bucks == 2 * earned);
}

TEST_CASE_FIXTURE(Living, "a battle counts for the event in which it began") {
  give(RewardType::ModeSlot, 1, "GroupEvents");
  for (const std::string event : {"TugOfWar", "HeroOfTheWeek"}) {
    CAPTURE(event);
    // The test first goes past the present turn and then to the last minute of the following one,
    // so it doesn't matter how far the present turn has come when it starts.
    waitUntil(eventTurn(event.c_str(), server.now()).end + DAY + HOUR);  // after the pause, if the event has one
    const bool isTug = event == "TugOfWar";
    const char* data = isTug ? "towData" : "hotwBattleData";
    waitUntil(eventTurn(event.c_str(), server.now()).end - 60);
    record();
    // The battle begins a minute before the end and is reported a minute after it. Its points have
    // to appear in the reply, though the record has gone on to the next event by then.
    CHECK(code("beforebattle", {{"analyticsName", "Deathmatch"}}) == 1);
    server.ahead += 120;
    const json reply = battle("during " + event);
    REQUIRE(reply.contains(data));
    CHECK(reply[data]["gp"] > 0);
    const json after = record()["eventsData"][isTug ? "tow" : "hotw"];
    CHECK(after[isTug ? "p" : "pt"] == 0);  // the next event begins with nothing
  }
}

TEST_CASE_FIXTURE(Living, "a battle that is told of on the next day counts for the tasks that he had in it") {
  // The game's content sets how many battles it takes until there are tasks, so the number is read
  // from there.
  for (int i = 0; i < generalNumber("UnlockAssignmentsBattles"); i++) battle("for tasks " + std::to_string(i));
  record();
  CHECK(code("beforebattle", {{"analyticsName", "Deathmatch"}}) == 1);
  server.ahead += DAY;
  login();
  Form end{{"battleId", "last"}, {"analyticsName", "Deathmatch"}, {"heroId", "Sarah"}, {"place", "1"}};
  // The client reports a gain for each of the four tasks that he had when the battle began.
  for (const char* task : {"0", "1", "2", "3"}) end[std::string("Dassignment") + task + "gain"] = "3000";
  // The order counts: `before` is the pass in the battle's reply, and the record is loaded after
  // that. The new day's tasks must still be at 0, while yesterday's gains have been rewarded.
  const json before = ask("battleresult", end)["seasonPass"]["after"], after = record();
  for (const json& task : after["assignments"]["daily"]["a"]) CHECK(task["p"] == 0);
  const json& pass = after["seasonPass"];  // it has grown by the rewards of the tasks
  // The pairs compare the tier first and then the xp, because a pass that has just gained a tier
  // may hold less xp than before.
  CHECK(std::pair(pass["tier"], pass["xp"]) > std::pair(before["level"], before["xp"]));
}

TEST_CASE_FIXTURE(Living, "a crate begins to unlock as soon as the last one is ready on the phone") {
  // One second before the first crate is ready, the phone may already show it as ready, so the
  // next may begin. With 60 seconds left, it may not.
  for (const auto& [seconds, answer] : {std::pair<int64_t, int>(1, 1), {60, TOO_LATE}}) {
    CAPTURE(seconds);
    // The slots are written straight into his record, so the time left is known and no crate has
    // to be won first.
    json player = recordOf(server.database(), playerId, server.now());
    player["crates"]["slots"][0] = {{"c", "crate-wood"}, {"t", 0}, {"o", server.now() + seconds}};
    player["crates"]["slots"][1] = {{"c", "crate-wood"}, {"t", 0}, {"o", -1}};
    keepRecord(server.database(), playerId, player);
    CHECK(code("startUnlockingCrate", {{"crateIndex", "1"}, {"vipqueue", "False"}}) == answer);
  }
}

TEST_CASE_FIXTURE(Living, "tokens buy what the window shows, or nothing") {
  give(RewardType::ModeSlot, 1, "GroupEvents");
  // 1000 tokens cover both purchases at 60 each, so a refusal below can't come from a lack of
  // tokens.
  give(RewardType::Currency, 1000, "HeroTokens");
  const Form cards{{"group", "0"}, {"slot", "1"}, {"cost", R"({"c":6,"a":60})"}};
  waitUntil(eventTurn("HeroOfTheWeek", server.now()).end - 10);
  record();
  CHECK(code("purchaseHotwShop", cards) == 1);
  // This leads from 10 seconds before the end of the week to 2 seconds after it.
  server.ahead += 12;
  CHECK(code("purchaseHotwShop", cards) == TOO_LATE);
  battle("which renews the week");
  // The battle has renewed the week on the server, but the client hasn't loaded the new window
  // yet. Buying works again after refreshHotw.
  CHECK(code("purchaseHotwShop", cards) == TOO_LATE);
  CHECK(code("refreshHotw") == 1);
  CHECK(code("purchaseHotwShop", cards) == 1);
}

TEST_CASE_FIXTURE(Living, "an upgrade holds that reaches the server only with the next start of the game") {
  // Packs a command the way it travels in a buffer with another request. The drawn number keeps
  // the bufferIds of the commands apart.
  const auto command = [](const char* id, const json& form) {
    return Form{
        {"buffer0",
         json{{{"Item2", {{"bufferId", id + std::to_string(std::rand())}}}}, {{"Item1", id}, {"Item2", form}}}.dump()}};
  };
  // One command is sent at a time, so the first entry of the reply is its result.
  const auto isDone = [](const json& reply) { return reply["bfs"].begin().value()["id"] == 1; };
  give(RewardType::Currency, 10000, "Atoms");
  give(RewardType::BoosterCard, 1, R"({"id":"MedkitBoost","h":"Sarah"})");
  // A booster's last tier can only be bought in the last part of a season.
  waitUntil((server.now() / SEASON + 1) * SEASON - HOUR);
  record();
  for (int tier = 2; tier <= 5; tier++) {
    // The last tier is bought before the season ends, but the server gets the command only in the next season.
    if (tier == 5) server.ahead += 3 * DAY;
    // The cost doubles with each tier: 10 << 1 is 20 for tier 2, and then come 40, 80 and 160.
    const json form{{"hero", "Sarah"}, {"booster", "MedkitBoost"}, {"targetTier", tier}, {"cost", 10 << (tier - 1)}};
    CHECK(isDone(ask("getplayerdata", command("convertbooster", form))));
  }
}

TEST_CASE_FIXTURE(Living, "a clan's page is old as soon as its war is over") {
  CHECK(code("createClan", {{"cost", "300"}, {"clanName", "My own crew"}, {"clanIco", "0-3"}, {"clanFlag", "1"}}) == 1);
  // The division drops what has passed of the day, so this is 30 seconds before the next one
  // begins. The page has to be loaded again 5 seconds after that turn.
  waitUntil((server.now() / DAY + 1) * DAY - 30);
  CHECK(ask("refreshClanData")["alliance"]["refresh"] == (server.now() / DAY + 1) * DAY + 5);
}

TEST_CASE_FIXTURE(Living, "what a season brought is due when it ends, and comes by letter") {
  // With the same early start for all seasons, each of them takes its turn, so the hero of the
  // pass changes from one to another.
  json seasons = liveContent("Season")["seasons"];
  for (json& season : seasons) season["from"] = "1970-01-01";
  const ChangedContent allTakeTurns("Season", "/seasons", seasons);
  CHECK(code("debugsetseasonpasstier", {{"tier", "3"}}) == 1);
  CHECK(code("debugsetmasterylevel", {{"level", "2"}}) == 1);
  CHECK(code("purchasePass", payment("pass.base", {{"bundle", "False"}})) == 1);
  CHECK(code("claimSeasonPass", {{"tier", "1"}, {"legendary", "0"}}) == 1);
  const auto letters = [this] {
    json found = json::array();
    // The reply needs a name: in a range-for before C++23, the temporary behind [] would be gone
    // before the first letter is read.
    const json all = ask("getallmessages")["inbox"]["messages"];
    for (const json& letter : all)
      if (letter["title"] == liveContent("Letters")["owed"]["title"]) found.push_back(letter);
    return found;
  };
  CHECK(letters().empty());
  // Looks up the season at the time of the call, so it gives the former hero here and another one
  // after the wait.
  const auto heroOfPass = [this] { return seasonOf(server.now())["pass"][1]["l"]; };
  const json former = heroOfPass();
  waitUntil((server.now() / SEASON + 2) * SEASON + HOUR);  // he was away for a whole season
  // His data are loaded first, which turns the season for him. The letter has to hold what he
  // reached in the season that he played, not in the one that he missed.
  const json player = record();
  REQUIRE(letters().size() == 1);
  CHECK(letters()[0]["rewards"].size() >= 3);  // from the pass, free and paid, and from his heroes' mastery
  // The :: is needed, because inside the fixture its own method for currencies hides the function
  // of this name.
  CHECK(::has(letters()[0]["rewards"], former));
  CHECK(player["seasonPass"]["lp"] == 0);

  CHECK(heroOfPass() != former);
  CHECK(code("debugsetseasonpasstier", {{"tier", "2"}}) == 1);
  CHECK(code("purchasePass", payment("pass.base", {{"bundle", "False"}})) == 1);
  // A claim in the new season must give the new hero, although the former one was still owed until
  // now.
  const json hero = ask("claimSeasonPass", {{"tier", "2"}, {"legendary", "1"}})["rewards"][0];
  CHECK(hero["param"] == heroOfPass()["param"]);
}

namespace {
// A pass as the store sells it, with the request that reports its purchase; `withTiers` becomes
// the form's `bundle`.
struct PassOnSale {
  const char *event, *request, *product;       // event: null for the season's pass
  bool withTiers = false, isHalfPaid = false;  // isHalfPaid: he has the pass, and buys its extra tiers
};
// Seconds after the end of the pass's season or event, negative before it.
struct PassPayment {
  // For example, {-180, 120, 130} opens the sheet three minutes before the end, pays two minutes
  // after it, and reports that 10 seconds later.
  int64_t opened, paid, told;  // when the store's sheet opens, when he pays, and when his client reports that
  int64_t loads = -HOUR;       // when his data were last downloaded, on whichever phone
  const char* says = nullptr;  // what his client says of `opened`, if it isn't the truth
  int64_t reached = 10;        // tiers of the season's pass; for an event, 50 points each
};
}  // namespace

// Returns what such a purchase brings by letter, and whether the player has the next pass, too.
static json broughtBy(const PassOnSale& pass, const PassPayment& payment) {
  // Each call has a player and a server of its own, so two results can be compared as a whole.
  Living player;
  player.give(RewardType::ModeSlot, 1, "GroupEvents");
  int64_t end = (player.server.now() / SEASON + 1) * SEASON;
  // The present turn may be nearly over, so the next one is taken; the 3 days lead past a pause
  // between them.
  if (pass.event) end = eventTurn(pass.event, eventTurn(pass.event, player.server.now()).end + 3 * DAY).end;
  player.waitUntil(end - HOUR);
  player.record();
  // His progress is written straight into the record, after it was loaded in this season: by
  // default 10 tiers, or 500 points in an event.
  json known = recordOf(player.server.database(), player.playerId, player.server.now());
  if (!pass.event) known["seasonPass"].update({{"tier", payment.reached}, {"lp", int(pass.isHalfPaid)}});
  else if (pass.event == std::string("TugOfWar")) known["eventsData"]["tow"]["p"] = 50 * payment.reached;
  else known["eventsData"]["hotw"]["pt"] = 50 * payment.reached;
  keepRecord(player.server.database(), player.playerId, known);
  const std::string opened = payment.says ? payment.says : std::to_string(end + payment.opened);
  // The clock is to go forward, so the download takes its place before the payment or after it.
  // The default time, an hour before the end, just repeats the load above.
  if (payment.loads < payment.paid) {
    player.waitUntil(end + payment.loads);
    player.record();
  }
  player.waitUntil(end + payment.paid);
  const Form form = player.payment(pass.product, {{"bundle", pass.withTiers ? "True" : "False"}});
  if (payment.loads >= payment.paid) {
    player.waitUntil(end + payment.loads);
    player.record();
  }
  player.waitUntil(end + payment.told);
  player.openSheet(pass.product, opened);  // the server may hear of it only now, with the purchase
  CHECK(player.code(pass.request, form) == 1);
  // If everything was in time, the end is still to come. Five seconds after it, what he is owed
  // can arrive by letter. A clock that is further on isn't turned back.
  player.waitUntil(std::max(player.server.now(), end + 5));
  const json after = player.record();
  // Amounts are added up by type and param, so it doesn't matter how the rewards are spread over
  // the letters.
  json sums = json::object();
  const json letters = player.ask("getallmessages")["inbox"]["messages"];
  for (const json& letter : letters)
    if (letter["title"] == "ID_OwedLetter")
      for (const json& reward : letter["rewards"])
        add(sums[reward["type"].dump() + reward.value("param", "")], reward["amount"]);
  const json& events = after["eventsData"];
  // The season or event has ended by now, so a pass that he holds here is the next one.
  const bool hasNext =
      after["seasonPass"]["lp"] != 0 || events["tow"]["pass"] == true || events["hotw"]["pass"] == true;
  return {sums, hasNext};
}
TEST_CASE("a pass is the one that its window showed when the store's sheet opened, and no other") {
  for (const PassOnSale& pass : {PassOnSale{nullptr, "purchasePass", "pass.base"},
                                 {nullptr, "purchasePass", "pass.full", true},
                                 {nullptr, "purchasePass", "pass.bundle", true, true},
                                 {"TugOfWar", "purchaseTowPass", "tow.pass"},
                                 {"HeroOfTheWeek", "purchaseHotwPass", "hotw.pass"}}) {
    CAPTURE(std::string(pass.product));
    // Opened, paid and reported before the end: this is what the pass of that time brings, and the
    // later payments are measured by it.
    const json inTime = broughtBy(pass, {-180, -120, -60});
    CHECK(inTime[1] == false);
    for (const PassPayment& late : {PassPayment{-180, -120, HOUR},
                                    {-180, 120, 130},               // the sheet was left open
                                    {-180, DAY, DAY + 60},          // somebody else had to approve it
                                    {-180, DAY, DAY + 60, HOUR},    // as before, and another phone has loaded the next
                                    {-180, 120, 2 * DAY, 2 * DAY},  // his program was closed meanwhile
                                    {60, 120, 130}})                // his window still showed the former one
      CHECK(broughtBy(pass, late) == inTime);
    const PassPayment tooLate{-180, 5 * DAY, 5 * DAY + 10, HOUR};  // no payment takes so long
    if (pass.isHalfPaid) {
      CHECK(broughtBy(pass, tooLate) == inTime);  // he hasn't the next pass, so he can't have paid for its tiers
      continue;
    }
    // Here the sheet opens after the turn, with the new data loaded. He gets the next pass, and
    // the letter differs because he hadn't bought the former one.
    const json next = broughtBy(pass, {120, 130, 140, 60});
    CHECK(next[1] == true);
    CHECK(next[0] != inTime[0]);
    CHECK(broughtBy(pass, tooLate) == next);
    // A time that can't be true counts as if the sheet had opened after the turn.
    CHECK(broughtBy(pass, {0, 120, 130, 60, "-99999999999"}) == next);
    // The former pass would bring nothing without progress, so the payment goes to the next one
    // although the sheet opened in time.
    if (!pass.withTiers)
      CHECK(broughtBy(pass, {-180, 120, 130, 125, nullptr, 0})[1] == true);  // he had reached nothing
  }
}

TEST_CASE_FIXTURE(Living, "whoever buys the pass has not seen yet that he can buy further tiers") {
  const auto buy = [&](const char* product, const char* withTiers) {
    // It is marked as seen first, so that false after the purchase shows that the purchase has
    // reset it.
    CHECK(code("legendaryPassShown") == 1);
    CHECK(code("purchasePass", payment(product, {{"bundle", withTiers}})) == 1);
    return record()["seasonPass"]["lps"];
  };
  CHECK(buy("pass.base", "False") == false);
  CHECK(buy("pass.bundle", "True") == true);  // nothing is left that he could buy
}

// A player has reached a lot in a season and its events. He claims the first of every `claimsOneOf` rewards, and leaves
// the others. Then the clock is wrong by some days, and is set right. Returns what he has in the next season, without
// the things that are drawn by lot.
static json wealthAfter(int claimsOneOf, int64_t wrongDays) {
  Living player;
  player.give(RewardType::ModeSlot, 1, "GroupEvents");
  player.waitUntil((player.server.now() / SEASON + 1) * SEASON + DAY / 2);
  // Looked up now, because another season will have begun when the result is put together.
  const std::string heroOfPass = passOf(player.server.now() / SEASON)[1]["l"]["param"];
  // record() runs before recordOf reads the database, so the row that is changed here already
  // belongs to the new season.
  json reached = recordOf(player.server.database(), player.playerId, player.record()["time"]["timestamp"]);
  reached["seasonPass"].update({{"lp", 2}, {"tier", 20}});
  reached["eventsData"]["hotw"].update({{"pt", 500}, {"pass", true}});
  reached["eventsData"]["tow"].update({{"p", 500}, {"pass", true}});
  reached["masteryPathData"]["data"]["Sarah"] = {{"level", 5}, {"xp", 0}, {"lvlShown", 0}, {"cl", json::array()}};
  keepRecord(player.server.database(), player.playerId, reached);
  int seen = 0;
  const auto mayClaim = [&](const char* id, const Form& form) {
    // With 1 he claims all, with 2 the first, the third and so on. The loops make 21 rounds of 9
    // offers, 189 in all, so with 1000 he claims just the first. The replies aren't checked, since
    // some numbers lie beyond what he has reached, such as mastery levels above 5.
    if (seen++ % claimsOneOf == 0) player.ask(id, form);
  };
  for (int i = 0; i <= 20; i++) {
    const std::string number = std::to_string(i);
    for (const char* track : {"0", "1", "2"}) mayClaim("claimSeasonPass", {{"tier", number}, {"legendary", track}});
    for (const char* event : {"claimHotw", "claimTow"}) {
      mayClaim(event, {{"level", number}});
      mayClaim(event, {{"level", number}, {"pass", "1"}});
    }
    for (const char* node : {"0", "1"})
      mayClaim("claimMasteryPath", {{"heroId", "Sarah"}, {"level", number}, {"nodeIndex", node}});
  }
  // The clock goes wrong, is set right by the opposite step, and then goes on by one season. He
  // logs in and loads his data each time, so the server meets him at each of these times.
  for (const int64_t days : {wrongDays, -wrongDays, SEASON / DAY}) {
    player.server.ahead += days * DAY;
    player.login();
    player.record();
  }
  const json letters = player.ask("getallmessages")["inbox"]["messages"];
  // What came by letter has to be claimed, too, before his wealth is compared.
  for (const json& letter : letters)
    if (letter["title"] == "ID_OwedLetter")
      CHECK(player.code("claimmessage", {{"messageId", letter["messageId"]}}) == 1);
  json after = player.record();
  std::ranges::sort(after["titles"]["o"].get_ref<json::array_t&>());  // the order of the titles doesn't matter
  return {after["wallet"]["c"]["Shards"], after["wallet"]["c"]["HeroTokens"],
          after["xpPool"]["dbl"],         after["icons"]["o"],
          after["titles"]["o"],           after["heroes"]["heroes"].contains(heroOfPass)};
}
TEST_CASE("what was reached comes once, claimed or by letter, whatever the clock did meanwhile") {
  const json all = wealthAfter(1, 0);
  // Makes sure that there is something to compare; otherwise, empty results would be equal as
  // well.
  CHECK(all[1] > 0);
  for (const auto& [claimsOneOf, wrongDays] : {std::pair(1000, 0), {2, 0}, {3, 7}, {2, 33}, {3, -33}, {2, -60}}) {
    CAPTURE(claimsOneOf);
    CAPTURE(wrongDays);
    CHECK(wealthAfter(claimsOneOf, wrongDays) == all);
  }
}

TEST_CASE("a season comes back with its number, once a wrong clock is set right") {
  constexpr int64_t NOW = 700;
  // Seasons 698 and 699 stand for a clock that was set back, 701 and 750 for one that was set
  // ahead.
  for (const int64_t wrong : {NOW - 2, NOW - 1, NOW + 1, NOW + 50}) {
    CAPTURE(wrong);
    json player = newPlayer("somebody", NOW * SEASON);
    const auto live = [&player](int64_t season) { renew(player, season * SEASON + DAY); };
    for (int64_t season = NOW - 4; season <= NOW; season++) live(season);
    player["seasonPass"].update({{"lp", 2}, {"tier", 1}, {"cr", {1}}, {"cl", {1}}, {"cp", {1}}});
    player["trophies"]["trophies"]["Sarah"]["tr"] = 3000;
    player["eventsData"]["hotw"]["pass"] = true;
    rankAnew(player);
    const json before = player;
    live(wrong);
    CHECK(player["seasonPass"]["lp"] == 0);
    const bool isClaimed = !takeRankReward(player).empty();
    // From 701 or 750, season 700 is over and its reward can be taken. From 698 or 699 it isn't,
    // so there is nothing to take.
    CHECK(isClaimed == (wrong > NOW));
    live(NOW);
    // The season returns as it was, even if its reward has been taken meanwhile. That fact has to
    // be kept outside these four parts, since the check after the next turn depends on it.
    for (const char* part : {"seasonPass", "masteryPathData", "trophies", "eventsData"}) {
      CAPTURE(std::string(part));
      CHECK(player[part] == before[part]);
    }
    live(NOW + 1);
    CHECK(player["seasonPass"]["lp"] == 0);
    CHECK(player["trophies"]["rankReward"].empty() == isClaimed);  // each season's reward comes once
    live(NOW + 2);
    // The number is kept modulo 100, so season 701 appears as 1.
    CHECK(player["trophies"]["lastvisnum"] == (NOW + 1) % 100);
  }
}

TEST_CASE("trophies won after a wrong clock was set right stay when the season ends that it had foretold") {
  constexpr int64_t NOW = 700;
  json player = newPlayer("somebody", NOW * SEASON);
  // The hero's count and the overall one have to grow together before the rank is found anew.
  const auto win = [&player](int64_t count) {
    add(player["trophies"]["trophies"]["Sarah"]["tr"], count);
    add(player["trophies"]["overall"], count);
    rankAnew(player);
  };
  renew(player, NOW * SEASON);
  win(1000);
  // The clock shows season 701 for a while and then 700 again. The 2000 trophies won afterwards
  // must join the first 1000, and the reward must follow from 3000, not from what was computed on
  // the first visit to 701.
  for (const int64_t season : {NOW + 1, NOW}) renew(player, season * SEASON + DAY);
  win(2000);
  const json rewards = seasonRewards(player["trophies"]);
  renew(player, (NOW + 1) * SEASON);
  CHECK(trophiesOf(player) == 3000);
  CHECK(player["trophies"]["rankReward"] == rewards);
}

TEST_CASE("whoever was away for months hears of the season that he played") {
  json player = newPlayer("somebody", 0);
  renew(player, 45 * SEASON);
  // Seasons 46 and 47 passed without him, so he is told of 45, not of the one just before this.
  renew(player, 48 * SEASON);
  CHECK(player["trophies"]["lastvisnum"] == 45);
}

TEST_CASE("a season's reward comes once, though the clock is set back across the begin of another") {
  for (const int away : {0, 1})                   // how many whole seasons he stays away at first
    for (int claims = 0; claims < 8; claims++) {  // each bit: whether he claims at that visit
      CAPTURE(away);
      CAPTURE(claims);
      // `claims` runs through all choices: 5, for example, is 101 in binary, so he claims at the
      // first and the third visit.
      json player = newPlayer("somebody", 0);
      renew(player, 0);
      player["trophies"]["trophies"]["Sarah"]["tr"] = 3000;
      rankAnew(player);
      const json expected = seasonRewards(player["trophies"]);
      for (const int visit : {0, 1, 2}) {
        // With `away` at 0 the visits fall into seasons 1, 0 and 1; with 1, into 2, 1 and 2.
        renew(player, (visit == 1 ? away : away + 1) * SEASON + DAY);
        const json claimed = claims >> visit & 1 ? takeRankReward(player) : json::array();
        // What he claims is put by hand where the last turn puts what he has left unclaimed. The
        // list must therefore equal one season's reward, whatever he chose: nothing twice and
        // nothing lost.
        for (const json& reward : claimed) owe(player, reward);
      }
      renew(player, (away + 2) * SEASON);
      CHECK(player["server"]["owed"] == expected);
    }
}
