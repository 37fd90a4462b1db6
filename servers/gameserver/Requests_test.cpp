/*
 * Checks how the game server answers forms, JSON and chat frames: sessions, repeated requests,
 * limits, bans, and what happens when the file holds old or damaged records. Some tests go through
 * TestClient and a running server; those built on Asked call Requests directly, without a network.
 * There a signUp gives a session, the session a proof, and registerorlogin turns the proof into
 * the token that later forms carry. A test gets a second player by replacing `session` before the
 * next login. States that are awkward to reach by requests are written into the database with SQL.
 */
#include <doctest/doctest.h>

#include "servers/gameserver/Bans.h"
#include "servers/gameserver/Chat.h"
#include "servers/gameserver/TableVariants.h"
#include "servers/gameserver/TestClient.h"

using namespace Corvane::Core;
using namespace QV::Server;

TEST_CASE_FIXTURE(TestClient, "a player registers, and is the same one after the server has been away") {
  login();
  std::string first = token;
  CHECK(send<StatusRefreshAction>()->isSuccess());
  restartServer();
  // No login comes between the restart and this request, so the token from before has to count
  // still.
  CHECK(send<StatusRefreshAction>()->isSuccess());
  login();
  CHECK(token != first);
  CHECK(log.problems.empty());
  CHECK_FALSE(log.has(token));
}

namespace {
// The server without a network.
struct Asked {
  Requests server;
  explicit Asked(const std::string& file = "") : server(file, "1.0.0") {}
  // Has to stay below `server`: members are initialised in the order of their declaration, and
  // this one already asks the server.
  std::string session = json::parse(server.answerIdentity("signUp", "{}"))["session"];

  // Sends the version that the server was made with, as another one would be refused before the
  // handler is reached. `form` is appended as it is, so callers encode special characters
  // themselves.
  json ask(const std::string& id, const std::string& form) {
    return json::parse(server.answer(id, "clientVersion=1.0.0&" + form));
  }
  // Logs in whoever `session` belongs to and returns his new token. A device that was signed in
  // before passes its `formerToken`, by which the server tells a renewed login from one on another
  // device.
  std::string login(const std::string& formerToken = "") {
    json proof = json::parse(server.answerIdentity("token", json{{"session", session}}.dump()));
    return ask("registerorlogin",
               "firebaseToken=" + proof["token"].get<std::string>() + "&token=" + formerToken)["token"];
  }
};
}  // namespace

TEST_CASE("what a new version adds to records, or damage took, is there before their players come back") {
  TestFolder folder;
  const std::string file = folder.path / "players.db";
  std::string known;
  const auto ask = [&](Requests& server, const std::string& id, const std::string& form) {
    return json::parse(server.answer(id, "clientVersion=1.0.0&" + form));
  };
  // The first pass writes the file and takes fields away, the second opens it as a later start
  // would. Each pass has its own Requests, so the first is gone before the second begins.
  for (bool isFirst : {true, false}) {
    Requests server(file, "1.0.0");
    server.settleNeighbours();
    // For now `known` is the whole reply to signUp, which serves as the body for "token" because
    // it contains the session. After the login it holds the player's hashed id instead, for the
    // second pass to look him up.
    if (isFirst) known = server.answerIdentity("signUp", "{}");
    const json proof =
        json::parse(server.answerIdentity("token", isFirst ? known : server.answerIdentity("signUp", "{}")));
    const json login = ask(server, "registerorlogin", "firebaseToken=" + proof["token"].get<std::string>());
    if (isFirst) {
      known = login["hashedId"];
      server.database().run(
          "UPDATE players SET record = json_remove(record, '$.titles', '$.player.flg', "
          "'$.attachments.slots[0].level')");
      server.database().run("UPDATE clans SET record = json_remove(record, '$.memberCount', '$.maxMembers')");
      continue;
    }
    const std::string his = "token=" + login["token"].get<std::string>();
    // Asked by a second player: the first hasn't logged in since his fields were removed, so only
    // the start can have put them back.
    const json profile = ask(server, "playerprofile", his + "&playerId=" + known);
    CHECK(profile["profile"]["title"] == 0);
    CHECK(profile["profile"]["flag"] == 0);
    CHECK(profile["profile"]["attachmentSlotLevels"][0] == 0);
    CHECK(ask(server, "searchalliance", his + "&allianceName=e&heroPower=99")["alliances"].size() > 0);
  }
}

