/*
 * Checks the relay by playing whole scenes: devices connect to it, send requests, and compare what
 * they heard with an expected text. Meeting turns the callbacks of a client into words in a log
 * per user, `pass` lets requests and answers travel, and `take` reads a log and empties it, so a
 * check covers what came since the last `take`. Requests made without a `pass` between them are
 * under way together, which several scenes rely on. The tests of players' proofs and of the cost
 * of rooms speak to a RelayRegion directly, and the first test needs only a RoomFilter.
 */
#include <doctest/doctest.h>

#include <limits>

#include "servers/relay/RelayTable.h"
#include "servers/relay/RoomFilter.h"

using namespace Corvane::Core;
namespace Of = Corvane::Core::RoomProperty;

namespace {
// Devices that write down what they hear.
struct Meeting : RelayTable {
  // By user, not by device: if two devices connect under one id, both write into the same log.
  std::map<std::string, std::string> heard;

  // `users` is how many the region takes. The tests of a full region pass 1 or 2, so that the next
  // stranger is refused.
  explicit Meeting(int users = 1000) : RelayTable({}, users) {}
  RealtimeClient& connect(const std::string& user, const std::string& ticket = "", const char* version = "p:1") {
    RealtimeClient& client = add(user, ticket).client;
    client.appVersion = version;
    // The callbacks keep this reference for as long as the client lives. That works because
    // entries of a std::map stay where they are when others are added, and because `take` empties
    // the text but leaves the entry.
    std::string& log = heard[user];
    client.connectedToMaster.add([&] { log += "connected "; });
    client.joinedRoom.add([&] { log += "joined "; });
    client.leftRoom.add([&] { log += "left "; });
    client.createRoomFailed.add([&](auto) { log += "refused "; });
    client.joinRoomFailed.add([&](auto) { log += "failed "; });
    client.joinRandomFailed.add([&](auto) { log += "none "; });
    client.disconnected.add([&](DisconnectCause cause) { log += "gone" + std::to_string(int(cause)) + " "; });
    client.playerEntered.add([&](const RoomMember& member) { log += "+" + member.user + " "; });
    client.playerLeft.add([&](const RoomMember& member) {
      // The hat follows the name without a space, so ben with a red hat leaves as "-benred". This
      // shows that his properties are still known when playerLeft is called.
      log += "-" + member.user + valueOf<std::string>(member.properties, "hat").value_or("") + " ";
    });
    client.masterSwitched.add([&](int32_t number) { log += "master" + std::to_string(number) + " "; });
    client.roomPropertiesChanged.add([&](const Properties& changes) {
      for (auto& [name, value] : changes) log += name + " ";
    });
    client.eventReceived.add([&](const relay::Raised& event) {
      log += "event" + std::to_string(event.code) + "by" + std::to_string(event.from) + " ";
    });
    client.connectToRegion("us");
    // Gives the answer time to arrive, so a successful connect has already written "connected "
    // when the caller gets the client.
    pass(0.1);
    return client;
  }
  std::string take(const std::string& user) { return std::exchange(heard[user], ""); }
};

const Properties LISTED{{"C0", std::string("Yard")}, {"C4", 5}};
}  // namespace

TEST_CASE("filters are tried alternative by alternative, and texts may say anything") {
  struct {
    const char* text;
    // One value for each alternative of the text, so the length of the list is also the expected
    // number of alternatives.
    std::vector<bool> accepts;
  } cases[] = {{"C0 = 'Yard' AND C4 = 5", {true}},
               {"C4 = 4;C0 = 'Yard' AND C4 BETWEEN 4 AND 6", {false, true}},
               {"C0 = 'Y''ard; AND C4 = 5'", {false}},
               {"C9 = 1", {false}},
               {"C4 = '5'", {false}},
               {"", {true}}};
  // A semicolon separates alternatives except inside quotes, where '' stands for one quote:
  // 'Y''ard; AND C4 = 5' is a single text. A property that the room lacks (C9), or one of another
  // type (the text '5' against the number 5), doesn't match, and is no error.
  for (auto& each : cases) {
    RoomFilter filter(each.text);
    // Must hold before the loop, which uses the positions in `accepts` as numbers of alternatives.
    REQUIRE(filter.alternatives() == each.accepts.size());
    for (size_t i = 0; i < each.accepts.size(); i++) CHECK(filter.accepts(i, LISTED) == each.accepts[i]);
  }
  for (const char* broken : {"C0", "C0 = 'Yard", "C0 = 'Yard' AND", "C4 BETWEEN 4", "C4 = 5 C0 = 'Yard'", ";"})
    CHECK_THROWS_AS(RoomFilter{broken}, std::invalid_argument);
}

