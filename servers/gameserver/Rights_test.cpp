// What a changed client may ask for, and doesn't get.
#include <doctest/doctest.h>

#include "servers/gameserver/Chat.h"
#include "servers/gameserver/Newcomer.h"

namespace {
// Sends requests by bare name and form, so a test can put whatever it likes in a field. code()
// gives the "id" of the answer, which is 1 for an accepted request and another number for a
// refusal.
struct Asking : Newcomer {
  int64_t code(const std::string& id, Form form = {}) { return ask(id, std::move(form))["id"]; }
  json record() { return ask("getplayerdata")["playerData"]; }
  // Checks that the gift arrived, since what follows a gift would otherwise fail for want of it.
  // It needs a server with testers: without them the same request brings 4001, as a test below
  // shows.
  void give(int type, int64_t amount, const std::string& what = "") {
    CHECK(code("debugAddReward",
               {{"type", std::to_string(type)}, {"amount", std::to_string(amount)}, {"params", what}}) == 1);
  }
  // A command that travels with a request.
  static std::pair<std::string, std::string> command(int number, const char* id, const json& form) {
    // For command(0, "friendrequest", form) the field is "buffer0", and its value is a JSON array
    // of two objects: the first holds the bufferId "friendrequest0", the second holds the
    // request's name as Item1 and its form as Item2.
    return {"buffer" + std::to_string(number),
            json{{{"Item2", {{"bufferId", id + std::to_string(number)}}}}, {{"Item1", id}, {"Item2", form}}}.dump()};
  }
};
}  // namespace

TEST_CASE_FIXTURE(Asking, "only those offers open that there are, for heroes, weapons and currencies of their kind") {
  struct {
    const char *pack, *variant;
    bool isThere;
  } cases[] = {{"LevelUp", "", true},
               {"LevelUp", "again", false},
               {"HeroBundle", "Zoe", true},
               {"HeroBundle", "Nobody", false},
               {"CurrencyPack", "Gold", true},
               {"CurrencyPack", "Shards", false},
               {"HeroWeapon", "Sarah-Longshot", true},
               {"HeroWeapon", "Sarah-Anvil", false},
               {"HeroWeapon", "Sarah", false},
               {"HeroWeapon", "", false}};
  // A refusal with whatever code counts as "not there". The message names pack and variant, as the
  // line is the same for all cases.
  for (const auto& [pack, variant, isThere] : cases)
    CHECK_MESSAGE((code("triggerOffer", {{"offerId", pack}, {"variantId", variant}}) == 1) == isThere, pack, variant);
}

TEST_CASE_FIXTURE(Asking, "an offer that has ended isn't sold for gold, whatever else is shown") {
  CHECK(code("triggerOffer", {{"offerId", "LevelUp"}}) == 1);
  // Sets the offer's end to the present moment, so that the ten seconds added next put it in the
  // past.
  CHECK(code("offerShown", {{"offerId", "LevelUp"}, {"expire", std::to_string(server.now())}}) == 1);
  server.ahead += 10;
  const Form wish{{"slot", "LevelUp"}, {"offer", "LevelCrate"}, {"cost", R"({"c":0,"a":150})"}};
  CHECK(code("purchaseOffer", wish) == TOO_LATE);
  // The same wish with a receipt must fail in the same way: a receipt that comes with a price in
  // gold doesn't reopen the offer.
  Form withReceipt = wish;
  withReceipt["purchaseReceipt"] = "found somewhere";
  CHECK(code("purchaseOffer", withReceipt) == TOO_LATE);
}

TEST_CASE_FIXTURE(Asking, "a crate's time is shortened by so many ads, and no more") {
  const auto shorten = [&] { return code("crateshortenunlocking", {{"slot", "1"}}); };
  give(8, 20);  // 20 crate tokens: they make a crate in slot 0 and one in slot 1
  // Three ads are taken. On the fourth, shortenUnlocking() finds one of its limits reached, the
  // day's or the crate's, and refuses.
  for (int64_t expected : {1, 1, 1, 4001}) CHECK(shorten() == expected);
}

TEST_CASE_FIXTURE(Asking, "assignments begin once a day, whoever asks for them, and wherever he says that he is") {
  const auto claim = [&] {
    // The progress is set first, so that a refused claim can't be put down to an unfinished
    // assignment.
    ask("debugSetAssignmentProgress", {{"group", "D"}, {"assignmentId", "0"}, {"value", "100000"}});
    return code("claimassignments", {{"group", "D"}, {"aIndex", "0"}});
  };
  // A claimed assignment leaves null in its place in the list, and a new day fills that place
  // again.
  const auto isClaimed = [](const json& all) { return all["daily"]["a"][0].is_null(); };
  record();
  server.ahead += DAY;
  CHECK(ask("refreshAssignments")["assignmentsData"]["daily"]["refresh"] > server.now());
  CHECK(claim() == 1);
  CHECK(isClaimed(record()["assignments"]));
  // A changed client names, again and again, a time zone in which midnight is a minute away. At most one of these
  // midnights may begin a new day.
  int days = 0;
  for (int i = 0; i < 5; i++) {
    // Local time is UTC plus the offset, so this offset makes it one minute to midnight. At 18:00
    // UTC it is 86400 - 64800 - 60 = 21540 seconds. At 06:00 it would be 64740, more than half a
    // day, so a day is taken off and -21660 is sent, which names the same midnight.
    const int64_t untilMidnight = DAY - server.now() % DAY - 60;
    ask("getplayerdata",
        {{"utcOffset", std::to_string(untilMidnight > DAY / 2 ? untilMidnight - DAY : untilMidnight)}});
    // One second more than the minute that was left, so the claimed midnight has passed when the
    // assignments are refreshed.
    server.ahead += 61;
    // Still null means that no new day began. Otherwise the assignment is claimed again, so that
    // the next round can tell a further new day from this one.
    if (isClaimed(ask("refreshAssignments")["assignmentsData"])) continue;
    days++;
    CHECK(claim() == 1);
  }
  CHECK(days <= 1);
}

