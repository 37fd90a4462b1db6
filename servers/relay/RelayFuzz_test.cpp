// A hostile device says whatever it likes to the relay, while two others play in a room. FUZZ_SECONDS=600 in the
// environment runs it longer, best in a build with sanitizers. If messages did harm, they are printed: put them into
// corpus.txt, one a line, and later runs vary them, too.
#include <doctest/doctest.h>

#include <chrono>
#include <fstream>
#include <random>

#include "servers/relay/RelayTable.h"

using namespace Corvane::Core;

namespace {
const Properties SOME{{"C0", std::string("Yard")}, {"C4", 5}, {RoomProperty::MAX_PLAYERS, uint8_t(3)}, {"d", 0.5}};
const std::vector<ToRelay> SEEDS = {relay::AskRegions{},
                                    relay::Hello{"p:1", "anna", "anna", ""},
                                    relay::Hello{"p:1", "thief", "anna", "x"},
                                    relay::EnterLobby{"single", true},
                                    relay::EnterLobby{"party", false},
                                    relay::JoinRandom{"C0 = 'Yard' AND C4 BETWEEN 4 AND 6", {"ben"}},
                                    relay::Join{"anna", {"anna", "emil"}},
                                    relay::Join{"anna", {}, true},
                                    relay::Create{"thief", SOME, {"C0", "C4"}},
                                    relay::Create{"", SOME, {"C0"}},
                                    relay::Leave{true},
                                    relay::Leave{false},
                                    relay::SetRoom{SOME, {{"C4", 5}}},
                                    relay::SetMember{SOME},
                                    relay::Raise{4, {1, 2, 3}, Receivers::All},
                                    relay::Raise{1, {}, Receivers::Others, {1, 2}},
                                    relay::Find{{"anna", "ben"}},
                                    relay::Alive{7},
                                    relay::Match{{1, 2, 3, 4}}};

struct Hostile {
  std::mt19937 random{std::random_device{}()};
  std::vector<Bytes> seeds;