TEST_CASE("an older game has to be updated, a newer one waits until its server is") {
  // Versions compare number by number: as text, "1.9.0" would come after "1.10.0" and pass for
  // newer. The equal version gets past this check and fails on the missing token instead.
  Requests server("", "1.10.0");
  for (const auto& [version, code] :
       {std::pair("1.9.0", OLD_CLIENT), {"", OLD_CLIENT}, {"1.10.0", BAD_TOKEN}, {"1.10.1", MAINTENANCE}}) {
    CAPTURE(version);
    CHECK(json::parse(server.answer("getplayerdata", std::string("clientVersion=") + version))["id"] == code);
  }
}

TEST_CASE("a file that is damaged anywhere is told of at the start, and not by whoever needs that part") {
  TestFolder folder;
  const std::string file = folder.path / "players.db";
  Requests(file, "1.0.0").answerIdentity("signUp", "{}");
  constexpr int PAGE = 4096, DAMAGED = 3;
  // Overwrites the 4096 bytes from offset 3 * 4096 = 12288. Opening with `in` as well as `out`
  // matters, since `out` alone would empty the file.
  std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(DAMAGED * PAGE) << std::string(PAGE, 'x');
  CHECK_THROWS_AS(Requests(file, "1.0.0"), DamagedDatabase);
}

TEST_CASE("one damaged record is a damaged file to whoever plays alone, and keeps nobody else from playing") {
  // doctest runs the whole test once for each subcase, so one of the two expressions is always
  // set. The first leaves JSON that breaks off, the second keeps its structure but puts a byte
  // that UTF-8 never uses at the start of texts.
  const char* damage = "";
  SUBCASE("cut off") { damage = "substr(record, 1, 50)"; }
  SUBCASE("a byte that is no letter") { damage = "replace(record, ':\"', ':\"' || CAST(x'ff' AS TEXT))"; }
  TestFolder folder;
  const std::string file = folder.path / "players.db";
  std::string damaged, whole, record;
  {
    Asked first(file);
    first.server.settleNeighbours();
    // Logs in with the current session, stores it, and signs up the next one. The first player's
    // record is damaged below, the second's stays whole.
    for (std::string* each : {&damaged, &whole}) {
      first.ask("statusrefresh", "token=" + first.login());
      *each = std::exchange(first.session, json::parse(first.server.answerIdentity("signUp", "{}"))["session"]);
    }
    for (const char* table : {"players", "clans"})
      first.server.database().run(
          ("UPDATE " + std::string(table) + " SET record = " + damage + " WHERE rowid = 1").c_str());
    record = first.server.database().value("SELECT record FROM players WHERE rowid = 1");
    // Makes the damaged player a friend of the whole one, so that requests which look at friends
    // can come across the bad record too.
    first.server.database().run(
        "INSERT INTO friends SELECT a.id, b.id FROM players a JOIN players b WHERE a.rowid = 2 AND b.rowid = 1");
  }
  CHECK_THROWS_AS(Requests(file, "1.0.0", false, false), DamagedDatabase);
  // The second start meets what the first one made of the damaged records, and must neither fail
  // on it nor change it again.
  for (int start = 0; start < 2; start++) {
    Asked again(file);
    again.server.settleNeighbours();
    again.server.passTime();
    again.session = whole;
    const std::string his = "token=" + again.login();
    CHECK(again.ask("getplayerdata", his)["id"] == 1);
    CHECK(again.ask("searchalliance", his + "&allianceName=e")["alliances"].size() > 0);
    CHECK(again.ask("trophyLeaderboard", his + "&rank=0")["leaderboard"]["items"].size() > 0);
    again.session = damaged;
    // A reply without a token is enough to throw here, as a JSON null doesn't convert to a string.
    CHECK_THROWS(again.login());
    // The record that was cut off is no JSON, and `->>` would fail on it. It can only come back
    // equal if it is now stored as a JSON string holding the old text, wrapped once and not again
    // by the second start.
    CHECK(again.server.database().value("SELECT record ->> '$' FROM players WHERE rowid = 1") == record);
  }
}

