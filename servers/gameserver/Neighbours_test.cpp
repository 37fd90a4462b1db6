/*
 * Puts a new player among the neighbours and checks what they do for him, in their clans and in
 * the global channel. The cases send requests with ask(), then move the clock with pass(), which
 * carries out the deeds that have come due and gathers the lines written meanwhile in `said`. An
 * answer from a neighbour therefore shows after a pass(), not in the reply to the request. Some
 * cases move server.ahead alone, as if no server had run in that time, or write to the database to
 * set up a state directly.
 */
#include "servers/gameserver/Neighbours.h"

#include <doctest/doctest.h>

#include <set>

#include "engine/core/Utf8.h"
#include "servers/gameserver/Newcomer.h"
#include "servers/gameserver/TestClient.h"

TEST_CASE_FIXTURE(Newcomer, "a player who is alone has a friend, a clan and an answer within two minutes") {
  const json clan = clanNamed("Warm Welcome"), members = ask("getclandata", {{"clanid", clan["id"]}})["members"];
  CHECK(members.size() == clan["memberCount"]);
  CHECK(ask("friendrequest", {{"toadd", members[1]["playerId"]}})["id"] == 1);
  CHECK(ask("requestjoinclan", {{"clanid", clan["id"]}})["id"] == 1);
  CHECK(friends() == 0);
  pass(100);
  CHECK(friends() == 1);
  CHECK(clan["id"] == clanId());
  pass(100);
  // Neighbours talk in the global channel of their own accord; those lines would be counted as
  // greetings from the clan.
  std::erase_if(said, [](const ChannelLine& line) { return line.channel == GLOBAL_CHANNEL; });
  const size_t greetings = said.size();
  CHECK(greetings >= 1);
  CHECK(std::ranges::is_sorted(said, {}, &ChannelLine::time));
  server.hear({clan["id"], playerId, {{"text", "hello"}}});
  pass(100);
  REQUIRE(said.size() > greetings);
  CHECK(isNeighbour(said.back().author));
}

TEST_CASE_FIXTURE(Newcomer, "a neighbour was there when he accepted a friendship") {
  const json members = ask("getclandata", {{"clanid", clanNamed("Warm Welcome")["id"]}})["members"];
  for (const json& member : members) ask("friendrequest", {{"toadd", member["playerId"]}});
  pass(100);
  const json friends = ask("refreshfrienddata", {{"friendList", "1"}})["friends"];
  CHECK(friends.size() == members.size());
  // `lac` may lie back no further than the 100 seconds that pass() has skipped: whoever accepts
  // counts as present at that moment.
  for (const json& one : friends) CHECK(one["lac"].get<int64_t>() >= server.now() - 100);
}

TEST_CASE_FIXTURE(TestClient, "what neighbours had left to do when the server ended is done before anybody asks") {
  const std::string file = folder.path / "players.db";
  const auto startAgain = [&] {
    server.reset();
    server.emplace(GameServerOptions{.data = file, .neighbours = true});
  };
  // This start prepares the file for neighbours. The server then ends, so that none is running
  // when the deed is added below.
  startAgain();
  server.reset();
  // Second 1 of the epoch is long past, so the deed is due at any start. Its empty request makes
  // it a line to write, and a form without a `text` must not keep it in the plan.
  Database(file).run("INSERT INTO neighbourDeeds (time, neighbour, request, form) VALUES (1, ?, '', '{}')",
                     {neighboursOfRank(0).at(0)});
  startAgain();
  connect();
  login();
  CHECK(Database(file).value("SELECT count(*) FROM neighbourDeeds WHERE time = 1") == "0");
}