  Hostile() {
    for (const ToRelay& seed : SEEDS) seeds.push_back(pack(seed));
    seeds.push_back(
        pack(ToRelay(relay::Match{::encode<ToAuthority>(JoinMessage{.attempt = 1, .runtimeConfig = {1}})})));
    seeds.push_back(pack(ToRelay(relay::Match{::encode<ToAuthority>(InputMessage{.attempt = 1})})));
    std::ifstream file("servers/relay/corpus.txt");
    for (std::string line; std::getline(file, line);) {
      Bytes& bytes = seeds.emplace_back();
      for (size_t i = 0; i + 1 < line.size(); i += 2)
        bytes.push_back(uint8_t(std::stoi(line.substr(i, 2), nullptr, 16)));
    }
  }
  size_t below(size_t count) { return count ? random() % count : 0; }
  Bytes next() {
    Bytes bytes = seeds[below(seeds.size())];
    for (size_t changes = below(4); changes > 0 && !bytes.empty(); changes--) {
      size_t at = below(bytes.size());
      switch (below(4)) {
        case 0: bytes[at] = uint8_t(random()); break;
        case 1: bytes[at] ^= uint8_t(1 << below(8)); break;
        case 2: bytes.resize(at); break;
        default: bytes.insert(bytes.begin() + long(at), below(9), uint8_t(random()));
      }
    }
    return bytes;
  }
};

std::string hex(const Bytes& bytes) {
  std::string text;
  for (uint8_t byte : bytes) {
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}
}  // namespace

TEST_CASE("whatever somebody says, two who play go on, and keep their names and seats") {
  RelayTable table;
  RealtimeClient &anna = table.add("anna").client, &ben = table.add("ben").client;
  int thrownOut = 0;
  for (RealtimeClient* client : {&anna, &ben}) {
    client->disconnected.add([&](auto) { thrownOut++; });
    client->leftRoom.add([&] { thrownOut++; });
    client->connectToRegion("us");
  }
  table.pass(0.1);
  anna.createRoom("anna", {{"C4", 5}});
  table.pass(0.1);
  ben.joinRoom("anna");
  table.pass(0.1);

  Hostile hostile;
  std::map<int, Bytes> last;
  auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds([] {
               const char* wanted = std::getenv("FUZZ_SECONDS");
               return wanted ? std::atoi(wanted) * 1000 : 300;
             }());
  int64_t count = 0;
  for (; std::chrono::steady_clock::now() < end && !thrownOut; count++) {
    int line = 1000000 + int(hostile.below(4));  // one of the hostile device's connections
    Bytes bytes = last[line] = hostile.next();
    if (auto message = unpack<ToRelay>(bytes)) table.region().receive(line, std::move(*message));
    if (hostile.below(200) == 0) table.region().lost(line);
    if (hostile.below(20) == 0) table.tick();
  }
  if (thrownOut)
    for (auto& [line, bytes] : last) MESSAGE(hex(bytes));
  CHECK(thrownOut == 0);
  table.pass(0.1);
  REQUIRE(anna.room());
  REQUIRE(ben.room());
  CHECK(anna.room()->isMaster());
  CHECK(valueOf<int32_t>(ben.room()->properties, "C4") == 5);
  CHECK(ben.room()->memberWithUser("anna")->number == 1);
  CHECK(anna.room()->memberWithUser("ben")->number == 2);
  if (std::getenv("FUZZ_SECONDS")) MESSAGE(count << " messages");
}

namespace {
const RoomMember ANNA{1, "anna", "anna", true, SOME}, BEN{2, "ben", "ben", true, SOME};
const std::vector<FromRelay> ANSWERS = {relay::Regions{{{"us", 0}, {"eu", 7}}},
                                        relay::Welcome{"ticket", 5, 7},
                                        relay::Refused{Refusal::IdInUse},
                                        relay::Rooms{{{"anna", 2, SOME}}},
                                        relay::Entered{"anna", 1, 1, {ANNA, BEN}, SOME},
                                        relay::Entered{"anna", 1, 1, {BEN}, SOME},
                                        relay::Left{},
                                        relay::Came{BEN},
                                        relay::Gone{2, true},
                                        relay::Gone{1, false},
                                        relay::Master{2},
                                        relay::Changed{0, SOME},
                                        relay::Changed{1, SOME},
                                        relay::Raised{2, 4, {1, 2}}};

// A relay that answers at random.
struct Nonsense final : RelayNetwork {
  struct Line final : RelayLine {
    explicit Line(Hostile& by) : by(by) {}
    bool isOpen() const override { return true; }
    bool isBroken() const override { return by.below(500) == 0; }
    void send(const Bytes&) override {}
    std::optional<Bytes> receive() override { return by.below(3) ? std::optional(by.next()) : std::nullopt; }
    void beginDatagrams(uint32_t, uint64_t) override {}
    void sendDatagram(std::span<const uint8_t>) override {}
    std::optional<Bytes> receiveDatagram() override { return std::nullopt; }
    Hostile& by;
  };
  explicit Nonsense(Hostile& by) : by(by) {}
  std::unique_ptr<RelayLine> open(uint16_t) override { return std::make_unique<Line>(by); }
  Hostile& by;
};
}  // namespace

TEST_CASE("whatever a relay answers, its guest goes on") {
  Hostile relay;
  relay.seeds.clear();
  for (const FromRelay& answer : ANSWERS) relay.seeds.push_back(pack(answer));
  RealtimeClient client(std::make_unique<Nonsense>(relay));
  int rooms = 0;
  client.joinedRoom.add([&] { rooms++; });
  for (int i = 0; i < 20000; i++) {
    if (!client.hasLine()) client.connectToRegion("us");
    if (relay.below(10) == 0) client.setPlayerProperties(SOME);
    if (relay.below(10) == 0) client.setRoomProperties(SOME);
    client.pump(i * 20);
  }
  CHECK(rooms > 0);
}
