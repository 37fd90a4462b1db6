/*
 * Sends requests to a game server as its clients would, and checks what it counts in a player's
 * record: time, trophies, XP, bucks, places and requests from friends. Each case gets a Newcomer,
 * whose ask() speaks for the player in playerId; arrive() puts another player there, and pass()
 * moves the server's clock on by some seconds. Some cases first read the record with recordOf(),
 * change it and store it with keepRecord(), so that the next request finds the state that they
 * need. Battles of one player need different ids, since a repeated id stands for the same battle
 * reported again.
 */
#include <doctest/doctest.h>

#include "framework/content/tables/ModeTables.h"
#include "servers/gameserver/Newcomer.h"

TEST_CASE_FIXTURE(Newcomer, "whichever request tells of time in menus adds to it") {
  const Form time{{"menu_time_add", "5"}};
  for (const char* request : {"beforebattle", "sessionEnd"}) CHECK(ask(request, time)["id"] == 1);
  ask("getplayerdata");
  Form claim{{"calendarid", "welcome"}, {"slot", "0"}, {"cost", json{{"c", 127}, {"a", 0}}.dump()}};
  // The claim carries "menu_time_add" beside its own fields, so it is the third request that tells
  // of 5 units of time.
  claim.insert(time.begin(), time.end());
  CHECK(ask("claimcalendar", claim)["id"] == 1);
  const json played = ask("getplayerdata")["playerData"]["battleAnalytics"]["gt"];
  // Three requests with 5 each make 15; the getplayerdata between them names no time and adds
  // none. Both sums agree here, but startStatistics() sets "ms" back to 0 in a new season and
  // leaves "ma" alone.
  CHECK(played["ma"] == 15);
  CHECK(played["ms"] == 15);
}

TEST_CASE_FIXTURE(Newcomer, "a video brings back what a defeat took, of the season's trophies and of all") {
  json player = recordOf(server.database(), playerId, server.now());
  player["trophies"]["trophies"]["Sarah"] = {{"tr", 10}, {"at", 50}};
  // The 7 lost trophies are added to both counts: 10 + 7 = 17 and 50 + 7 = 57. endSeason() erases
  // "lost", so this works only within the season of the defeat.
  player["server"]["lost"] = {{"hero", "Sarah"}, {"trophies", 7}};
  keepRecord(server.database(), playerId, player);
  const json hero = ask("restoreTrophy")["trophyData"]["trophies"]["Sarah"];
  CHECK(hero["tr"] == 17);
  CHECK(hero["at"] == 57);
}

TEST_CASE_FIXTURE(Newcomer, "the mode says what its battles pay, whichever sheet the client names") {
  const json& rules = liveContent("Battle");
  // A sheet's name in the table must exist in the live content, or be empty for the general rules.
  // This catches a misspelt name in either of them.
  for (const GameModesRow& row : designTables().need<GameModes>().rows)
    CHECK((row.RewardSheet.empty() || rules["sheets"].contains(row.RewardSheet)));
  ask("pickHero", {{"heroId", "Sarah"}});
  // Entry 1 of "xpRewards" is the line for eliminations, after the one for the place. With a
  // single elimination, its XP is the rate itself. Mode and sheet together give each call its own
  // battleId.
  const auto perElimination = [&](const char* mode, const char* sheet) {
    return ask("battleresult", {{"battleId", std::string(mode) + sheet},
                                {"analyticsName", mode},
                                {"rewardConfig", sheet},
                                {"heroId", "Sarah"},
                                {"place", "1"},
                                {"eliminations", "1"}})["xpRewards"][1]["xp"];
  };
  // The client names a sheet that this mode doesn't have, and is paid by the general rules. In the
  // next line it names none, and still gets the rate of the mode's sheet.
  CHECK(perElimination("Deathmatch", "Mayhem") == rules["xpPerElimination"]);
  CHECK(perElimination("Mayhem", "") == rules["sheets"]["Mayhem"]["xpPerElimination"]);
  // Two modes that share a name are told apart by the sheet.
  auto& raid = const_cast<GameModesRow&>(rowOf<GameModes>("GameModes", "Plunder#PvE"));
  // The table is shared by the whole test program, so the row's own value is kept here and put
  // back at the end. A CHECK that fails doesn't leave the case, so the value is put back then,
  // too.
  const std::string former = std::exchange(raid.RewardSheet, "Mayhem");
  CHECK(perElimination("Plunder", "Mayhem") == rules["sheets"]["Mayhem"]["xpPerElimination"]);
  CHECK(perElimination("Plunder", "") == rules["xpPerElimination"]);
  raid.RewardSheet = former;
}