TEST_CASE_FIXTURE(Newcomer, "neighbours of an old file get ids like players', and stay friends and clan mates") {
  const json clan = clanNamed("Warm Welcome")["id"];
  const auto idsIn = [](const json& list, const char* key) {
    std::set<std::string> ids;
    for (const json& one : list) ids.insert(one[key]);
    return ids;
  };
  const auto mates = [&] { return idsIn(ask("getclandata", {{"clanid", clan}})["members"], "playerId"); };
  const auto present = mates();
  const std::string mate = *present.begin();
  CHECK(mate.size() == playerId.size());
  ask("friendrequest", {{"toadd", mate}});
  pass(100);
  REQUIRE(friends() == 1);

  Database& file = server.database();
  // The former id counts the rows before the neighbour's own: with seven rows before it, it is
  // "neighbour-7". The number must fit the row order, or it wouldn't lead back to the same
  // neighbour.
  const std::string former =
      "neighbour-" +
      file.value("SELECT COUNT(*) FROM neighbours WHERE rowid < (SELECT rowid FROM neighbours WHERE id = ?)", {mate});
  file.run("UPDATE neighbours SET id = ? WHERE id = ?", {former, mate});
  file.run("UPDATE friends SET friend = ? WHERE friend = ?", {former, mate});
  file.run("UPDATE friends SET player = ? WHERE player = ?", {former, mate});
  // The first text breaks off within its JSON. Replacing the ids has to get past it and still
  // reach the second, which holds the former id.
  file.run("INSERT INTO chat (channel, time, text) VALUES ('a clan', 1, '{\"a'), ('a clan', 1, json_object('a', ?))",
           {former});
  // The constructor has called this once already. Now the clans exist and one id is of the old
  // kind, so members and friends must come out as before.
  server.settleNeighbours();
  CHECK(mates() == present);
  CHECK(idsIn(ask("refreshfrienddata", {{"friendList", "1"}})["friends"], "id") == std::set{mate});
  CHECK(file.value("SELECT text FROM chat ORDER BY number DESC") == json{{"a", mate}}.dump());
  // The player's device may still ask for the former id, which it knows from an old chat.
  CHECK(ask("playerprofile", {{"playerId", former}})["profile"]["playerId"] == mate);
}

TEST_CASE_FIXTURE(Newcomer, "whoever founds a clan gets one guest a day, and no more than eight") {
  CHECK(ask("createClan",
            {{"cost", "300"}, {"clanName", "My own crew"}, {"clanIco", "0-3"}, {"clanFlag", "1"}})["id"] == 1);
  const std::string clan = clanId();
  server.hear({clan, playerId, {{"text", "hello"}}});  // nobody is there yet to answer
  // Each round lets a guest ask, takes him in and moves on a day. With the founder, the clan has 2
  // members in round 0, 9 in round 7 and still 9 in round 11.
  for (int day = 0; day < 12; day++) {
    pass(100);
    const json guests = ask("clanrequests")["requests"];
    for (const json& guest : guests) CHECK(ask("acceptclanrequest", {{"playerId", guest["id"]}})["id"] == 1);
    CHECK(ask("getclandata", {{"clanid", clan}})["members"].size() == size_t(1 + std::min(day + 1, 8)));
    pass(DAY);
    const auto isTalk = [&](const ChannelLine& line) { return line.channel == clan && line.data.contains("text"); };
    if (day == 0) CHECK(std::ranges::count_if(said, isTalk) == 1);  // the guest says hello; no other neighbour answers
  }
  std::set<std::string> speakers;
  for (const ChannelLine& line : said)
    if (line.channel == clan && isNeighbour(line.author)) speakers.insert(line.author);
  CHECK(speakers.size() == 8);
}

TEST_CASE_FIXTURE(Newcomer, "neighbours talk where all can read it, as long as no player does") {
  // Empties `said` as it counts, so each call covers just the time since the previous one.
  const auto heard = [&] {
    const auto lines = std::exchange(said, {});
    return std::ranges::count(lines, std::string(GLOBAL_CHANNEL), &ChannelLine::channel);
  };
  pass(1);
  CHECK(heard() > 0);  // neighbours have already talked before the first player comes
  // The third day shows that the silence ends again: the player's last line is written an hour
  // before that day begins.
  for (const bool isPlayerThere : {false, true, false}) {
    for (int hour = 0; hour < 24; hour++) {
      if (isPlayerThere)
        server.database().run("INSERT INTO chat (channel, time, text) VALUES (?, ?, json_object('a', ?))",
                              {GLOBAL_CHANNEL, std::to_string(server.now()), playerId});
      pass(HOUR);
    }
    CHECK((heard() == 0) == isPlayerThere);
  }
}