TEST_CASE("players meet in a room, tell each other things, and part") {
  Meeting table;
  RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben");
  // Set before he is in a room: the hat must travel with him when he joins. It shows up at the end
  // of this test, in "-benred".
  ben.setPlayerProperties({{"hat", std::string("red")}});
  for (RealtimeClient* client : {&anna, &ben}) client->joinLobby("single", true);
  table.pass(0.1);
  anna.joinRandomRoom("C4 = 5");
  table.pass(0.1);
  CHECK(table.take("anna") == "connected none ");
  anna.createRoom("", LISTED, {"C0", "C4"});
  table.pass(0.1);
  // The first alternative fails, as C4 is 5, so the second has to find the room.
  ben.joinRandomRoom("C4 = 4;C4 BETWEEN 4 AND 6");
  table.pass(0.1);
  REQUIRE(ben.room());
  CHECK(valueOf<int32_t>(ben.room()->properties, "C4") == 5);
  CHECK(table.take("ben") == "connected joined ");
  CHECK(table.take("anna") == "joined +ben ");

  anna.setRoomProperties({{"bc", 3}});
  // No time has passed since the change: one without a condition applies to the sender's own copy
  // at once.
  CHECK(valueOf<int32_t>(anna.room()->properties, "bc") == 3);
  anna.setRoomProperties({{"bc", 4}}, {{"bc", 2}});  // refused, as bc isn't 2
  // Nothing as an expected value means that the property must be absent. As bc is 3 and there is
  // no gst, the relay accepts this change, and anna hears of START from the relay.
  anna.setRoomProperties({{"START", true}}, {{"bc", 3}, {"gst", Nothing{}}});
  ben.setRoomProperties({{"bc", 9}});  // he isn't the master
  // The list of numbers decides who gets the event: 2 is ben, the second to come in.
  anna.raiseEvent(1, {}, Receivers::Others, {2});
  ben.raiseEvent(4, {7}, Receivers::All);
  ben.raiseEvent(2, {}, Receivers::Master);
  table.pass(0.1);
  // "bc" is anna's own change, applied at once, and START is the accepted one. Neither the refused
  // bc = 4 nor ben's bc = 9 appears. Event 4 went to all, event 2 to the master, who is anna.
  CHECK(table.take("anna") == "bc START event4by2 event2by2 ");
  // He hears his own event 4, as Receivers::All includes the sender, but not event 2, which was
  // for the master.
  CHECK(table.take("ben") == "bc START event1by1 event4by2 ");
  CHECK(valueOf<int32_t>(ben.room()->properties, "bc") == 3);

  anna.leaveRoom();
  table.pass(0.1);
  CHECK(table.take("anna") == "left connected ");
  // The room has no PLAYER_TTL, so anna's seat ends as she leaves, and the lowest number still
  // present becomes master.
  CHECK(table.take("ben") == "-anna master2 ");
  anna.joinRoom(ben.room()->name);
  table.pass(0.1);
  // Numbers aren't given out twice in a room: 1 was anna's and 2 is ben's, so on her return she is
  // 3.
  CHECK(anna.room()->localNumber == 3);
  ben.disconnect();
  table.pass(0.1);
  CHECK(table.take("anna") == "joined -benred master3 ");
}

TEST_CASE("whoever searches at the same moment as another comes into his room, if it suits him and his friends") {
  using Names = std::vector<std::string>;
  const struct {
    const char* what;
    const char* filter;
    // The friends for whom ben wants places beside his own.
    Names expected;
    std::function<void(RealtimeClient& ben)> meanwhile;  // between ben's search and the moment when anna opens a room
    bool areTogether;
  } CASES[] = {
      {"both are alone", "C4 = 5", {}, [](auto&) {}, true},
      {"ben brings a friend", "C4 = 5", {"cleo"}, [](auto&) {}, true},
      {"ben brings more friends than have places", "C4 = 5", {"cleo", "dora"}, [](auto&) {}, false},
      {"ben seeks another room", "C4 = 6", {}, [](auto&) {}, false},
      {"ben goes to another lobby and back",
       "C4 = 5",
       {},
       [](auto& ben) {
         // He ends up in the same lobby as before, yet his search must not outlive the moment when
         // he left it.
         ben.joinLobby("team", true);
         ben.joinLobby("single", true);
       },
       false},
      {"ben has been in a room of his own",
       "C4 = 5",
       {},
       [](auto& ben) {
         // Having had a room since his search, he must not be treated as still searching, though
         // he has left that room again.
         ben.createRoom("ben", {});
         ben.leaveRoom();
       },
       false},
  };
  for (const auto& [what, filter, expected, meanwhile, areTogether] : CASES) {
    CAPTURE(std::string(what));
    Meeting table;
    RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben");
    for (RealtimeClient* client : {&anna, &ben}) client->joinLobby("single", true);
    anna.joinRandomRoom("C4 = 5");
    ben.joinRandomRoom(filter, expected);
    table.pass(0.1);
    meanwhile(ben);
    table.pass(0.1);
    for (RealtimeClient* client : {&anna, &ben}) {
      // anna's room is there by the time ben asks for his own, and if his search suits it, he
      // comes into hers instead. It has 3 places: anna, ben and cleo fill them, while dora would
      // be a fourth, so in that case ben gets a separate room.
      client->createRoom("", {{"C4", 5}, {Of::MAX_PLAYERS, uint8_t(3)}}, {"C4"});
      table.pass(0.1);
    }
    REQUIRE(ben.room());
    CHECK((ben.room()->name == anna.room()->name) == areTogether);
    const auto awaited = valueOf<Names>(anna.room()->properties, Of::EXPECTED_USERS).value_or(Names());
    // The friends ben expects are noted in anna's room if he came into it. Otherwise they must not
    // take up places there.
    CHECK(awaited == (areTogether ? expected : Names()));
  }
}

