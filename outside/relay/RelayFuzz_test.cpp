// Somebody says whatever he likes to the relay, in the room of two who play. FUZZ_SECONDS=600 in the environment runs
// it longer, best in a build with sanitizers. What once did harm lies in corpus.txt, a message a line.
#include <doctest/doctest.h>

#include <chrono>
#include <fstream>
#include <random>

#include "outside/relay/RelayTable.h"

using namespace Corvane::Core;

namespace {
const Properties SOME{{"C0", std::string("Yard")}, {"C4", 5}, {RoomProperty::MAX_PLAYERS, uint8_t(3)}, {"d", 0.5}};
// Well-formed messages to start from: with only a few bytes changed, many can still be unpacked
// and reach the rooms, which pure noise would hardly do.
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

// Makes the messages: each is a copy of a random seed with up to three changes. The seeds are the
// packed list above, two messages with another one encoded inside, and the lines of the corpus.
struct Hostile {
  std::mt19937 random{std::random_device{}()};
  std::vector<Bytes> seeds;

  Hostile() {
    for (const ToRelay& seed : SEEDS) seeds.push_back(pack(seed));
    // Here the changes can also hit the inner message, which is meant for the authority of a
    // match.
    seeds.push_back(
        pack(ToRelay(relay::Match{::encode<ToAuthority>(JoinMessage{.attempt = 1, .runtimeConfig = {1}})})));
    seeds.push_back(pack(ToRelay(relay::Match{::encode<ToAuthority>(InputMessage{.attempt = 1})})));
    std::ifstream file("outside/relay/corpus.txt");
    // Without the file this loop doesn't run, and the built-in seeds are enough.
    for (std::string line; std::getline(file, line);) {
      Bytes& bytes = seeds.emplace_back();
      // Two hex digits make a byte: "0aff" becomes 10 and 255. A single digit at the end is left
      // out.
      for (size_t i = 0; i + 1 < line.size(); i += 2)
        bytes.push_back(uint8_t(std::stoi(line.substr(i, 2), nullptr, 16)));
    }
  }
  // From 0 to count - 1; the case of zero keeps the modulo from dividing by it.
  size_t below(size_t count) { return count ? random() % count : 0; }
  Bytes next() {
    Bytes bytes = seeds[below(seeds.size())];
    // With 0 to 3 changes, about a quarter of the messages stay as they were. The loop ends once a
    // cut has left nothing, as there is no byte to change then.
    for (size_t changes = below(4); changes > 0 && !bytes.empty(); changes--) {
      size_t at = below(bytes.size());
      switch (below(4)) {
        case 0: bytes[at] = uint8_t(random()); break;
        case 1: bytes[at] ^= uint8_t(1 << below(8)); break;
        // Cuts the message before this byte, so it gets shorter by at least one; at 0 it becomes
        // empty.
        case 2: bytes.resize(at); break;
        // Puts 0 to 8 copies of one random byte in front of this one, which shifts all that
        // follows.
        default: bytes.insert(bytes.begin() + long(at), below(9), uint8_t(random()));
      }
    }
    return bytes;
  }
};

// Writes what the corpus is read from, so a printed message can be added there as a line: the byte
// 63 becomes "3f".
std::string hex(const Bytes& bytes) {
  std::string text;
  for (uint8_t byte : bytes) {
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}
}  // namespace

// Anna opens a room and ben joins it; then the hostile lines talk to the same region until the
// time is up or one of the two is disconnected or out of the room.
TEST_CASE("whatever somebody says, two who play go on, and keep their names and seats") {
  RelayTable table;
  RealtimeClient &anna = table.add("anna").client, &ben = table.add("ben").client;
  int thrownOut = 0;
  for (RealtimeClient* client : {&anna, &ben}) {
    client->disconnected.add([&](auto) { thrownOut++; });
    client->leftRoom.add([&] { thrownOut++; });
    client->connectToRegion("us");
  }
  // Each step needs the one before: the room can't be created without the region, nor joined
  // before it exists.
  table.pass(0.1);
  anna.createRoom("anna", {{"C4", 5}});
  table.pass(0.1);
  ben.joinRoom("anna");
  table.pass(0.1);

  Hostile hostile;
  // The latest message of each line, stored before the relay gets it, so that a failure can show
  // what was said last.
  std::map<int, Bytes> last;
  // 600 in the environment gives 600000 milliseconds; without it the run takes 300.
  auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds([] {
               const char* wanted = std::getenv("FUZZ_SECONDS");
               return wanted ? std::atoi(wanted) * 1000 : 300;
             }());
  int64_t count = 0;
  for (; std::chrono::steady_clock::now() < end && !thrownOut; count++) {
    // With just four numbers, messages meet on the same line and build on each other, such as a
    // greeting and then a join.
    int line = 1000000 + int(hostile.below(4));  // on a few lines of his own
    Bytes bytes = last[line] = hostile.next();
    // What can't be unpacked ends here; the region sees only whole messages.
    if (auto message = unpack<ToRelay>(bytes)) table.region().receive(line, std::move(*message));
    // About one message in 200 is followed by the loss of its line, whose number may speak again
    // later.
    if (hostile.below(200) == 0) table.region().lost(line);
    if (hostile.below(20) == 0) table.tick();
  }
  if (thrownOut)
    for (auto& [line, bytes] : last) MESSAGE(hex(bytes));
  CHECK(thrownOut == 0);
  // Lets what is still under way arrive before the room is looked at.
  table.pass(0.1);
  REQUIRE(anna.room());
  REQUIRE(ben.room());
  CHECK(anna.room()->isMaster());
  CHECK(valueOf<int32_t>(ben.room()->properties, "C4") == 5);
  CHECK(ben.room()->memberWithUser("anna")->number == 1);
  CHECK(anna.room()->memberWithUser("ben")->number == 2);
  if (std::getenv("FUZZ_SECONDS")) MESSAGE(count << " messages");
}
