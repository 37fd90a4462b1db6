// Whole matches over the relay, on a simulated clock that runs as fast as it can. MATCHES=200 in the environment plays
// more.
#include <doctest/doctest.h>

#include "lockstep/session/Session.h"
#include "lockstep/session/ToyGame.h"
#include "servers/relay/RelayTable.h"

using namespace Corvane::Core;

namespace {
enum EventCode : uint8_t { AskForState = 2, SendState = 3 };

// A frame of the toy game is small enough to be sent in one part.
Bytes packed(const FrameSnapshot& snapshot) {
  return toBytes(FrameSnapshot::encode(snapshot.tick, snapshot.data)[0], 1 << 20);
}
std::optional<FrameSnapshot> unpacked(std::span<const uint8_t> bytes) {
  std::vector<FrameSnapshot::Part> parts(1);
  CHECK(readFrom(bytes, [&](FrameSerializer& s) { serialize(parts[0], s); }).empty());
  return FrameSnapshot::decode(parts);
}

// A player who plays at random, and comes back when he was thrown out.
struct Player {
  std::string user, ticket, room;
  RelayTable::Device* device = nullptr;
  ToyGame game;
  std::optional<Session> session;
  std::map<int32_t, uint64_t> checksums;  // of verified frames
  int returns = 0, resyncs = 0;
  bool disagreed = false;
};

class Match {
 public:
  explicit Match(int seed)
      : m_Random(seed),
        m_Table({.delay = m_Random.nextInt(5, 100), .jitter = m_Random.nextInt(0, 30), .loss = m_Random.nextInt(0, 5)},
                100, seed) {
    for (const char* user : {"anna", "ben", "cleo", "dora"}) {
      m_Players.push_back(std::make_unique<Player>());
      m_Players.back()->user = user;
      m_Players.back()->game.onVerified = [this, player = m_Players.back().get()](ToyFrame& frame) {
        compare(*player, frame);
      };
      connect(*m_Players.back());
    }
    pass(2);
    for (auto& player : m_Players) begin(*player, std::nullopt);
  }

  void connect(Player& player) {
    player.device = &m_Table.add(player.user, player.ticket);
    RealtimeClient& client = player.device->client;
    client.connectedToMaster.add([&] {
      player.ticket = client.ticket;
      if (player.returns) client.rejoinRoom("anna");
      else if (player.user == "anna") client.createRoom("anna", {{RoomProperty::PLAYER_TTL, -1}});
      else client.joinRoom("anna");
    });
    client.joinRoomFailed.add([&](auto) { player.returns ? client.rejoinRoom("anna") : client.joinRoom("anna"); });
    client.joinedRoom.add([&] {
      if (player.returns) client.raiseEvent(AskForState, {}, Receivers::Master);
    });
    client.eventReceived.add([&](const relay::Raised& event) {
      if (event.code == AskForState && player.session && player.session->hasFrames())
        client.raiseEvent(SendState, packed(player.session->snapshot()), Receivers::Others, {event.from});
      if (event.code == SendState) begin(player, unpacked(event.payload));
    });
    client.disconnected.add([&](auto) { m_Lost.push_back(&player); });
    client.connectToRegion("us");
  }

  void begin(Player& player, std::optional<FrameSnapshot> snapshot) {
    player.session.reset();
    player.session.emplace(
        player.game, StartParameters{.sessionConfig = {.playerCount = ToyGame::PLAYERS},
                                     .runtimeConfig = {7},
                                     .networkClient = &player.device->client.matchLine(),
                                     .initialFrame = std::move(snapshot),
                                     .PollInput = [this](int) { return PolledInput{uint32_t(m_Random.nextInt(0, 8))}; },
                                     .OnGameResync = [&player](Session&) { player.resyncs++; }});
  }

  void pass(double seconds) {
    for (int ticks = int(seconds * 60); ticks > 0; ticks--) {
      m_Table.tick();
      for (auto& player : m_Players)
        if (player->session) player->session->step();
      for (Player* player : std::exchange(m_Lost, {})) restart(*player);
    }
  }
  void restart(Player& player) {
    player.session.reset();
    player.returns++;
    m_Table.kill(*player.device);
    connect(player);
  }