TEST_CASE("places are kept for those who are expected, and seats for those who drop") {
  Meeting table;
  RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben"), &cleo = table.connect("cleo");
  using Names = std::vector<std::string>;
  // Of 3 places, anna has one and one is kept for dora, so one is free. A PLAYER_TTL below 0 keeps
  // the seat of whoever drops without a limit, as this room has no guest list.
  anna.createRoom("anna", {{Of::MAX_PLAYERS, uint8_t(3)}, {Of::EXPECTED_USERS, Names{"dora"}}, {Of::PLAYER_TTL, -1}});
  table.pass(0.1);
  // ben and emil need two places and one is free, so both are turned away rather than ben let in
  // alone.
  ben.joinRoom("anna", {"emil"});
  table.pass(0.1);
  CHECK(table.take("ben") == "connected failed ");
  ben.joinRoom("anna");
  // ben has taken the last free place: 3 places less 2 members less 1 awaited leaves none for
  // cleo. dora still gets in below, because the awaited need no free place.
  cleo.joinRoom("anna");
  RealtimeClient& dora = table.connect("dora");
  dora.joinRoom("anna");
  table.pass(0.1);
  CHECK(table.take("cleo") == "connected failed ");
  CHECK(table.take("dora") == "connected joined ");

  // Copied before he drops, since it is what lets a later device come back as ben.
  std::string ticket = ben.ticket;
  int32_t number = ben.room()->localNumber;
  ben.disconnect();
  table.pass(0.1);
  // ben is away but still counts as a member, which is why cleo fails again on the next attempt.
  CHECK(anna.room()->members.size() == 3);
  cleo.joinRoom("anna");
  RealtimeClient& thief = table.connect("ben");  // somebody else connects as ben, without his ticket
  CHECK(table.take("ben").ends_with("gone4 "));
  CHECK_FALSE(thief.isConnected());
  RealtimeClient& back = table.connect("ben", ticket);
  back.rejoinRoom("anna");
  table.pass(0.1);
  // He takes his old seat again instead of a new one, so his number stays the same.
  CHECK(back.room()->localNumber == number);
  CHECK(table.take("cleo") == "failed ");
}

TEST_CASE("a room with a list of guests is closed to all others, whatever they know of it") {
  Meeting table;
  using Names = std::vector<std::string>;
  RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben"), &cleo = table.connect("cleo");
  std::map<std::string, int> seen;
  for (RealtimeClient* client : {&anna, &ben, &cleo}) {
    // The entry is created when an update arrives, even an empty one. The zeros expected below
    // therefore show that anna and cleo were sent lists without the room, not that they heard
    // nothing.
    client->roomListUpdated.add([&seen, client](const auto& rooms) { seen[client->userId] += int(rooms.size()); });
    client->joinLobby("parties", false);
  }
  anna.createRoom("anna", {{Of::GUESTS, Names{"anna", "ben"}}});
  table.pass(0.1);
  CHECK(seen == std::map<std::string, int>{{"anna", 0}, {"ben", 1}, {"cleo", 0}});
  ben.joinRoom("anna");
  cleo.joinRoom("anna");
  cleo.joinRandomRoom("");
  table.pass(0.1);
  CHECK(table.take("ben") == "connected joined ");
  CHECK(table.take("cleo") == "connected failed none ");

  anna.setRoomProperties({{Of::GUESTS, Names{"anna", "cleo"}}});  // ben isn't a guest any more: the relay removes him
  // Sent right behind the new guest list. ben's log below has "guests" but no "event4by1", so he
  // is out before this event is handed on.
  anna.raiseEvent(4, {7}, Receivers::Others);
  table.pass(0.1);
  ben.joinRoom("anna");
  cleo.joinRoom("anna");
  table.pass(0.1);
  CHECK(table.take("ben") == "guests left connected failed ");
  CHECK(table.take("cleo") == "joined ");
}

