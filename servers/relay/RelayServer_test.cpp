/*
 * Starts real relays inside the test process, on free ports of the loopback address, and checks
 * how they treat streams, datagrams, matches and logins. Some tests pack messages by hand and send
 * them over a bare line, others drive whole RealtimeClients, which the waiting loops must pump. As
 * a relay works on its own thread, the tests poll for results about once a millisecond and give up
 * after a limit, so a lost answer fails a test instead of hanging it.
 */
#include "servers/relay/RelayServer.h"

#include <doctest/doctest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <chrono>

#include "framework/basics/Cipher.h"
#include "framework/basics/DeadAddress.h"
#include "framework/basics/TestFolder.h"
#include "framework/realtime/RealtimeClient.h"
#include "lockstep/session/Messages.h"
#include "servers/database/Database.h"

using namespace Corvane::Core;
using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

// The relay reads up to 300 messages in a second, so the 301st short one waits for the next. A
// long one counts once more for each full 4096 bytes: 16 values of 60000 bytes make 960000, so at
// least 234 more. Two of them already pass 300, hence the third, and with it the single short
// message behind it, has to wait.
TEST_CASE("whoever says too much is heard later") {
  const ToRelay alive = relay::Alive{7};
  relay::SetMember hats;
  for (int i = 0; i < 16; i++) hats.changes["hat" + std::to_string(i)] = std::string(60000, 'x');
  const struct { int longOnes, answers; } CASES[] = {{0, 301}, {3, 1}};
  for (const auto& [longOnes, answers] : CASES) {
    CAPTURE(longOnes);
    RelayServer relay({});
    // Taken before the line opens, so that the relay's second can't begin earlier than this;
    // otherwise the check for a full second could fail by a hair.
    const auto start = Clock::now();
    const auto line = relayAt(relay.address())->open(0);
    for (int i = 0; i < longOnes; i++) line->send(pack(ToRelay(hats)));
    for (int i = 0; i < answers; i++) line->send(pack(alive));
    int heard = 0;
    for (; heard < answers && Clock::now() < start + 30s; usleep(1000))
      while (heard < answers && line->receive()) heard++;
    CHECK(heard == answers);
    CHECK(Clock::now() - start >= 1s);
  }
}

TEST_CASE("a relay without room for another line rests until somebody has gone") {
  RelayServer relay({});
  const auto network = relayAt(relay.address());
  rlimit usual{};
  getrlimit(RLIMIT_NOFILE, &usual);
  // The system hands out the lowest free descriptor, so this tells where the next ones will be.
  // The limit below then leaves at most nine, which the clients' sockets and the relay's ends
  // share, as both live in this process.
  const int next = dup(0);
  close(next);
  const rlimit few{rlim_t(next + 9), usual.rlim_max};
  setrlimit(RLIMIT_NOFILE, &few);
  std::vector<std::unique_ptr<RelayLine>> lines;
  for (int i = 0; i < 20; i++) lines.push_back(network->open(0));
  usleep(100000);
  // Throws away the pace so far, so that the next call measures just the 300 ms in which accepting
  // fails. A relay that tried again without its pause of 100 ms would keep a processor busy here.
  relay.takePace();
  usleep(300000);
  // Not a REQUIRE, which would leave the test before the usual limit is restored and so disturb
  // the tests after it.
  CHECK(relay.takePace().busy < 0.5);
  setrlimit(RLIMIT_NOFILE, &usual);
}