  // One player's game is killed, or cut off for a while; the others play on.
  void disturb() {
    Player& player = *m_Players[size_t(m_Random.nextInt(0, int(m_Players.size())))];
    if (m_Random.nextInt(0, 2)) {
      restart(player);
      return pass(m_Random.nextInt(8, 14));
    }
    player.device->isCutOff = true;
    pass(m_Random.nextInt(2, 40));
    player.device->isCutOff = false;
    pass(14);
  }

  void compare(Player& player, ToyFrame& frame) {
    uint64_t checksum = frame.CalculateChecksum();
    player.disagreed |= m_Checksums.try_emplace(frame.Number, checksum).first->second != checksum;
  }

  std::vector<std::unique_ptr<Player>> m_Players;

 private:
  RandomSession m_Random;
  RelayTable m_Table;
  std::vector<Player*> m_Lost;
  std::map<int32_t, uint64_t> m_Checksums;
};
}  // namespace

TEST_CASE("a match goes on for all who are there, whoever is killed or cut off, and whoever comes back plays on") {
  const char* wanted = std::getenv("MATCHES");
  for (int seed = 1; seed <= (wanted ? std::atoi(wanted) : 6); seed++) {
    CAPTURE(seed);
    Match match(seed);
    match.pass(10);
    for (int i = 0; i < 3; i++) match.disturb();
    int32_t newest = 0;
    for (auto& player : match.m_Players)
      if (player->session && player->session->hasFrames())
        newest = std::max(newest, player->session->verified().Number);
    CHECK(newest > 60 * 30);
    for (auto& player : match.m_Players) {
      CAPTURE(player->user);
      CAPTURE(player->returns);
      CHECK_FALSE(player->disagreed);
      REQUIRE(player->session);
      REQUIRE(player->session->isRunning());
      REQUIRE(player->session->hasFrames());
      CHECK(player->session->verified().Number > newest - 60);
      CHECK(player->session->desync() == std::nullopt);
    }
  }
}

TEST_CASE("a guest neither begins the match with his settings nor takes the others' lines from them") {
  RelayTable table;
  RealtimeClient &anna = table.add("anna").client, &ben = table.add("ben").client;
  anna.connectedToMaster.add([&] { anna.createRoom("anna", {}); });
  anna.joinedRoom.add([&] { ben.connectToRegion("us"); });
  ben.connectedToMaster.add([&] { ben.joinRoom("anna"); });
  anna.connectToRegion("us");
  table.pass(1);
  auto say = [](RealtimeClient& client, ToAuthority message) { client.matchLine().send(encode(std::move(message))); };
  auto join = [&](RealtimeClient& client, uint8_t config) {
    say(client, JoinMessage{.attempt = 1, .session = {.playerCount = 4}, .runtimeConfig = {config}});
  };
  join(ben, 9);
  table.pass(12);
  join(anna, 7);
  table.pass(1);
  size_t heard = 0;
  std::vector<uint8_t> config;
  auto listen = [&] {
    while (auto message = anna.matchLine().receive()) {
      heard += message->size();
      auto decoded = decode<FromAuthority>(*message);
      if (auto* start = decoded ? std::get_if<StartMessage>(&*decoded) : nullptr) config = start->runtimeConfig;
    }
  };
  listen();
  CHECK(config == std::vector<uint8_t>{7});

  heard = 0;
  constexpr int SECONDS = 5;
  for (uint32_t tick = 0; tick < 60 * SECONDS; tick++) {
    say(ben, InputMessage{.attempt = 1, .payloads = {{tick, 0, 0, true, std::vector<uint8_t>(60000)}}});
    say(anna, InputMessage{.attempt = 1, .next = int32_t(60 + tick)});
    table.tick();
    listen();
  }
  CHECK(heard / SECONDS < 20000);
}