TEST_CASE_FIXTURE(TestClient, "the server takes no longer forms than clients have, but whole logs") {
  const struct {
    const char* path;
    long status;
  } CASES[] = {
      {"/1-0-0/processbuffer", 413}, {"/store/products", 413}, {"/tickets", 413}, {"/1-0-0/sendfilelogs/me", 200}};
  for (const auto& [path, status] : CASES) {
    CAPTURE(std::string(path));
    // 2 << 20 is 2 MiB, too much for the first three paths but not for a log.
    HttpRequest request{.url = server->url() + path, .body = std::string(2 << 20, 'x'), .timeOut = 10};
    CHECK(await(httpPost(std::move(request))).status == status);
  }
}

TEST_CASE_FIXTURE(Asked, "what comes twice under one number is done once, but two requests may share one") {
  const std::string mine = "token=" + login(), buy = mine + "&uid=5&slot=BucksRoll&cost=%7B%22c%22:0,%22a%22:50%7D";
  const json first = ask("purchaseCurrency", buy);
  CHECK(first["id"] == 1);
  session = json::parse(server.answerIdentity("signUp", "{}"))["session"];
  const std::string others = "token=" + login() + "&uid=";  // another player
  // Another player uses the uids 0 to 1000, including 5. This must neither push out the reply kept
  // for the first player nor be mistaken for his.
  for (int i = 0; i < 1001; i++) ask("statusrefresh", others + std::to_string(i));
  CHECK(ask("purchaseCurrency", buy) == first);
  // The same player and uid as the purchase, but another request id, so it has to get an answer of
  // its own.
  const json record = ask("getplayerdata", mine + "&uid=5")["playerData"];
  CHECK(record["wallet"]["c"]["Gold"] == 450);
  // Moves the server's clock on a minute, so that a fresh answer can be told from a repeated one
  // by its timestamp.
  server.ahead = 60;
  CHECK(ask("getplayerdata", mine + "&uid=5")["playerData"]["time"]["timestamp"] > record["time"]["timestamp"]);
}

TEST_CASE_FIXTURE(Asked, "what a guest sends ends neither the server nor the patience of others") {
  const std::string mine = "token=" + login(), deep(200000, '[');
  CHECK(ask("processbuffer", mine + "&buffer0=" + deep)["id"] == 4001);
  CHECK(json::parse(server.answerIdentity("signUp", deep)).contains("error"));
  // An array of 5001 copies of one command, refused as a whole because of its length.
  json commands(5001, json{{"Item1", "selectflag"}});
  commands[0]["Item2"] = {{"bufferId", "1-1"}};
  CHECK(ask("processbuffer", mine + "&buffer0=" + commands.dump())["id"] == 4001);
  const json ids(1001, "gold.pile");
  CHECK(json::parse(server.answerStore("products", json{{"ids", ids}}.dump())).contains("error"));
  // The brackets are inside a text and don't nest. The escaped quote before them must not be taken
  // for the end of that text, or they would be counted.
  CHECK_FALSE(isTooDeep(R"({"text": "\"[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[["})"));
  // In turn: 8 MiB long, too short, two spaces in a row, a line break, and markup. The accepted
  // name further down shows that letters outside ASCII are fine.
  for (const std::string& name : {std::string(8 << 20, 'a'), std::string("ab"), std::string("a  b"),
                                  std::string("a%0Abc"), std::string("%3Cb%3EAda")})
    CHECK(ask("changeplayername", mine + "&cost=0&newName=" + name)["id"] == 4001);
  // The cost comes from the client and has to be the real one, here 0, so neither a negative nor a
  // higher one is taken.
  for (const char* price : {"-5", "5"})
    CHECK(ask("changeplayername", mine + "&cost=" + price + "&newName=Ada")["id"] == 4001);
  CHECK(ask("changeplayername", mine + "&cost=0&newName=%C3%89lodie")["id"] == 1);
  CHECK(ask("selectflag", mine + "&flg=-77")["id"] == 4001);
  CHECK(ask("selectflag", mine + "&flg=5")["id"] == 1);
}