// With a delay of 200, messages reach the rooms about 100 ms after they were read. The end of the
// line has to queue behind them: if it came first, the relay would no longer know the device and
// would skip its leaving.
TEST_CASE("whoever leaves a room and ends his line is gone at once, whatever he said just before") {
  for (const int delay : {0, 200}) {
    CAPTURE(delay);
    RelayServer relay({.regions = {{"us", delay}}});
    RealtimeClient anna(relayAt(relay.address())), ben(relayAt(relay.address()));
    // A minute is far longer than areSoonThere waits, so a seat that merely runs out can't pass
    // the test.
    anna.connectedToMaster.add([&] { anna.createRoom("anna", {{RoomProperty::PLAYER_TTL, int32_t(60000)}}); });
    anna.joinedRoom.add([&] { ben.connectToRegion("us"); });
    ben.connectedToMaster.add([&] { ben.joinRoom("anna"); });
    const auto areSoonThere = [&](size_t count) {
      for (int64_t i = 0; i < 5000; i++, usleep(1000)) {
        for (RealtimeClient* client : {&anna, &ben}) client->pump(i);
        if (anna.room() && anna.room()->members.size() == count) return true;
      }
      return false;
    };
    anna.userId = "anna";
    ben.userId = "ben";
    anna.connectToRegion("us");
    REQUIRE(areSoonThere(2));
    ben.setPlayerProperties({{"hat", int32_t(1)}});
    ben.leaveRoom();
    ben.disconnect();
    CHECK(areSoonThere(1));
  }
}

TEST_CASE("a match ends with the line that its only player closes, but not with one that another device takes over") {
  for (const bool closes : {true, false}) {
    CAPTURE(closes);
    RelayServer relay({.speed = 10});
    RealtimeClient phone(relayAt(relay.address())), tablet(relayAt(relay.address()));
    int64_t now = 0;
    // `now` goes on from one call to the next, so the clients never see their time jump back.
    const auto soon = [&](auto condition) {
      for (int i = 0; i < 5000 && !condition(); i++, usleep(1000), now++)
        for (RealtimeClient* client : {&phone, &tablet}) client->pump(now);
      return condition();
    };
    phone.userId = tablet.userId = "anna";
    phone.connectedToMaster.add([&] { phone.createRoom("anna", {{RoomProperty::PLAYER_TTL, -1}}); });
    phone.connectToRegion("us");
    REQUIRE(soon([&] { return phone.room() != nullptr; }));
    phone.matchLine().send(encode(ToAuthority(JoinMessage{.attempt = 1})));
    int64_t ticks = 0;
    // takePace starts again from zero at each call, so the ticks are added up. At 600 ticks a
    // second, 400 take about 0.7 s; at normal speed they would take almost 7 s.
    REQUIRE(soon([&] { return (ticks += relay.takePace().ticks) > 400; }));

    if (closes) phone.disconnect();
    // If the phone closes, this waits until its line is gone; if not, the line is still there and
    // the tablet comes while the phone is connected.
    REQUIRE(soon([&] { return phone.hasLine() != closes; }));
    bool isGone = false;
    tablet.ticket = phone.ticket;
    tablet.connectedToMaster.add([&] { tablet.rejoinRoom("anna"); });
    tablet.joinRoomFailed.add([&](auto) { isGone = true; });
    tablet.connectToRegion("us");
    REQUIRE(soon([&] { return isGone || tablet.room(); }));
    CHECK(isGone == closes);
  }
}

// Empty if nothing came within about five seconds; callers must check that or let value() throw.
static std::optional<Bytes> soonFrom(const std::function<std::optional<Bytes>()>& line) {
  std::optional<Bytes> message;
  for (int i = 0; i < 5000 && !message; i++, usleep(1000)) message = line();
  return message;
}

TEST_CASE("a relay with several addresses is reached, though one of them leads nowhere") {
  RelayServer relay({});
  const std::string port = relay.address().substr(relay.address().rfind(':'));
  const DeadAddress first(std::stoi(port.substr(1)));
  for (const char* host : {"two.test", "localhost"}) {  // localhost may also be ::1, where no relay is
    CAPTURE(host);
    const auto line = relayAt(host + port)->open(0);
    line->send(pack(ToRelay(relay::Alive{7})));
    CHECK(soonFrom([&] { return line->receive(); }));
  }
}