TEST_CASE_FIXTURE(Newcomer, "a clan's points are those of its members, and grow while nobody looks") {
  // With 50000 seconds of the day gone, this adds 36400 to reach midnight and 3600 more. It is
  // then 01:00, and the 8 hours added below end at 09:00 of the same day, before the points begin
  // anew.
  server.ahead += DAY - server.now() % DAY + HOUR;  // past midnight, when all clans' points begin anew
  const json before = clanNamed("Thunder Ducks");
  server.ahead += 8 * HOUR;
  pass(1);
  const json after = clanNamed("Thunder Ducks");
  CHECK(after["clanPoints"] > before["clanPoints"]);
  CHECK(after["xp"].get<int64_t>() - before["xp"].get<int64_t>() ==
        after["clanPoints"].get<int64_t>() - before["clanPoints"].get<int64_t>());
}

TEST_CASE_FIXTURE(Newcomer, "the best clan takes no beginner, and a war pays whoever has fought three battles in it") {
  CHECK(ask("requestjoinclan", {{"clanid", clanNamed("Last Ones Standing")["id"]}})["id"] == 1);
  pass(100);
  CHECK(clanId() == "");
  CHECK(ask("joinClan", {{"clanid", clanNamed("Warm Welcome")["id"]}})["id"] == 1);
  ask("pickHero", {{"heroId", "Sarah"}});
  // Letters stay in the inbox, so the expected count is a sum over the days: 0 after the day with
  // two battles, 1 after the day with three.
  size_t wages = 0;
  for (const auto& [battles, paid] : {std::pair(2, 0), {3, 1}}) {
    // The ids are 20 and 21 on the first day and 30 to 32 on the second, so no battle is reported
    // twice.
    for (int i = 0; i < battles; i++)
      ask("battleresult", {{"battleId", std::to_string(battles * 10 + i)},
                           {"analyticsName", "Deathmatch"},
                           {"heroId", "Sarah"},
                           {"place", "12"}});
    pass(DAY);
    clanNamed("Warm Welcome");
    const json letters = ask("getallmessages")["inbox"]["messages"];
    wages += size_t(paid);
    CHECK(size_t(std::ranges::count_if(
              letters, [](const json& letter) { return textAt(letter, "/title") == "ID_ClanWarEnded"; })) == wages);
  }
}

TEST_CASE_FIXTURE(Newcomer, "after days without a server, a war has only the points of its own day") {
  const json before = clanNamed("Thunder Ducks");
  server.ahead += 5 * DAY;
  const json after = clanNamed("Thunder Ducks"), members = ask("getclandata", {{"clanid", after["id"]}})["members"];
  int64_t ofMembers = 0;
  for (const json& member : members) ofMembers += member["clanPoints"].get<int64_t>();
  CHECK(after["clanPoints"] == ofMembers);
  CHECK(after["clanWarId"].get<int64_t>() == before["clanWarId"].get<int64_t>() + 5);
  // The clan's points cover today alone, while `xp` keeps what the missed days brought: if the
  // members have 1000 points today, it must have grown by more than 3000.
  CHECK(after["xp"].get<int64_t>() - before["xp"].get<int64_t>() > 3 * ofMembers);
}

TEST_CASE_FIXTURE(Newcomer, "each rank has its neighbours, who look like players") {
  // A fixed time keeps the results the same whenever the test runs, since a neighbour's progress
  // depends on the hour.
  const int64_t now = 20500 * DAY;
  std::set<std::string> names;
  size_t online = 0, all = 0;
  for (int64_t rank = 0; rank < 14; rank++) {
    CAPTURE(rank);
    const auto ids = neighboursOfRank(rank);
    CHECK(ids.size() >= 40);
    CHECK(ids.size() <= 100);
    for (const std::string& id : ids) {
      const json player = neighbourRecord(server.database(), id, now);
      CHECK(player == neighbourRecord(server.database(), id, now));
      const std::string name = player["player"]["playerName"];
      const size_t length = engine::characters(name).size();
      CHECK((length >= 3 && length <= 12));
      names.insert(name);
      all++;
      online += player["server"]["seen"] > now - 300;
    }
  }
  CHECK(names.size() > all * 3 / 4);
  CHECK((online > all / 10 && online < all / 2));
}