TEST_CASE_FIXTURE(Newcomer,
                  "whoever knows other modes doesn't meet beginners in a new one, but survival says nothing of it") {
  json player = recordOf(server.database(), playerId, server.now());
  player["gameModes"] = {
      {"Deathmatch", {{"mmv", 10}}}, {"Plunder", {{"mmv", 5}}}, {"Payload", {{"mmv", 0}}}, {"survival", {{"mmv", 40}}}};
  keepRecord(server.database(), playerId, player);
  // He has no entry for Mayhem, so its value comes from the modes that he knows. The 40 of
  // survival would have raised it far above 6; in survival itself, the 40 still holds.
  CHECK(ask("beforebattle", {{"analyticsName", "Mayhem"}})["gameMode"]["mmv"] == 6);
  CHECK(ask("beforebattle", {{"analyticsName", "survival"}})["gameMode"]["mmv"] == 40);
  const std::string code = textAt(ask("generateteambattlecode"), "/teamCode");
  // A second player joins with the first one's code, so "teamLeader" describes the first. His 10
  // is the highest value among his modes other than survival.
  arrive();
  CHECK(ask("jointeam", {{"teamCode", code}})["teamLeader"]["matchMakingDifficulty"] == 10);
}

TEST_CASE_FIXTURE(
    Newcomer, "after his first battle, the mode that a player began with isn't new to him, but the next one there is") {
  for (const auto& [isAgainstPlayers, slot] : {std::pair("True", "2"), {"False", "1"}}) {
    CAPTURE(std::string(slot));
    arrive();
    ask("pickHero", {{"heroId", "Sarah"}});
    ask("pickstartmode", {{"mode", isAgainstPlayers}});
    // The end of the slot's present turn, read before any battle. The loop below expects one
    // second more than this.
    const int64_t end = ask("getplayerdata")["modeSlots"]["c"][slot]["exp"];
    for (const char* battle : {"first", "second"}) {
      ask("battleresult", {{"battleId", battle}, {"analyticsName", "Deathmatch"}, {"heroId", "Sarah"}, {"place", "1"}});
      // The second battle comes a day later, when the slot has long passed on to other turns. The
      // mark must still be the one that the first battle set, and no other slot may have one.
      CHECK(ask("getplayerdata")["playerData"]["modeSlots"]["rvl"] == json{{slot, end + 1}});
      pass(DAY);
    }
  }
}

TEST_CASE_FIXTURE(Newcomer, "of two battles that one account plays at once, only one is paid") {
  ask("pickHero", {{"heroId", "Sarah"}});
  const auto begin = [&](const char* battle) {
    ask("beforebattle", {{"analyticsName", "Deathmatch"}});
    ask("battlestart", {{"battleId", battle}, {"gamemode", "Deathmatch"}, {"heroId", "Sarah"}});
  };
  const auto end = [&](const char* battle) {
    return ask("battleresult", {{"battleId", battle},
                                {"analyticsName", "Deathmatch"},
                                {"heroId", "Sarah"},
                                {"place", "1"},
                                {"battle_time", "120"}})["id"];
  };
  // By the server's clock, this battle runs for only 10 seconds before the other begins, though
  // its result claims 120. The other one has had 125 seconds when the results come, which is
  // enough.
  begin("on one device");
  pass(10);
  begin("on the other");
  pass(125);
  for (int i = 0; i < 2; i++) {  // each battle is reported twice, as if the first answer had been lost
    CHECK(end("on one device") == TOO_LATE);
    CHECK(end("on the other") == 1);
  }
  // A result may arrive after the next battle has begun. It is paid if the time between the two
  // beginnings comes close enough to the time that it claims: here 100 of 120 seconds.
  begin("whose result comes late");
  pass(100);  // 20 seconds less than the "battle_time" in end(), as if the device's clock were fast
  begin("the next one");
  CHECK(end("whose result comes late") == 1);
}