TEST_CASE_FIXTURE(Asked, "whoever doesn't belong into a channel neither hears nor says anything there") {
  struct Listener : ChatSession {
    void send(const std::string& text) override { heard += text.find("hello") != text.npos; }
    int heard = 0;
  };
  Listener anna, ben;
  Chat chat(server);
  // Changes the record behind the chat's back. The chat therefore has to look up the clan for each
  // message, and can't rely on what held at the subscription.
  auto setClan = [&](const Listener& who, const char* clan) {
    server.database().run("UPDATE players SET record = json_set(record, '$.allianceId', ?) WHERE id = ?",
                          {clan, who.playerId});
  };
  for (Listener* each : {&anna, &ben}) {
    session = json::parse(server.answerIdentity("signUp", "{}"))["session"];
    each->playerId = server.playerWithToken(login());
    setClan(*each, "crew");
    chat.enter(*each);
    chat.receive(*each, "SUBSCRIBE\nid:1\ndestination:/topic/crew\n\n" + std::string(1, '\0'));
  }
  // A STOMP frame ends with a zero byte. It is added as a std::string, because a literal would be
  // cut off at it when converted.
  const std::string frame = "SEND\ndestination:/msg/crew\n\n{\"d\": {\"text\": \"hello\"}}" + std::string(1, '\0');
  chat.receive(anna, frame);
  CHECK(ben.heard == 1);
  setClan(ben, "");
  chat.receive(anna, frame);
  // Anna hears her own lines too, hence two for her, while Ben stays at the one from before he
  // left.
  CHECK(anna.heard == 2);
  CHECK(ben.heard == 1);

  const auto say = [&](const std::string& text) {
    chat.receive(ben,
                 "SEND\ndestination:/msg/QV_1_GLOBAL\n\n{\"d\": {\"text\": \"" + text + "\"}}" + std::string(1, '\0'));
  };
  CHECK_NOTHROW(say("hello"));
  CHECK_NOTHROW(say(std::string(120, 'a')));
  CHECK_THROWS(say(std::string(121, 'a')));
  CHECK_THROWS(say(""));
  server.database().run("UPDATE players SET record = json_set(record, '$.chb', json('true')) WHERE id = ?",
                        {ben.playerId});
  CHECK_THROWS(say("hello"));

  setClan(ben, "crew");
  ban(server.database(), ben.playerId, Ban::Chat);
  // A ban from the chat leaves him his clan's channel, whereas the global one refused him above.
  CHECK_NOTHROW(chat.receive(ben, frame));
  ban(server.database(), ben.playerId, Ban::Game);  // his connection is still open
  CHECK_THROWS(chat.receive(ben, frame));
  const int before = ben.heard;
  chat.receive(anna, frame);
  CHECK(ben.heard == before);
}

TEST_CASE_FIXTURE(Asked, "whoever logs in elsewhere ends the session of the first device, which learns why") {
  // The order counts: `again` renews `first` on the same device, then `elsewhere` comes without a
  // former token and replaces `again`. So `first` is merely unknown (3000), and only `again` is
  // told of the other device (1020).
  const std::string first = login(), again = login(first), elsewhere = login();
  CHECK(ask("statusrefresh", "token=" + first)["id"] == 3000);
  CHECK(ask("statusrefresh", "token=" + again)["id"] == 1020);
  CHECK(ask("statusrefresh", "token=" + elsewhere)["id"] == 1);
}

TEST_CASE_FIXTURE(Asked,
                  "a login is answered with the tables of whoever logs in, not with those of the last one who asked") {
  ask("statusrefresh", "variant=B&token=" + login());
  // Compares addresses, which shows whose tables are in use even if two variants have equal
  // contents.
  CHECK(&designTables() == &TableVariant::find("B")->tables);
  login();
  CHECK(&designTables() == &TableVariant::find("base")->tables);
}

TEST_CASE_FIXTURE(Asked, "whoever is banned reads it whatever he asks, with his name, until he is let in again") {
  const std::string form = "token=" + login(),
                    playerId = server.database().value("SELECT id FROM players ORDER BY rowid DESC");
  // ban() returns the name of the player it found, so an empty text means that there is no such
  // player.
  CHECK(ban(server.database(), "somebody", Ban::Game).empty());
  const std::string name = ask("getplayerdata", form)["playerData"]["player"]["playerName"];
  const struct {
    Ban from;
    int answer;
    bool isMute;
  } CASES[] = {{Ban::Game, 4079, true}, {Ban::Chat, 1, true}, {Ban::None, 1, false}};
  for (const auto& each : CASES) {
    CHECK(ban(server.database(), playerId, each.from) == name);
    for (const char* id : {"statusrefresh", "getplayerdata"}) {
      const json reply = ask(id, form);
      CHECK(reply["id"] == each.answer);
      if (each.from == Ban::Game) CHECK((reply["playerId"] == playerId && reply["playerName"] == name));
      else if (reply.contains("playerData")) CHECK(reply["playerData"].value("chb", false) == each.isMute);
    }
  }
}