TEST_CASE("whoever may not come in any longer hears that the room is gone") {
  using Names = std::vector<std::string>;
  const struct {
    const char* what;
    std::function<void(RealtimeClient& anna)> change;
    std::map<std::string, int32_t> members;  // by user: how many members he sees in anna's room (0: the room is gone)
  } CASES[] = {
      {"ben isn't a guest any longer",
       [](auto& anna) {
         anna.setRoomProperties({{Of::GUESTS, Names{"anna", "cleo"}}});
       },
       {{"ben", 0}, {"cleo", 1}}},
      {"nobody sees it",
       [](auto& anna) {
         anna.setRoomProperties({{Of::IS_VISIBLE, false}});
       },
       {{"ben", 0}, {"cleo", 0}}},
      {"she leaves", [](auto& anna) { anna.leaveRoom(); }, {{"ben", 0}, {"cleo", 0}}},
  };
  for (const auto& [what, change, members] : CASES) {
    CAPTURE(std::string(what));
    Meeting table;
    RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben"), &cleo = table.connect("cleo");
    // Keeps the latest count that each user was told. A room that vanishes is announced with 0
    // members, so an entry changes to 0 and doesn't just go stale.
    std::map<std::string, int32_t> known;
    for (RealtimeClient* client : {&ben, &cleo})
      client->roomListUpdated.add([&known, client](const auto& rooms) {
        for (const ListedRoom& room : rooms) known[client->userId] = room.members;
      });
    for (RealtimeClient* client : {&anna, &ben, &cleo}) client->joinLobby("parties", false);
    anna.createRoom("anna", {{Of::GUESTS, Names{"anna", "ben", "cleo"}}});
    table.pass(0.1);
    // Both must have seen the room first, or the zeros after the change would prove nothing.
    REQUIRE(known == std::map<std::string, int32_t>{{"ben", 1}, {"cleo", 1}});
    change(anna);
    table.pass(0.1);
    CHECK(known == members);
  }
}

TEST_CASE("nobody takes the room of another's party before him or after him, or hears who is in it") {
  Meeting table;
  using Names = std::vector<std::string>;
  RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben"), &cleo = table.connect("cleo");
  // No room has this name yet, but it is the id of another user. cleo is refused all the same, as
  // her log shows below, and anna can open her party under it.
  cleo.createRoom("anna", {});
  table.pass(0.1);
  const Properties party{{Of::GUESTS, Names{"anna", "ben"}}};
  anna.createRoom("anna", party);
  table.pass(0.1);
  ben.joinRoom("anna");
  table.pass(0.1);
  CHECK(table.take("cleo") == "connected refused ");
  CHECK(table.take("anna") == "connected joined +ben ");
  std::map<std::string, std::string> told;
  for (RealtimeClient* client : {&anna, &cleo}) {
    // Both ask for the same friend, but only anna is a guest of the room he is in, so only she is
    // told its name.
    client->friendListUpdated.add([&told, client](const auto& found) { told[client->userId] = found[0].room; });
    client->findFriends({"ben"});
  }
  table.pass(0.1);
  CHECK(told == std::map<std::string, std::string>{{"anna", "anna"}, {"cleo", ""}});

  anna.leaveRoom();
  table.pass(0.1);
  ben.setRoomProperties({{"any", int32_t(1)}});
  table.pass(0.1);
  CHECK(ben.room());  // ben stays in the room when anna leaves it: she may have gone ahead into the party's battle
  // Her seat ended when she left, so this isn't a return to the old party, for which the host
  // needs a seat there. A new room takes the name, and ben is put out of the old one.
  anna.createRoom("anna", party);
  table.pass(0.1);
  CHECK(!ben.room());
  CHECK(table.take("anna") == "left connected joined ");
}

