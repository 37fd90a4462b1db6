// A damaged byte of the database harms only the player whose data it is in.
#include <doctest/doctest.h>

#include "servers/gameserver/Newcomer.h"

// The record {"a":"?"}, with a byte in place of the question mark that isn't UTF-8: the database takes it for valid
// JSON.
static constexpr char NO_LETTER[] = "CAST(x'7b2261223a22ff227d' AS TEXT)";

TEST_CASE_FIXTURE(Newcomer, "a damaged letter keeps its player neither out nor from his others") {
  const size_t letters = ask("getplayerdata")["inbox"]["messages"].size();
  // Without a good letter, the counts below would be equal even if damage hid the whole inbox.
  REQUIRE(letters > 0);
  // An object that breaks off, an empty text, valid JSON that is no object, and a byte that isn't
  // UTF-8. They are joined into the statement as SQL, since NO_LETTER is an expression and
  // couldn't be bound as a value.
  for (const std::string record : {"'{\"title'", "''", "'\"text\"'", NO_LETTER})
    server.database().run(("INSERT INTO messages (player, record) VALUES (?, " + record + ")").c_str(), {playerId});
  for (const char* request : {"getplayerdata", "getallmessages"})
    CHECK(ask(request)["inbox"]["messages"].size() == letters);
}

TEST_CASE_FIXTURE(Newcomer,
                  "what one neighbour can't do for damage, or as he has gone, keeps no other from his deeds") {
  const std::string one = neighboursOfRank(0).at(0);
  // In turn: a form that breaks off, one without "text", a neighbour who doesn't exist, a joinClan
  // that names no clan, and an unknown request. Their time is 1, so they are due before the answer
  // to the friend request below.
  for (const Database::Row& deed : std::initializer_list<Database::Row>{{one, "", "{\"text\""},
                                                                        {one, "", "{\"tfxt\":\"hi\"}"},
                                                                        {"nobody", "", "{\"text\":\"\"}"},
                                                                        {one, "joinClan", "{}"},
                                                                        {one, "jo", "{}"}})
    server.database().run("INSERT INTO neighbourDeeds (time, neighbour, request, form) VALUES (1, ?, ?, ?)", deed);
  const json members = ask("getclandata", {{"clanid", clanNamed("Warm Welcome")["id"]}})["members"];
  CHECK(ask("friendrequest", {{"toadd", members[1]["playerId"]}})["id"] == 1);
  pass(100);
  CHECK(friends() == 1);
}

TEST_CASE("a clan whose record is damaged lets its members go, and join others") {
  for (const std::string first : {"leaves", "downloads", "joins"}) {
    CAPTURE(first);
    // Made anew in each round, so that one way out of the damaged clan can't help the next.
    Newcomer member;
    const json other = member.clanNamed("Warm Welcome")["id"];
    member.ask("createClan", {{"cost", "300"}, {"clanName", "My own crew"}, {"clanIco", "0-3"}, {"clanFlag", "1"}});
    member.server.database().run("UPDATE clans SET record = '{' WHERE id = ?", {member.clanId()});
    if (first == "leaves") CHECK(member.ask("leavealliance")["id"] == 1);
    // In the case "downloads", no request comes before this, so clanId() is the first to meet the
    // damage. In the case "joins" it isn't called, and the player asks to join while he still
    // belongs to the damaged clan.
    if (first != "joins") CHECK(member.clanId().empty());
    CHECK(member.ask("requestjoinclan", {{"clanid", other}})["id"] == 1);
    member.pass(100);
    CHECK(other == member.clanId());
  }
}