TEST_CASE_FIXTURE(Newcomer, "nor are two, however the other device comes into its battle") {
  ask("pickHero", {{"heroId", "Sarah"}});
  const auto press = [&] { ask("beforebattle", {{"analyticsName", "Deathmatch"}}); };
  const auto enter = [&](const std::string& battle) {
    ask("battlestart", {{"battleId", battle}, {"gamemode", "Deathmatch"}, {"heroId", "Sarah"}});
  };
  const auto isPaid = [&](const std::string& battle) {
    return ask("battleresult", {{"battleId", battle},
                                {"analyticsName", "Deathmatch"},
                                {"heroId", "Sarah"},
                                {"place", "1"},
                                {"battle_time", "120"}})["id"] == 1;
  };
  // Each round has another order of requests from two devices of one account. Either way, the
  // first battle has at most 10 of its 120 seconds before the second is entered, so only the
  // second is paid.
  for (const char* first : {"beforebattle", "generateteambattlecode", "failBattle"}) {
    CAPTURE(first);
    const std::string one = first, other = one + " elsewhere";
    press();
    // In the case "beforebattle", both devices press() before the first one enters its battle.
    if (one != "beforebattle") enter(one);
    pass(5);
    // This comes from the other device while the first one is in its battle. Neither a new team
    // code nor a failed battle may make the first battle look finished.
    if (one != "beforebattle") ask(first);
    press();
    if (one == "beforebattle") enter(one);
    pass(5);
    enter(other);
    pass(120);
    CHECK_FALSE(isPaid(one));
    CHECK(isPaid(other));
  }
  // Of three battles, each begins while the one before it still runs. The first was nearly over by then, after 95 of
  // its 120 seconds, so it is paid. The second had lasted only 25 seconds, so it isn't.
  for (const auto& [battle, seconds] : {std::pair("first", 95), {"second", 25}}) {
    press();
    enter(battle);
    pass(seconds);
  }
  // Reported 120 seconds after its start, when the second battle has been running for 25.
  CHECK(isPaid("first"));
  press();
  enter("third");
  pass(95);
  CHECK_FALSE(isPaid("second"));
  // No battle follows this one, but only 95 seconds have passed since it began. That is as much as
  // the first one had, and enough again.
  CHECK(isPaid("third"));
}

TEST_CASE_FIXTURE(Newcomer, "whoever loses within a minute gets bucks for the seconds that he was there") {
  ask("pickHero", {{"heroId", "Sarah"}});
  const auto bucksFor = [&](const char* seconds, const char* place) {
    return ask("battleresult", {{"battleId", std::string(seconds) + place},
                                {"analyticsName", "Deathmatch"},
                                {"heroId", "Sarah"},
                                {"place", place},
                                {"battle_time", seconds}})["battleBucks"]["baseBucks"]
        .get<int>();
  };
  const int whole = bucksFor("200", "12");
  // If this were 0, the comparisons below would hold without proving anything.
  CHECK(whole > 0);
  CHECK(bucksFor("60", "12") == whole);
  // From 60 seconds on, the loser gets the full sum; below that, his share is seconds / 60, so 15
  // seconds bring a quarter, rounded down. The winner's sum isn't cut, however short the battle.
  CHECK(bucksFor("15", "12") == whole / 4);
  CHECK(bucksFor("15", "1") == whole);
}