TEST_CASE("friends keep their places, and who leads them, while a line is broken") {
  using Names = std::vector<std::string>;
  Meeting table;
  RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben"), &cleo = table.connect("cleo");
  const Properties party{
      {Of::GUESTS, Names{"anna", "ben"}}, {Of::MAX_PLAYERS, int32_t(2)}, {Of::PLAYER_TTL, int32_t(60000)}};
  // The host comes back by opening the same party again. While she and a guest still have seats,
  // that must lead her into the old room instead of a new one. The others join by name.
  const auto comeBack = [&](RealtimeClient& client) {
    client.connectToRegion("us");
    table.pass(0.1);
    &client == &anna ? anna.createRoom("anna", party) : client.joinRoom("anna");
    table.pass(0.1);
  };
  anna.createRoom("anna", party);
  table.pass(0.1);
  ben.joinRoom("anna");
  table.pass(0.1);
  for (RealtimeClient* client : {&anna, &ben}) {
    client->disconnect();
    // Just inside the 60 s for which PLAYER_TTL keeps a seat.
    table.pass(59);
    comeBack(*client);
  }
  REQUIRE(anna.room());
  // An absent leader of a party isn't replaced, so neither log below contains a "master".
  CHECK(anna.room()->isMaster());
  CHECK(anna.room()->members.size() == 2);
  CHECK(table.take("anna") == "connected joined +ben gone0 connected joined -ben +ben ");
  CHECK(table.take("ben") == "connected joined -anna +anna gone0 connected joined ");

  for (RealtimeClient* client : {&anna, &ben}) client->disconnect();  // both are away at once
  // Nobody is present now. The room survives because the host and a guest both still have seats.
  table.pass(30);
  // ben comes first, into a room whose master is away, and must not become master himself.
  for (RealtimeClient* client : {&ben, &anna}) {
    client->connectToRegion("us");
    table.pass(0.1);
    client->rejoinRoom("anna");
    table.pass(0.1);
  }
  REQUIRE(anna.room());
  CHECK(anna.room()->isMaster());
  CHECK(table.take("anna") == "gone0 connected joined ");
  CHECK(table.take("ben") == "gone0 connected joined +anna ");

  // The lines of both break in the moment of Play, before they have left for the battle: they meet in a new room.
  anna.setRoomProperties({{"battle", true}}, {{Of::PLAYER_TTL, int32_t(60000)}});
  // Long enough for both to hear "battle", as the logs below show. The change had a condition,
  // which is how the relay recognises that a battle has begun. From then on it doesn't keep the
  // empty room, although both seats would last another minute.
  table.pass(0.02);
  for (RealtimeClient* client : {&anna, &ben}) client->disconnect();
  table.pass(1);
  // anna goes first, so that her new room is there when ben joins.
  for (RealtimeClient* client : {&anna, &ben}) comeBack(*client);
  REQUIRE(ben.room());
  CHECK_FALSE(ben.room()->properties.contains("battle"));
  CHECK(table.take("anna") == "battle gone0 connected joined +ben ");
  CHECK(table.take("ben") == "battle gone0 connected joined ");

  ben.disconnect();
  table.pass(0.1);
  anna.setRoomProperties({{Of::GUESTS, Names{"anna", "cleo"}}});
  table.pass(0.1);
  // The first "-ben" says that he is away with his seat kept, the second that the seat has ended,
  // because the new guest list doesn't name him.
  CHECK(table.take("anna") == "-ben guests -ben ");
  cleo.joinRoom("anna");  // the room has two seats; ben lost his when he was taken off the guest list
  comeBack(ben);
  CHECK(table.take("cleo") == "connected joined ");
  CHECK(table.take("ben").ends_with("failed "));

  anna.disconnect();
  // One second more than the seat is kept. cleo hears anna go twice, first away and then for good,
  // and only then becomes master. She is number 3, after anna and ben.
  table.pass(61);
  CHECK(table.take("cleo") == "-anna -anna master3 ");
}

TEST_CASE("a party whose members are all away is kept for two minutes at most, whatever its room asks for") {
  using Names = std::vector<std::string>;
  // -1 asks for no end, and the largest int32_t for some 24 days. In a room with guests, both are
  // cut to 120000 ms.
  for (const int32_t wanted : {-1, std::numeric_limits<int32_t>::max()}) {
    CAPTURE(wanted);
    Meeting table;
    RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben");
    anna.createRoom("anna", {{Of::GUESTS, Names{"anna", "ben"}}, {Of::PLAYER_TTL, wanted}});
    table.pass(0.1);
    ben.joinRoom("anna");
    table.pass(0.1);
    for (RealtimeClient* client : {&anna, &ben}) client->disconnect();
    // One second beyond those two minutes: both seats have ended, so the room is gone.
    table.pass(121);
    anna.connectToRegion("us");
    table.pass(0.1);
    anna.rejoinRoom("anna");
    table.pass(0.1);
    CHECK(table.take("anna") == "connected joined +ben gone0 connected failed ");
  }
}

TEST_CASE("whoever closed his game and opens a party with others doesn't find his former friends in it") {
  using Names = std::vector<std::string>;
  Meeting table;
  RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben"), &cleo = table.connect("cleo");
  // Opens anna's party for one guest. The name of the room stays the same, so the relay can tell
  // the second party from the first only by its guests.
  const auto open = [&](const char* guest) {
    anna.createRoom("anna", {{Of::GUESTS, Names{guest, "anna"}}, {Of::PLAYER_TTL, int32_t(60000)}});
    table.pass(0.1);
  };
  open("ben");
  ben.joinRoom("anna");
  table.pass(0.1);
  anna.disconnect();
  // Much less than the 60 s of her seat: the old room is still there, with ben in it, when she
  // opens the new one.
  table.pass(5);
  anna.connectToRegion("us");
  table.pass(0.1);
  open("cleo");
  // anna is away, then her seat ends, ben becomes master, and he is put out at once, since the
  // party has lost its host.
  CHECK(table.take("ben") == "connected joined -anna -anna master2 left connected ");
  cleo.joinRoom("anna");
  table.pass(0.1);
  CHECK(table.take("anna").ends_with("connected joined +cleo "));
}

