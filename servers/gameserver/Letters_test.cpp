#include <doctest/doctest.h>

#include <chrono>

#include "framework/content/tables/ConstantTables.h"
#include "servers/gameserver/ChangedContent.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/LetterRequests.h"
#include "servers/gameserver/Newcomer.h"

namespace {
// A player for whom events are open.
struct Player : Newcomer {
  Player() { ask("debugAddReward", {{"type", "16"}, {"amount", "1"}, {"params", "GroupEvents"}}); }
  json record() { return recordOf(server.database(), playerId, server.now()); }
  void change(const std::function<void(json& player)>& how) {
    json player = record();
    how(player);
    keepRecord(server.database(), playerId, player);
  }
  json letters() {
    json owed = json::array();
    const json all = ask("getallmessages")["inbox"]["messages"];
    for (const json& letter : all)
      if (letter["title"] == "ID_OwedLetter") owed.push_back(letter);
    return owed;
  }
  void toNextWeek() { pass(WEEK - server.now() % WEEK + 1); }
};
}  // namespace

static json summary(const json& rewards) {  // {"Gold": 40, "crate-wood": 1}
  json sums = json::object();
  for (const json& reward : rewards) add(sums[reward.value("param", "")], reward["amount"]);
  return sums;
}

TEST_CASE_FIXTURE(Player, "what was reached and not claimed when its event ended comes in a letter") {
  ask("getplayerdata");
  change([](json& player) {
    json& week = player["eventsData"]["hotw"];
    week["pt"] = 300;  // enough for three tiers
    week["ncl"] = {0};
    week["pass"] = true;
    for (json& slot : player["modeSlots"]["es"]["s"]) slot["fs"] = SLOT_WON;
  });
  toNextWeek();
  const json ofWeek{{"HeroTokens", 40 + 40 + 80}, {"Gold", 40}, {"crate-wood", 1}},
      ofMode{{"Gold", 20}, {"Bucks", 100}, {"crate-wood", 1}, {"Shards", 30}, {"crate-steel", 1}};
  SUBCASE("all at once for whoever was away") {
    ask("getplayerdata");
    json all = ofWeek;
    for (const auto& [what, amount] : ofMode.items()) add(all[what], amount);
    REQUIRE(letters().size() == 1);
    CHECK(summary(letters()[0]["rewards"]) == all);
    const std::string id = letters()[0]["messageId"];
    CHECK(summary(ask("claimmessage", {{"messageId", id}})["rewards"]) == all);
    CHECK(ask("claimmessage", {{"messageId", id}})["id"] == NOT_VALID);
  }
  SUBCASE("with the answer for whoever is there") {
    const json first = ask("refreshHotw")["message"], second = ask("finisheventmode")["message"];
    CHECK(summary(first["rewards"]) == ofWeek);
    CHECK(summary(second["rewards"]) == ofMode);
    CHECK(letters() == json{first, second});  // the same letters as in the answers, with the same numbers
  }
  ask("getplayerdata");
  CHECK(letters().size() <= 2);
}

TEST_CASE_FIXTURE(Player, "a gift may wait for good") {
  auto& days = const_cast<MessagesConfigRow&>(rowOf<MessagesConfig>("MessagesConfig", "unclaimedRewardsExpiration"));
  const int32_t former = std::exchange(days.Value, 0);
  ask("getplayerdata");
  change([](json& player) {
    for (json& slot : player["modeSlots"]["es"]["s"]) slot["fs"] = SLOT_WON;
  });
  toNextWeek();
  ask("getplayerdata");
  pass(365 * DAY);
  REQUIRE(letters().size() == 1);
  CHECK(letters()[0]["expiration"] < server.now() + INT32_MAX);  // clients count down in 32 bits
  days.Value = former;
}

TEST_CASE_FIXTURE(Player, "a mode's slot for VIP is due to whoever had VIP when he was last here") {
  ask("getplayerdata");
  change([this](json& player) {
    for (json& slot : player["modeSlots"]["es"]["s"]) slot["fs"] = SLOT_WON;
    player["vipData"]["subs"]["expirationDate"] = server.now() + HOUR;
  });
  toNextWeek();
  CHECK(summary(ask("finisheventmode")["message"]["rewards"])["Gold"] == 20 + 60);
}

TEST_CASE_FIXTURE(Player, "tasks that are done but not claimed when their day ends count all the same") {
  ask("getplayerdata");
  change([](json& player) {
    json& tasks = player["assignments"]["daily"];
    for (json& task : tasks["a"])
      task.update({{"p", task["t"]}, {"r", {reward(RewardType::SeasonPassExperience, 10)}}});
    tasks["a"][0] = nullptr;  // claimed
    tasks["goal"].update({{"p", 1}});
    tasks["goal"]["m"][0]["c"] = true;
  });
  pass(DAY);
  ask("getplayerdata");
  CHECK(record()["seasonPass"]["xp"] == 2 * 10);  // only owners of the pass get the last task's reward
  const json all = letters();
  REQUIRE(all.size() == 1);
  CHECK(summary(all[0]["rewards"]) == json{{"crate-wood", 1}});
  CHECK(record()["assignments"]["daily"]["goal"]["p"] == 0);
}