TEST_CASE_FIXTURE(Asking, "nobody is invited to a party by strangers") {
  const std::string anna = playerId;
  // Keeps Anna's credentials, because arrive() puts a new player in her place.
  Form hers = known;
  arrive();
  CHECK(code("partyinvite", {{"toinvite", anna}}) == 4192);
  CHECK(code("friendrequest", {{"toadd", anna}}) == 1);
  // From here Anna asks again, while playerId still names the newcomer. That is why she can name
  // him by it in the next two requests.
  std::swap(known, hers);
  CHECK(code("friendaccept", {{"toadd", playerId}}) == 1);
  CHECK(code("partyinvite", {{"toinvite", playerId}}) == 1);
}

TEST_CASE_FIXTURE(Asking, "on a server without testers nobody gives himself anything") {
  server.hasTesters = false;
  const json before = record()["wallet"];
  CHECK(code("debugAddReward", {{"type", "4"}, {"amount", "500"}, {"params", "Gold"}}) == 4001);
  // The same wish, packed into another request, must not get round the refusal. The answer's code
  // isn't looked at here: the wallet decides.
  ask("processbuffer", {command(0, "debugAddReward", {{"type", "4"}, {"amount", "500"}, {"params", "Gold"}})});
  CHECK(record()["wallet"] == before);
}

TEST_CASE_FIXTURE(Asking, "what came to nothing is told to nobody, and what travels with a request counts for it") {
  const std::string anna = playerId;
  arrive();
  // Empties the list of pushes, so that the check below sees just those of the request that fails.
  server.takePushes();
  // The friend request is well formed, but the second buffer is cut-off JSON. The whole request
  // fails, so Anna must not hear of the part that came before.
  CHECK(code("processbuffer", {command(0, "friendrequest", {{"toadd", anna}}), {"buffer1", "cut o"}}) == 4001);
  CHECK(server.takePushes().empty());
  // The new name must already be in the answer, so the command that travels along has to be
  // carried out before the profile is put together.
  const json profile = ask("playerprofile", {{"playerId", playerId},
                                             command(0, "changeplayername", {{"newName", "Annabel"}, {"cost", "0"}})});
  CHECK(profile["profile"]["playerName"] == "Annabel");
}

TEST_CASE_FIXTURE(Asking, "whoever has signed in on another device neither speaks nor hears on the former one") {
  struct : ChatSession {
    int heard = 0;
    void send(const std::string&) override { heard++; }
  } former;
  former.playerId = playerId;
  // The session keeps the token of the first sign-in. Signing in again with the same proof
  // replaces that token, and the session no longer counts.
  former.token = known["token"];
  Chat chat(server);
  chat.enter(former);
  chat.receive(former, "SUBSCRIBE\nid:1\ndestination:/topic/" + playerId + "\n\n");
  chat.push(playerId, 1);
  CHECK(former.heard == 1);
  CHECK(code("registerorlogin", {{"firebaseToken", proof}, {"token", ""}}) == 1);
  chat.push(playerId, 1);
  // The count stays at 1: the second push didn't reach the former device.
  CHECK(former.heard == 1);
  CHECK_THROWS_AS(chat.receive(former, "SUBSCRIBE\nid:2\ndestination:/topic/QV_1_GLOBAL\n\n"), std::invalid_argument);
}

TEST_CASE_FIXTURE(Asking, "nobody fills the server with what only he says") {
  const std::string length(3 << 20, 'x');
  // An id of 3 << 20, that is 3145728, characters is accepted. A different one, longer by a
  // character and sent after it, is refused, and the player can still be served.
  CHECK(code("tutorialfinished", {{"tutorialId", length}}) == 1);
  CHECK(code("tutorialfinished", {{"tutorialId", length + "y"}}) == 4001);
  CHECK(code("healthcheck") == 1);
}

TEST_CASE_FIXTURE(Asking, "nobody pays for a picture that he has") {
  record();
  // Puts a deal straight into the record. One piece is left ("p") and no pause runs ("t"), so
  // takeDeal() can't refuse it as sold out.
  server.database().run("UPDATE players SET record = json_set(record, '$.shop.daily.dd[0]', json(?)) WHERE id = ?",
                        {R"({"r": {"type": 18, "amount": 1}, "c": {"c": 0, "a": 10}, "t": 0, "p": 1})", playerId});
  const json purse = record()["wallet"];
  CHECK(code("purchaseDeal", {{"slot", "0"}, {"cost", R"({"c":0,"a":10})"}}) == TOO_LATE);
  CHECK(record()["wallet"] == purse);
}

TEST_CASE_FIXTURE(Asking, "the shop sells a thing as often as its limit says, and no more") {
  record();
  const Form wish{{"slot", "GoldAd"}, {"cost", R"({"c":125,"a":0})"}};
  // The count is written into the record instead of buying five times. With 5 countPurchase()
  // refuses; with 4 the fifth purchase goes through.
  for (const auto& [bought, expected] : {std::pair("5", int64_t(TOO_LATE)), {"4", 1}}) {  // its limit is 5
    server.database().run("UPDATE players SET record = json_set(record, '$.shop.cd.use.GoldAd', json(?)) WHERE id = ?",
                          {bought, playerId});
    CHECK(code("purchaseCurrency", wish) == expected);
  }
}

TEST_CASE_FIXTURE(Asking, "VIP spares some defeats each day") {
  record();
  server.ahead += DAY;
  CHECK(record()["trophies"]["vipProt"] == 0);
}