TEST_CASE("what one member says neither throws others out nor holds them up") {
  Meeting table;
  RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben"), &cleo = table.connect("cleo");
  // One such text fits into a room's properties, but is far above the 200 characters up to which a
  // text is shown in the lobby's list.
  const std::string length(60000, 'x');
  Properties many;
  for (int i = 0; i < 100; i++) many["p" + std::to_string(i)] = length;
  anna.joinLobby("", true);
  anna.createRoom("anna", {{"C0", length}, {"C4", 5}}, {"C0", "C4"});
  table.pass(0.1);
  anna.setPlayerProperties(many);
  // Above the 64 KB allowed for one event, so it is dropped whole. The hundred that follow are
  // each small enough, but 6 MB together, far more than the 1 MB a second that a member may send.
  anna.raiseEvent(1, Bytes(1 << 20), Receivers::All);
  for (int i = 0; i < 100; i++) anna.raiseEvent(2, Bytes(60000), Receivers::All);
  table.pass(0.1);
  ben.joinRoom("anna");
  table.pass(0.1);
  REQUIRE(ben.room());
  // The first member is anna. Her 6 MB of properties were not taken over, so ben isn't sent them
  // when he joins.
  CHECK(ben.room()->members.front().properties.empty());
  // Begins a new second, and with it a new allowance for anna.
  table.pass(1);
  // Each change counts once per member, so about 120000 bytes with two of them. The allowance of
  // 1048576 bytes is enough for 8 changes, or for 16 if a new second begins in between, hence the
  // limit of 20 below.
  for (int i = 0; i < 100; i++) anna.setRoomProperties({{"long", length}});
  table.pass(0.1);
  size_t heard = 0;
  for (size_t at = 0, next; (next = table.heard["ben"].find("long", at)) != std::string::npos; at = next + 1) heard++;
  CHECK(heard > 0);
  CHECK(heard < 20);
  CHECK(table.take("anna").find("event1") == std::string::npos);

  std::vector<ListedRoom> rooms;
  cleo.roomListUpdated.add([&](const std::vector<ListedRoom>& listed) { rooms = listed; });
  cleo.joinLobby("", false);
  table.pass(0.1);
  REQUIRE(rooms.size() == 1);
  CHECK(rooms[0].properties.contains("C4"));
  CHECK_FALSE(rooms[0].properties.contains("C0"));

  // Grows to 96005 characters. Each alternative is valid, so it must be refused for its length.
  std::string filter = "A = 1", refusal;
  for (int i = 0; i < 16000; i++) filter += ";A = 1";
  cleo.joinRandomFailed.add([&](const std::string& why) { refusal = why; });
  cleo.joinRandomRoom(filter);
  cleo.createRoom("", many);
  // The first 100 names are the same one, and a name given twice needs one place. cleo therefore
  // needs two places, for herself and "somebody", and the room has them.
  std::vector<std::string> friends(100, "somebody");
  // The relay must ignore names after the first 100: no room has places for 10000 friends.
  for (int i = 0; i < 10000; i++) friends.push_back("friend" + std::to_string(i));
  cleo.joinRandomRoom("", friends);
  table.pass(0.1);
  CHECK(refusal == "the filter is too long");
  CHECK(table.take("cleo") == "connected none refused joined ");
  CHECK(cleo.room()->name == "anna");
}

TEST_CASE("a relay that knows its players lets each in on any device, and nobody under another's id") {
  std::vector<std::string> heard;
  // The proof sent below begins with a space, but `isHis` compares it without one: the region
  // takes that off before it asks.
  RelayRegion region(
      {.regions = {{"us", 0}}, .isHis = [](auto& user, auto& proof) { return proof == "secret of " + user; }},
      [&](int, const FromRelay& message) {
        heard.push_back(std::holds_alternative<relay::Welcome>(message) ? "welcome" : "refused");
      });
  region.receive(1, relay::Hello{"p:1", "anna", "Anna", " secret of anna"});
  region.receive(2, relay::Hello{"p:1", "ben", "Ben", " secret of anna"});
  CHECK(heard == std::vector<std::string>{"welcome", "refused"});
  heard.clear();
  region.receive(3, relay::Hello{"p:1", "anna", "Anna", " secret of anna"});
  CHECK(heard == std::vector<std::string>{"refused", "welcome"});  // her former device is refused, the new one let in
  // The region must forget the old device, not just send it a refusal.
  CHECK_FALSE(region.knows(1));
}