TEST_CASE_FIXTURE(Newcomer, "where coins are collected, a result lists only the deeds that there were") {
  ask("pickHero", {{"heroId", "Sarah"}});
  const auto listed = [&](const char* mode, const char* eliminations) {
    const json reply = ask("battleresult", {{"battleId", std::string(mode) + eliminations},
                                            {"analyticsName", mode},
                                            {"heroId", "Sarah"},
                                            {"place", "1"},
                                            {"eliminations", eliminations},
                                            {"coins", mode == std::string("Plunder") ? "7" : "0"}});
    std::string lines;
    for (const json& line : reply["xpRewards"]) lines += line["id"].get<std::string>() + " ";
    return lines;
  };
  // Without eliminations, Plunder leaves out the line "Kill", while Deathmatch lists "Kill" and
  // "Assist" even at zero. So a line's index in "xpRewards" depends on the mode and the deeds.
  CHECK(listed("Plunder", "0") == "Position Coin ");
  CHECK(listed("Plunder", "2") == "Position Kill Coin ");
  CHECK(listed("Deathmatch", "0") == "Position Kill Assist ");
}

TEST_CASE_FIXTURE(Newcomer, "whoever claims clans on the road has the modes for parties, too") {
  json player = recordOf(server.database(), playerId, server.now());
  player["trophies"]["trophies"]["Sarah"] = {{"tr", 60}};
  player["alliancePlayerData"]["isUnlockded"] = false;
  keepRecord(server.database(), playerId, player);
  const json reply = ask("claimTrophyRoad", {{"level", "3"}});
  CHECK(reply["rewards"].size() == 2);
  // Step 2 isn't claimed along with step 3: the list holds the numbers of claimed steps, not the
  // highest one.
  CHECK(reply["trophyRoad"]["cl"] == json{1, 3});
  CHECK(has(ask("getplayerdata")["playerData"]["modeSlots"]["own"], "Group1"));
}

TEST_CASE_FIXTURE(Newcomer, "of more requests than a player may have, the oldest lapses") {
  // Copies playerId now, because arrive() changes it below, and the list must still be that of the
  // player who is asked.
  const auto asks = [&, popular = playerId] {
    std::vector<std::string> senders;
    for (auto& row : server.database().rows("SELECT sender FROM friendAsks WHERE player = ? ORDER BY sent", {popular}))
      senders.push_back(row[0]);
    return senders;
  };
  // Fills the list exactly to its limit. The times rise by a second each, so "fan 0" is the oldest
  // and must be the one that goes.
  for (int64_t i = 0; i < generalNumber("SocialFriendRequestsLimit"); i++)
    server.database().run("INSERT INTO friendAsks VALUES (?, ?, ?)",
                          {playerId, "fan " + std::to_string(i), std::to_string(server.now() - 100 + i)});
  auto expected = asks();
  const std::string popular = playerId;
  arrive();
  CHECK(ask("friendrequest", {{"toadd", popular}})["id"] == 1);
  expected.erase(expected.begin());
  expected.push_back(playerId);
  CHECK(asks() == expected);
}

TEST_CASE_FIXTURE(Newcomer, "whoever gives a battle up has the last place in it, or a defeat where two sides fight") {
  ask("pickHero", {{"heroId", "Sarah"}});
  for (const auto& [mode, place] : {std::pair("Deathmatch", 12), {"TeamDeathmatch", 6}, {"Payload", 3}}) {
    CAPTURE(mode);
    ask("beforebattle", {{"analyticsName", mode}});
    ask("battlestart", {{"battleId", mode}, {"gamemode", mode}, {"heroId", "Sarah"}});
    ask("failBattle", {{"givenUp", "1"}});
    // No battleresult is sent, so the place comes from failBattle alone. It is the player's only
    // battle in this mode, and the sum equals its place.
    CHECK(ask("getplayerdata")["playerData"]["battleAnalytics"]["gameModeAnalyticsMap"][mode]["resultSum"] == place);
  }
}