// The relay notes that datagrams work only when one with content arrives; an empty one is merely
// answered. So the answer to a join takes the way by which the join came.
TEST_CASE("a match comes by datagrams only to whom they have reached before") {
  for (const bool isReached : {true, false}) {
    CAPTURE(isReached);
    RelayServer relay({});
    const auto line = relayAt(relay.address())->open(0);
    // Waits for a message on the stream. Meanwhile it sends empty datagrams, to test that these don't make the relay
    // send the match by datagrams.
    const auto hear = [&] {
      const auto bytes = soonFrom([&] {
        line->sendDatagram({});
        return line->receive();
      });
      return unpack<FromRelay>(bytes.value()).value();
    };
    line->send(pack(ToRelay(relay::Hello{"p:1", "anna", "anna", ""})));
    const auto welcome = std::get<relay::Welcome>(hear());
    line->beginDatagrams(welcome.device, welcome.key);
    line->send(pack(ToRelay(relay::Create{"anna", {}, {}})));
    CHECK(std::holds_alternative<relay::Entered>(hear()));
    const Bytes join = encode(ToAuthority(JoinMessage{.attempt = 1, .session = {.playerCount = 4}}));
    if (isReached) {
      line->sendDatagram(join);
      CHECK(soonFrom([&] {
        auto datagram = line->receiveDatagram();
        return datagram && !datagram->empty() ? datagram : std::nullopt;  // skips answers to hear()'s empty datagrams
      }));
    } else {
      line->send(pack(ToRelay(relay::Match{join})));
      CHECK(std::holds_alternative<relay::Match>(hear()));
    }
  }
}

static bool isLetIn(const RelayServer& relay, const std::string& user, const std::string& session) {
  const auto line = relayAt(relay.address())->open(0);
  line->send(pack(ToRelay(relay::Hello{"p:1", user, user, " " + sha256(session + user)})));
  const std::optional<Bytes> answer = soonFrom([&] { return line->receive(); });
  // A refusal must be an answer, too: silence fails the test instead of counting as not let in.
  REQUIRE(answer);
  return std::holds_alternative<relay::Welcome>(unpack<FromRelay>(*answer).value());
}

TEST_CASE("a relay that has the file of players lets in whoever has a session and isn't banned") {
  const TestFolder folder;
  const std::string file = folder.path / "players.db", other = folder.path / "copy.db";
  std::optional<Database> database(file);
  database->run("CREATE TABLE players (id TEXT PRIMARY KEY, token TEXT, record TEXT)");
  database->run("INSERT INTO players VALUES ('anna', 'A', '{\"server\": {}}')");
  database->run("INSERT INTO players VALUES ('ben', 'B', '{\"server\": {\"banned\": true}}')");
  database->run("INSERT INTO players VALUES ('cleo', 'C', '{\"server\": {\"banned\": false}}')");
  const RelayServer relay({.players = file});
  const struct {
    const char *user, *session;
    bool isPlayer;
  } CASES[] = {
      {"anna", "A", true}, {"anna", "B", false}, {"ben", "B", false}, {"cleo", "C", true}, {"dora", "", false}};
  for (const auto& [user, session, isPlayer] : CASES) {
    CAPTURE(user);
    CHECK(isLetIn(relay, user, session) == isPlayer);
  }

  // The relay doesn't keep the file open. So SQLite removes its -wal file when the game server ends, and the relay
  // reads any copy that is put in the file's place.
  database->run("VACUUM INTO ?", {other});
  Database(other).run("UPDATE players SET token = 'D' WHERE id = 'anna'");
  database.reset();
  CHECK_FALSE(std::filesystem::exists(file + "-wal"));
  std::filesystem::rename(other, file);
  CHECK(isLetIn(relay, "anna", "D"));
  // The old session must fail now, which shows that the relay reads the new copy and remembers
  // nothing of the former file.
  CHECK_FALSE(isLetIn(relay, "anna", "A"));
}