TEST_CASE("a room costs the same, however many others there are") {
  const auto timeOfChanges = [](int crowd, int rooms) {  // the shortest of some tries, as other programs may slow one
    constexpr int CHANGES = 2000, TRIES = 5;
    RelayRegion region({.regions = {{"us", 0}}}, [](int, const FromRelay&) {});
    for (int i = 0; i < crowd; i++) region.receive(i, relay::Hello{"p:1", "user" + std::to_string(i), "", ""});
    // The first devices of the crowd open one room each, so device i is master of its room and may
    // change it.
    for (int i = 0; i < rooms; i++) region.receive(i, relay::Create{"", {{Of::IS_OPEN, false}, {"C0", 5}}, {"C0"}});
    clock_t least = std::numeric_limits<clock_t>::max();
    for (int attempt = 0; attempt < TRIES; attempt++) {
      const clock_t start = clock();
      // Goes round the rooms, so both runs make the same 2000 changes: one per room with 2000
      // rooms, 200 per room with 10.
      for (int i = 0; i < CHANGES; i++) region.receive(i % rooms, relay::SetRoom{{{"C0", i}}, {}});
      least = std::min(least, clock() - start);
    }
    return double(least);
  };
  // The limit is 20. A change that went through all rooms would take 200 times as long with 2000 rooms as with 10.
  CHECK(timeOfChanges(20000, 2000) < 20 * timeOfChanges(10, 10));
}

TEST_CASE("versions don't meet, whatever they and their rooms are called") {
  Meeting table;
  // Version, then room, joined by a slash would give "a/b/c" for both: "a/b" with "c", and "a"
  // with "b/c". ben must still not find cleo's room.
  RealtimeClient &cleo = table.connect("c", "", "a/b"), &ben = table.connect("ben", "", "a");
  cleo.createRoom("c", {});
  ben.joinRoom("b/c");
  table.pass(0.1);
  CHECK(table.take("ben") == "connected failed ");
}

TEST_CASE("whoever goes on to another region as he hears that no room fits gets there, however long his game is open") {
  Meeting table;
  // Lets the clock run before anyone connects. A new line whose silence was counted from the start
  // would look as if it had said nothing for 11 s.
  table.pass(11);
  RealtimeClient& anna = table.connect("anna");
  // Connects anew from inside the callback, while the client is still dealing with the failed
  // search.
  anna.joinRandomFailed.add([&](auto) { anna.connectToRegion("us"); });
  anna.joinRandomRoom("");
  table.pass(0.1);
  CHECK(table.take("anna") == "connected none connected ");
}

TEST_CASE("a full region lets in whoever comes back before his old line was found dead, and nobody else") {
  Meeting table(1);
  const std::string ticket = table.connect("anna").ticket;
  // Her old line is still open and fills the region's single place. The ticket shows that she is
  // the same user, so she replaces it and isn't counted as a second one.
  CHECK(table.connect("anna", ticket).isConnected());
  CHECK_FALSE(table.connect("ben").isConnected());
}

TEST_CASE("whoever is silent for long is gone, and a full region says so") {
  Meeting table(2);
  RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben");
  table.connect("cleo");
  CHECK(table.take("cleo") == "gone3 ");
  anna.createRoom("anna", {});
  table.pass(0.1);
  ben.joinRoom("anna");
  table.pass(0.1);
  table.take("ben");
  table.take("anna");
  // 8 s of silence are forgiven and 12 are not. The second in between lets ben be heard again, so
  // the two silences don't add up: his log has a single "gone1".
  for (double seconds : {8.0, 12.0}) {
    table.deviceOf(ben).isCutOff = true;
    table.pass(seconds);
    table.deviceOf(ben).isCutOff = false;
    table.pass(1);
  }
  CHECK(table.take("ben") == "gone1 ");
  CHECK(table.take("anna") == "-ben ");
}