TEST_CASE("whoever leads a match can neither throw others out of it nor keep out whoever lost his line") {
  for (const bool isPlaying : {false, true}) {
    CAPTURE(isPlaying);
    RelayTable table;
    RealtimeClient &anna = table.add("anna").client, &ben = table.add("ben").client;
    anna.connectedToMaster.add([&] { anna.createRoom("anna", {{RoomProperty::PLAYER_TTL, -1}}); });
    anna.joinedRoom.add([&] { ben.connectToRegion("us"); });
    ben.connectedToMaster.add([&] { ben.joinRoom("anna"); });
    anna.connectToRegion("us");
    table.pass(1);
    for (RealtimeClient* client : {&anna, &ben})
      if (isPlaying)
        client->matchLine().send(encode(ToAuthority(JoinMessage{.attempt = 1, .session = {.playerCount = 4}})));
    table.pass(1);
    anna.setRoomProperties({{RoomProperty::GUESTS, std::vector<std::string>{"anna"}}});
    anna.setRoomProperties({{RoomProperty::PLAYER_TTL, 0}});
    table.pass(1);
    REQUIRE(ben.room());
    CHECK(valueOf<int32_t>(ben.room()->properties, RoomProperty::PLAYER_TTL) == (isPlaying ? -1 : 0));
  }
}

namespace {
// Friends who play in a room that the first of them has opened. Whoever is awake sends an input each second.
struct Playing : RelayTable {
  explicit Playing(const std::vector<std::string>& users) {
    for (const std::string& user : users) {
      RealtimeClient& client = players.emplace_back(&add(user))->client;
      client.connectedToMaster.add([&client, host = users.front()] {
        if (client.userId == host) client.createRoom(host, {{RoomProperty::PLAYER_TTL, -1}});
        else client.joinRoom(host);
      });
      client.connectToRegion("us");
      pass(1);
    }
    for (Device* player : players) join(player->client, 1, 0);
  }
  static void join(RealtimeClient& client, uint32_t attempt, int32_t frame) {
    client.matchLine().send(
        encode(ToAuthority(JoinMessage{.attempt = attempt, .haveFrame = frame, .session = {.playerCount = 4}})));
  }
  void play(int seconds) {
    for (; seconds > 0; seconds--) {
      for (Device* player : players)
        if (!player->isAsleep)
          player->client.matchLine().send(encode(ToAuthority(InputMessage{.attempt = 1, .next = m_Next})));
      pass(1);
      m_Next += 60;
    }
  }
  // How far the match is, as this player hears; 0: he hears nothing.
  static int32_t tickHeardBy(RealtimeClient& client) {
    int32_t now = 0;
    while (auto message = client.matchLine().receive())
      if (auto ticks = decode<FromAuthority>(*message); const auto* told = std::get_if<TickMessage>(&ticks.value()))
        now = told->now;
    return now;
  }
  std::vector<Device*> players;

 private:
  int32_t m_Next = 0;
};
}  // namespace

TEST_CASE("a match stands still while nobody who plays it is heard, and then goes on") {
  struct Row {
    const char* how;
    std::vector<std::string> players;
    int sleepers, seconds;
    bool standsStill;
  };
  for (const Row& row :
       {Row{"he reads a message", {"anna"}, 1, 20, true}, Row{"both read it", {"anna", "ben"}, 2, 20, true},
        Row{"his friend plays on", {"anna", "ben"}, 1, 20, false}}) {
    CAPTURE(std::string(row.how));
    Playing match(row.players);
    match.play(10);
    RealtimeClient& anna = match.players[0]->client;
    const int32_t before = match.tickHeardBy(anna);
    REQUIRE(before > 0);
    for (int i = 0; i < row.sleepers; i++) match.players[size_t(i)]->isAsleep = true;
    match.play(row.seconds);
    for (RelayTable::Device* player : match.players) player->isAsleep = false;
    match.play(1);
    const int32_t back = match.tickHeardBy(anna), meanwhile = back - before;
    CHECK((meanwhile < 60 * 8) == row.standsStill);
    match.play(2);
    CHECK(match.tickHeardBy(anna) - back > 60);
  }
}