TEST_CASE_FIXTURE(Player, "a letter brings something else in place of a hero that the player has by now") {
  ask("pickHero", {{"heroId", "Sarah"}});
  change([](json& player) { owe(player, reward(RewardType::HeroSkin, 0, "Sarah")); });
  const json granted = ask("claimmessage", {{"messageId", letters().at(0)["messageId"]}})["rewards"];
  CHECK(summary(granted) == json{{"Gold", 1500}});
}

TEST_CASE("tasks that the pass's owner has done count for it, where their day ends after the season") {
  for (const int pass : {0, 1}) {
    CAPTURE(pass);
    json player = newPlayer("somebody", 0);
    player["time"]["utcOffset"] = -5 * HOUR;
    renew(player, SEASON - 1);
    player["seasonPass"]["lp"] = pass;
    json& tasks = player["assignments"]["daily"];
    for (json& task : tasks["a"])
      task.update({{"p", task["t"]}, {"r", {gold(7), reward(RewardType::SeasonPassExperience, 1)}}});
    renew(player, SEASON + HOUR);
    CHECK(tasks["a"][0].is_object());  // task 0 isn't part of the pass, so the season's end doesn't claim it
    CHECK(tasks["a"][3].is_null() == (pass == 1));
    CHECK(tasks["goal"]["p"] == pass);
    CHECK(summary(player["server"]["owed"]).value("Gold", 0) == 7 * pass);
    CHECK(player["server"]["kept"]["season"][0]["/seasonPass"]["xp"] == pass);
    CHECK(player["seasonPass"]["xp"] == 0);
  }
}

TEST_CASE_FIXTURE(Player, "letters outlast a clock that runs ahead") {
  change([](json& player) { owe(player, gold(5)); });
  const json before = letters();
  REQUIRE(before.size() == 1);
  server.ahead += 60 * DAY;
  CHECK(letters().empty());
  server.ahead -= 60 * DAY;
  CHECK(letters() == before);
}

TEST_CASE("a letter to all comes once to each, while it is handed out, and devices know when the next one begins") {
  Player player;
  const auto dayAfter = [&](int days) {
    const std::chrono::year_month_day date{
        std::chrono::sys_days(std::chrono::days((player.server.now() + days * DAY) / DAY))};
    char text[16];
    std::snprintf(text, sizeof text, "%d-%02u-%02u", int(date.year()), unsigned(date.month()), unsigned(date.day()));
    return std::string(text);
  };
  const auto letter = [&](const char* title, int from, int until) {
    return json{{"title", title}, {"type", 0}, {"from", dayAfter(from)}, {"until", dayAfter(until)}};
  };
  const ChangedContent letters("Letters", "/toAll",
                               {letter("over", -3, -1), letter("now", -1, 1), letter("soon", 2, 4), letter("now", 2, 4),
                                json{{"title", "misspelt"}, {"type", 0}, {"from", "soon"}, {"until", "2400-01-01"}}});
  const auto titles = [](const json& reply) {
    std::string all;
    for (const json& message : reply["inbox"]["messages"])
      if (!message["title"].get<std::string>().starts_with("ID_")) all += message["title"].get<std::string>() + " ";
    return all;
  };
  const json first = player.ask("getplayerdata");
  CHECK(titles(first) == "now ");
  const int64_t next = first["playerData"]["messageArchive"]["nextGlobalMessageCheck"];
  CHECK(next == (player.server.now() / DAY + 2) * DAY);
  player.change([](json& record) { record["server"]["letters"] = {"now"}; });  // older records have only the title
  CHECK(titles(player.ask("getallmessages")) == "now ");
  player.pass(next - player.server.now());
  const json second = player.ask("getallmessages");
  CHECK(titles(second) == "soon now ");  // this "now" is the second letter with that title: the first has expired
  CHECK(second["archive"]["nextGlobalMessageCheck"] == 0);
}

TEST_CASE_FIXTURE(Player, "words that clients don't have yet come in the player's language, else in English") {
  const ChangedContent texts("Texts", "", {{"en", {{"ID_A", "a"}, {"ID_B", "b"}}}, {"de", {{"ID_A", "ä"}}}});
  CHECK(ask("getplayerdata", {{"language", "de"}})["localizations"] == json{{"ID_A", "ä"}, {"ID_B", "b"}});
  CHECK(ask("refreshHotw")["localizations"]["ID_A"] == "ä");
  CHECK(ask("getplayerdata", {{"language", "trial"}})["localizations"]["ID_A"] == "a");
}