TEST_CASE("whoever takes a call finds his friends or his search again, but no stranger waits for him") {
  enum Room { Party, Lobby, None };
  const struct {
    const char* what;
    Room room;
    std::vector<const char*> users, sleepers;
    // The cases lie on both sides of two limits: about a minute for a member of a party, or for
    // one with whom nobody waits, and between 9 and 12 s for one who shares an ordinary room with
    // others.
    double seconds;
    std::string expected;  // who is still there
  } CASES[] = {
      {"a member reads a message", Party, {"anna", "ben"}, {"ben"}, 12, "anna ben "},
      {"the leader takes a call", Party, {"anna", "ben", "cleo"}, {"anna"}, 59, "anna ben cleo "},
      {"all of them do", Party, {"anna", "ben", "cleo"}, {"anna", "ben", "cleo"}, 59, "anna ben cleo "},
      {"a member doesn't come back", Party, {"anna", "ben"}, {"ben"}, 61, "anna "},
      {"nobody else searches", Lobby, {"anna"}, {"anna"}, 59, "anna "},
      {"he doesn't come back", Lobby, {"anna"}, {"anna"}, 61, ""},
      {"others are there", Lobby, {"anna", "ben"}, {"anna"}, 12, "ben "},
      {"a message is short", Lobby, {"anna", "ben"}, {"anna"}, 9, "anna ben "},
      {"his friends' room isn't there yet", None, {"anna"}, {"anna"}, 59, "anna "},
  };
  for (const auto& [what, kind, users, sleepers, seconds, expected] : CASES) {
    CAPTURE(std::string(what));
    Meeting table;
    std::vector<RealtimeClient*> clients;
    for (const char* user : users) {
      clients.push_back(&table.connect(user));
      clients.back()->joinLobby("any", false);
      if (kind == None) continue;
      // The first user opens the room "anna" and the later ones join it. With None, nobody has a
      // room.
      if (clients.size() > 1) clients.back()->joinRoom("anna");
      else if (kind == Party)
        clients[0]->createRoom("anna", {{Of::GUESTS, std::vector<std::string>{"anna", "ben", "cleo"}}});
      else clients[0]->createRoom("anna", {});
      table.pass(0.1);
    }
    table.pass(0.5);
    // Sets the state of every device, so sleep(false) wakes those who slept and leaves the others
    // awake.
    const auto sleep = [&](bool areAsleep) {
      for (RealtimeClient* client : clients)
        table.deviceOf(*client).isAsleep = areAsleep && std::ranges::count(sleepers, client->userId);
    };
    sleep(true);
    table.pass(seconds);
    sleep(false);
    // Whoever was dropped in his sleep learns of it only when awake, so the check has to wait a
    // moment.
    table.pass(1);
    std::string there;
    for (const RealtimeClient* client : clients)
      if (client->isConnected()) there += client->userId + " ";
    CHECK(there == expected);
  }
}

TEST_CASE("friends see within five seconds that somebody's line says nothing, and when it does again") {
  Meeting table;
  RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben");
  anna.createRoom("anna", {{Of::GUESTS, std::vector<std::string>{"anna", "ben"}}});
  table.pass(0.1);
  ben.joinRoom("anna");
  for (const bool isAsleep : {false, true, false}) {
    table.deviceOf(ben).isAsleep = isAsleep;
    table.pass(5);
    // The property is there while ben is silent and taken away afterwards, not set to false. His 5
    // s of sleep are too short for him to lose his connection.
    CHECK(anna.room()->memberWithUser("ben")->properties.contains(MemberProperty::IS_SILENT) == isAsleep);
  }
}

TEST_CASE("a battle that was begun over a dead line doesn't begin when the line lives again") {
  Meeting table;
  RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben");
  anna.createRoom("anna", {{Of::GUESTS, std::vector<std::string>{"anna", "ben"}}, {"leader", true}});
  table.pass(0.1);
  ben.joinRoom("anna");
  table.pass(0.1);
  table.deviceOf(anna).isAsleep = true;
  table.pass(6);
  table.deviceOf(anna).isAsleep = false;
  // The same change is sent twice. The first time, anna has just woken and hasn't heard from the
  // relay again, so it must get lost, not arrive late. A second later her line has proved alive,
  // and it goes through.
  for (const bool isHeard : {false, true}) {
    anna.setRoomProperties({{"start", true}}, {{"leader", true}});
    table.pass(1);
    CHECK(ben.room()->properties.contains("start") == isHeard);
  }
}

TEST_CASE("whoever sleeps while his friends go into a battle is missed there, and follows them when he wakes up") {
  Meeting table;
  RealtimeClient &anna = table.connect("anna"), &ben = table.connect("ben");
  anna.createRoom("anna", {{Of::GUESTS, std::vector<std::string>{"anna", "ben"}}});
  table.pass(0.1);
  ben.joinRoom("anna");
  // Stands for a game that leaves the party's room to follow the others as soon as it hears of the
  // start.
  ben.roomPropertiesChanged.add([&](auto) { ben.disconnect(); });
  table.pass(0.5);
  table.deviceOf(ben).isAsleep = true;
  anna.setRoomProperties({{"start", true}});
  table.pass(0.1);
  anna.leaveRoom();
  bool isThere = true;
  anna.friendListUpdated.add([&](const auto& found) { isThere = found[0].isOnline; });
  // `isOnline` means that a player can join a match now. ben can't, because he is still in the party's room.
  for (double seconds : {0.1, 11.0}) {  // after 11 s, the relay has disconnected him
    table.pass(seconds);
    anna.findFriends({"ben"});
    table.pass(0.1);
    // Set back to true each time, so that a missing answer fails the check and the `false` of the
    // first round can't serve for the second.
    CHECK(!std::exchange(isThere, true));
  }
  table.deviceOf(ben).isAsleep = false;
  table.pass(0.1);
  // Cause 0 is OwnWish: on waking up, ben reads that the battle has started, and disconnects to follow his friends.
  // That the relay has dropped his connection meanwhile doesn't count.
  CHECK(table.take("ben").ends_with("gone0 "));
}