TEST_CASE("whoever plays alone with bots finds his match as he left it, if it was his line that ended") {
  struct Row {
    const char* how;
    int plays, returnsAfter;  // seconds
    bool closes, isThere;
  };
  for (const Row& row :
       {Row{"his phone changes networks", 10, 2, false, true},
        Row{"he drives through a long tunnel", 10, 80, false, true},
        Row{"he has no network for longer", 10, 90, false, false}, Row{"he closes the game", 10, 2, true, false},
        Row{"his match had barely begun", 1, 1, false, false}}) {
    CAPTURE(std::string(row.how));
    Playing table({"anna"});
    RelayTable::Device& phone = *table.players[0];
    table.play(row.plays);
    const std::string ticket = phone.client.ticket;
    if (row.closes) phone.client.disconnect();
    else table.kill(phone);
    table.pass(row.returnsAfter);

    RealtimeClient& back = table.add("anna", ticket).client;
    back.connectedToMaster.add([&] { back.rejoinRoom("anna"); });
    back.connectToRegion("us");
    table.pass(1);
    CHECK((back.room() != nullptr) == row.isThere);
    if (!back.room()) continue;
    table.join(back, 2, 60 * row.plays - 60);
    table.pass(1);
    const auto answer = decode<FromAuthority>(back.matchLine().receive().value());
    CHECK(std::holds_alternative<StartMessage>(answer.value()));  // no refusal: the match has waited for him
  }
}

TEST_CASE("friends whose lines all fail return to their match, though one without a frame looks in first") {
  struct Row {
    const char* how;
    double looksInAt;  // seconds after the silence began
    int32_t frame;     // with which he tries to join; 0: he only waits for the others
    bool leaves;
  };
  for (const Row& row :
       {Row{"over another network", 10, 0, false}, Row{"when the lines are given up", 27, 0, false},
        Row{"and gives up before the others come", 27, 0, true}, Row{"with a frame that is too old", 27, 1, true}}) {
    CAPTURE(std::string(row.how));
    Playing table({"anna", "ben"});
    constexpr int PLAYED = 40;  // seconds
    table.play(PLAYED);
    const std::string tickets[] = {table.players[0]->client.ticket, table.players[1]->client.ticket};
    for (RelayTable::Device* player : table.players) player->isCutOff = true;
    table.pass(row.looksInAt);

    const auto comeBack = [&](const char* user, const std::string& ticket) -> RealtimeClient& {
      RealtimeClient& client = table.add(user, ticket).client;
      client.connectedToMaster.add([&client] { client.rejoinRoom("anna"); });
      client.connectToRegion("us");
      table.pass(1);
      return client;
    };
    RealtimeClient& first = comeBack("ben", tickets[1]);
    REQUIRE(first.room());
    if (row.frame) table.join(first, 2, row.frame);
    table.pass(1);
    if (row.leaves) first.disconnect();
    table.pass(45 - row.looksInAt);

    RealtimeClient& second = comeBack("anna", tickets[0]);
    REQUIRE(second.room());
    table.join(second, 2, 60 * PLAYED);
    table.pass(0.5);
    const auto answer = decode<FromAuthority>(second.matchLine().receive().value());
    CHECK(std::holds_alternative<StartMessage>(answer.value()));  // no refusal: the match has waited for her
    const int32_t before = table.tickHeardBy(second);
    table.pass(1);
    CHECK(table.tickHeardBy(second) > before + 50);  // and goes on as soon as she plays
  }
}

TEST_CASE("another one begins the match of a master whose game hangs, but not while people still come in") {
  for (const bool isVisible : {true, false}) {
    CAPTURE(isVisible);
    RelayTable table;
    RealtimeClient &anna = table.add("anna").client, &ben = table.add("ben").client;
    anna.connectedToMaster.add([&] { anna.createRoom("anna", {{RoomProperty::IS_VISIBLE, isVisible}}); });
    anna.joinedRoom.add([&] { ben.connectToRegion("us"); });
    ben.connectedToMaster.add([&] { ben.joinRoom("anna"); });
    anna.connectToRegion("us");
    table.pass(1);
    ben.matchLine().send(encode(ToAuthority(JoinMessage{.attempt = 1, .session = {.playerCount = 4}})));
    table.pass(60);
    CHECK(ben.matchLine().receive().has_value() == !isVisible);
  }
}
