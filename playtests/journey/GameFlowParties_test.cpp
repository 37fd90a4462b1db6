// Parties in the menu: how friends come together, which modes have room for all of them, and who is still in the party
// when a connection breaks or somebody leaves.
#include <doctest/doctest.h>

#include "framework/content/tables/ProgressTables.h"
#include "framework/gui/GenericDialog.h"
#include "framework/modules/SceneEvents.h"
#include "game/flow/events/PartyEvents.h"
#include "game/match/networking/RealtimePartyBuilder.h"
#include "game/social/FriendsManager.h"
#include "playtests/journey/PartyGame.h"

TEST_CASE_FIXTURE(PartyGame, "nobody is in a party whom its leader's code didn't bring there, or who was sent away") {
  const std::string leader = service<Meta::PlayerManager>().data.playerId();
  other.userId = other.nickName = "somebody";
  int refusals = 0;
  other.joinedLobby.add([&] { other.joinRoom(leader); });  // he knows the leader's id, but not her code
  other.joinRoomFailed.add([&](auto) { refusals++; });
  other.roomListUpdated.add([&](const auto& rooms) {
    if (!rooms.empty()) other.joinRoom(leader);
  });
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return service<Networking::RealtimeConnection>().isOnline(); }));
  other.connectToRegion("us");
  REQUIRE(soon([&] { return refusals == 1; }));

  std::vector<bool> sentAway;
  bus().GetEvent<Events::TeamPlayerDisconenctedEvent>().Subscribe(
      module, [&](const auto& gone) { sentAway.push_back(gone.wasSentAway); });
  (void)flow().OnPlayerAcceptJoinCode("somebody");
  int mateIndex = 0;  // index of "somebody" among the player's mates: he is the last one
  REQUIRE(soon([&] {
    mateIndex = flow().othersInParty() - 1;
    return other.room() && mateIndex >= 0 && flow().GetTeamMate(mateIndex)->isOnline;
  }));
  // A real game would leave the room when asked to. `other` is only a relay client, so the relay must remove it.
  flow().KickPlayer(mateIndex);
  REQUIRE(soon([&] { return refusals == 2 && !sentAway.empty(); }));
  CHECK(!other.room());
  CHECK(flow().othersInParty() == mateIndex);
  CHECK(sentAway == std::vector<bool>{true});  // true: the player removed this member himself, so no popup reports it
}

TEST_CASE_FIXTURE(PartyGame, "a friend is let in who comes while the party has no room") {
  auto& connection = service<Networking::RealtimeConnection>();
  const std::string leader = service<Meta::PlayerManager>().data.playerId();
  other.userId = other.nickName = "second";
  other.roomListUpdated.add([&](const auto& rooms) {
    if (!rooms.empty() && !other.room()) other.joinRoom(leader);
  });
  (void)flow().OnPlayerAcceptJoinCode("first");
  REQUIRE(soon([&] { return connection.partyBuilder() != nullptr; }));
  SUBCASE("as it is still being made") {
    connection.client().joinedLobby.add([&] { connection.partyBuilder()->letIn("second"); });
  }
  SUBCASE("as its leader has no line") {
    REQUIRE(soon([&] { return connection.isOnline(); }));
    relay.reset();
    REQUIRE(soon([&] { return !connection.isOnline(); }));
    (void)flow().OnPlayerAcceptJoinCode("second");
    pass(3);  // seconds in which the game looks for the relay in vain
    startRelayAnew();
  }
  other.connectToRegion("us");
  CHECK(soon([&] { return other.room() != nullptr; }));
  // whoIsMissing() puts commas between names: friends whose names aren't known yet must leave none behind.
  CHECK(flow().whoIsMissing().find(',') == std::string::npos);
}

TEST_CASE_FIXTURE(PartyGame, "whose place in a party has ended while he slept may come back, but not whoever left") {
  RealtimeClient second(relayAt(address));
  int64_t now = 0;
  const auto areThere = [&](int count) {
    second.pump(now += 20);
    return flow().othersInParty() == count && flow().GetTeamMate(count - 1)->isOnline;
  };
  auto& connection = service<Networking::RealtimeConnection>();
  second.appVersion = other.appVersion;
  other.userId = "friend";
  second.userId = "second";
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return connection.partyBuilder() && connection.isOnline(); }));
  connection.partyBuilder()->ChangeGameMode(service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle"), true);
  connection.partyBuilder()->letIn("second");
  connection.client().setRoomProperties({{RoomProperty::PLAYER_TTL, int32_t(1)}});
  for (RealtimeClient* client : {&other, &second}) {
    client->connectedToMaster.add(
        [client, leader = service<Meta::PlayerManager>().data.playerId()] { client->joinRoom(leader); });
    client->connectToRegion("us");
  }
  REQUIRE(soon([&] { return areThere(2); }));
  bool mayReturn = true;
  SUBCASE("he slept") { second.disconnect(); }
  SUBCASE("he left") {
    second.leaveRoom();
    mayReturn = false;
  }
  REQUIRE(soon([&] { return areThere(1); }));
  const auto guests = valueOf<std::vector<std::string>>(connection.client().room()->properties, RoomProperty::GUESTS);
  CHECK(std::ranges::count(guests.value(), "second") == mayReturn);
}

TEST_CASE_FIXTURE(PartyGame, "of two who use each other's code at once, both know which one leads") {
  auto& connection = service<Networking::RealtimeConnection>();
  const std::string me = service<Meta::PlayerManager>().data.playerId();
  REQUIRE_FALSE(flow().selectedMode()->isPartyMode());
  // areGuests: the player and his friend are in the party of a third player, who is still in a battle.
  bool isLeader = false, isInParty = false, areGuests = false;
  SUBCASE("the player, as both are guests") { isLeader = areGuests = true; }
  SUBCASE("his friend, as both are guests") { areGuests = true; }
  SUBCASE("the player, who hears of his friend first") { isLeader = true; }
  SUBCASE("the player, who waits for his friend by then") { isLeader = isInParty = true; }
  SUBCASE("his friend, of whom he hears first") {}
  SUBCASE("his friend, for whom he waits by then") { isInParty = true; }
  const std::string id = isLeader ? me + "0" : me.substr(0, me.size() - 1);  // the player with the smaller id leads
  nameFriend(id);
  const std::string code = codeOf(registered("friend")->serverResult->token);
  // With the players' database, the relay lets a player connect again by his login. Without it, he would need the
  // ticket that the relay sent him the first time, and the game may have disconnected before that arrived.
  startRelayAnew({.players = players});
  comeNear();
  if (areGuests) returnWithout({{.playerId = "leader"}, {.playerId = id, .inTeamIndex = 2}});
  (void)flow().JoinTeamAsync(code);
  if (isInParty) REQUIRE(soon([&] { return connection.partyBuilder(); }));
  // The game measures its distances to the relays anew, as it does after some minutes or a lost connection.
  if (isInParty) connection.pingCache.measureAgain();
  (void)flow().OnPlayerAcceptJoinCode(id);
  REQUIRE(
      soon([&] { return flow().GetTeamMate(0) && state() == (isLeader ? WaitingTillAllReady : MatchedWithLeader); }));
  CHECK(flow().GetTeamMate(0)->playerId == id);
  const auto isOnline = [&] { return connection.isOnline(); };
  if (isLeader) CHECK(soon(isOnline));
  else {
    REQUIRE(soon([&] { return !isOnline(); }));  // the player leaves his own party's room, if he has opened one
    REQUIRE(soon([&] { return connection.partyBuilder() && connection.client().isConnected(); }));
    CHECK_FALSE(within(20, isOnline));
  }
}

TEST_CASE_FIXTURE(PartyGame, "whoever invites the player, though their party waits for him, has left it") {
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return service<Networking::RealtimeConnection>().isOnline(); }));
  std::vector<std::string> told;
  bus().GetEvent<Events::PartyInvited>().Subscribe(
      module, [&](const auto& invitation) { told.push_back(invitation.playerName); });
  const auto invitedBy = [&](const std::string& id) {
    service<Meta::FriendsManager>().PartyInviteReceived(R"({"id": ")" + id + R"(", "name": ")" + id + R"("})");
  };
  invitedBy("stranger");
  CHECK(told == std::vector<std::string>{"stranger"});
  SUBCASE("") {}
  SUBCASE("and so has he, if he leads it and another isn't back, either") {
    RealtimeClient second(relayAt(address));
    int64_t now = 0;
    const auto areThere = [&](int count) {
      second.pump(now += 20);
      int present = 0;
      for (int i = 0; const auto* mate = flow().GetTeamMate(i); i++) present += mate->isOnline;
      return present == count;
    };
    second.appVersion = other.appVersion;
    other.userId = "friend";
    second.userId = "second";
    service<Networking::RealtimeConnection>().partyBuilder()->ChangeGameMode(
        service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle"), true);
    (void)flow().OnPlayerAcceptJoinCode("second");
    for (RealtimeClient* client : {&other, &second}) {
      client->connectedToMaster.add(
          [client, leader = service<Meta::PlayerManager>().data.playerId()] { client->joinRoom(leader); });
      client->connectToRegion("us");
    }
    REQUIRE(soon([&] { return areThere(2); }));
    for (RealtimeClient* client : {&other, &second}) client->disconnect();
    REQUIRE(soon([&] { return areThere(0); }));
    CHECK(flow().othersInParty() == 2);
  }
  // The game gives the friend some seconds to come back before it assumes that he is in another party.
  invitedBy("friend");
  pass(3);
  CHECK(state() == WaitingTillAllReady);
  CHECK(told.size() == 1);
  pass(3);
  CHECK(state() == NoTeam);
  CHECK(told.back() == "friend");
}

TEST_CASE_FIXTURE(PartyGame,
                  "whoever uses a party's code in vain reads why, and whoever waits for his leader that he is gone") {
  std::vector<std::string> told, expected;
  bus().GetEvent<Gui::GenericDialogData>().Subscribe(module,
                                                     [&](const auto& data) { told.push_back(data.descriptionText); });
  std::string code;
  SUBCASE("it is full") {
    code = openParty(1);
    expected = {"ID_Team_Full"};
  }
  SUBCASE("its battle has begun") {
    code = openParty(3, {{Networking::PartyKey::GAME_START, std::string("us")}});
    expected = {"ID_Failed_create_team"};
  }
  SUBCASE("after a battle") {
    code = openParty(3);
    expected = {"ID_Team_LeaderGone"};
  }
  auto join = flow().JoinTeamAsync(code);
  REQUIRE(soon([&] { return join.isDone(); }));
  if (state() != NoTeam) {
    auto& connection = service<Networking::RealtimeConnection>();
    connection.partyBuilder()->Leave();  // as the game does when the party's battle begins
    REQUIRE(soon([&] { return !connection.partyBuilder(); }));
    other.disconnect();
    REQUIRE(soon([&] { return !other.isConnected(); }));
    bus().Publish(Events::GameFlowEnterMenu{});
    for (int i = 0; i < 120 && told.empty(); i++) pass(1);
  }
  CHECK(state() == NoTeam);
  CHECK(told == expected);
}

namespace {
// The player leads two friends, and a test decides which modes the slots show.
struct ThreeFriends : PartyGame {
  Meta::ModeSlotsManager& modes = service<Meta::ModeSlotsManager>();
  Networking::RealtimeConnection& connection = service<Networking::RealtimeConnection>();
  RealtimeClient second{relayAt(address)};
  std::vector<std::string> told;

  ThreeFriends() {
    comeNear();
    show("HeadHunter", "HeadHunter");
    bus().Publish(Events::GameFlowEnterMenu{});
    for (auto [client, id] : {std::pair(&other, "first"), {&second, "second"}}) {
      (void)flow().OnPlayerAcceptJoinCode(id);
      REQUIRE(soon([&] { return connection.partyBuilder() && connection.isOnline(); }));
      client->appVersion = other.appVersion;
      client->userId = client->nickName = id;
      client->connectedToMaster.add([this, client] { client->joinRoom(connection.client().userId); });
      client->connectToRegion("us");
      REQUIRE(allSoon([&] {
        const auto* mate = flow().GetTeamMate(flow().othersInParty() - 1);
        return mate->playerId == id && mate->isOnline;
      }));
    }
    bus().GetEvent<Gui::GenericDialogData>().Subscribe(
        module, [this](const auto& dialog) { told.push_back(dialog.descriptionText); });
  }
  template <class Condition> bool allSoon(Condition condition) {
    return soon([&] {
      second.pump(m_Now += 20);
      return condition();
    });
  }
  // Slot 3 shows the mode `now` for `seconds`, and `next` after that. Slot 4 shows `other`.
  void show(const std::string& now, const std::string& next, int64_t seconds = 1000, const char* other = "Payload",
            int selected = 3) {
    const int64_t end = int64_t(service<Meta::PlayerManager>().serverTime.currentTimeStamp()) + seconds;
    const auto turn = [&](const std::string& mode, int64_t until) {
      return Meta::ModeSlotDataRaw{mode, modes.GetGameModeSettings(mode)->config.Maps.front(), until};
    };
    Meta::ModeSlotsRaw slots;
    for (const ModeSlotsRow& row : modes.config().rows) {
      const std::string mode = row.SlotID == 4 ? other : row.modes().front();
      slots.current[row.SlotID] = turn(mode, end + 9000);
      slots.scheduled[row.SlotID] = turn(mode, end + 18000);
    }
    slots.current[3] = turn(now, end);
    slots.scheduled[3] = turn(next, end + 9000);
    modes.Load({.modeSlots = slots, .playerData = {{.ownedGroups = {"Group1", "Group2"}, .selectedSlot = selected}}});
  }
  std::string played() {
    return valueOf<std::string>(other.room()->properties, Networking::PartyKey::SELECTED_GAMEMODE).value_or("");
  }

 private:
  int64_t m_Now = 0;
};
}  // namespace

TEST_CASE_FIXTURE(ThreeFriends, "friends stay together when the mode that they play gives way to one for fewer") {
  const char *other = "Payload", *expected = "Payload";
  int others = 2;
  SUBCASE("") {}
  SUBCASE("unless there is none for all") {
    other = expected = "TeamDeathmatch";
    others = 1;
  }
  show("HeadHunter", "TeamDeathmatch", 3, other);
  pass(12);  // the leader's game checks the mode every ten seconds
  CHECK(allSoon([&] { return played() == expected; }));
  CHECK(flow().othersInParty() == others);
}

TEST_CASE_FIXTURE(ThreeFriends, "a mode that nobody chose has room for further friends") {
  struct Row {
    int selected;
    const char *third, *fourth;
    std::string expected;
  };
  constexpr int SURVIVAL = 5;
  for (const Row& row :
       {Row{3, "Teambattle", "Payload", "Teambattle"},  // slot 3 is chosen, and all three friends fit into its mode
        Row{ModeSlots::AGAINST_PLAYERS, "Teambattle", "Payload", "Payload"},
        Row{SURVIVAL, "Teambattle", "Payload", "Payload"}, Row{3, "TeamDeathmatch", "Teambattle", "Teambattle"}}) {
    CAPTURE(row.selected);
    show(row.third, row.third, 1000, row.fourth, row.selected);
    CHECK(modes.GetSelectedGameMode()->modeName() == row.expected);
  }
}

TEST_CASE_FIXTURE(ThreeFriends, "whoever leads a party knows who has no place in a mode, and whom he may invite") {
  std::vector<std::string> gone;
  bus().GetEvent<Events::TeamPlayerDisconenctedEvent>().Subscribe(module, [&](const auto& event) {
    if (!event.wasSentAway) gone.push_back(event.playerId);
  });
  const auto duos = modes.GetGameModeSettings("TeamDeathmatch");
  CHECK(flow().whoHasNoPlaceIn(*modes.GetGameModeSettings("Teambattle")) == "");
  CHECK(flow().whoHasNoPlaceIn(*duos) == "second");
  CHECK_FALSE(flow().tellIfFull());
  std::string modeThen;  // the party's mode when the second friend leaves it
  second.leftRoom.add([&] { modeThen = played(); });
  show("HeadHunter", "HeadHunter", 1000, "TeamDeathmatch");
  REQUIRE(modes.SelectModeSlot(4));
  REQUIRE(allSoon([&] { return !second.room(); }));
  pass(1);
  CHECK(played() == "TeamDeathmatch");
  CHECK(flow().othersInParty() == 1);
  CHECK(gone == std::vector<std::string>{"second"});  // the leader is told who has gone

  CHECK(told.empty());
  const auto fullAfter = [&](auto ask) {
    ask();
    pass(1);
    return std::exchange(told, {}) == std::vector<std::string>{"ID_Team_Full"};
  };
  CHECK(fullAfter([&] { CHECK(flow().tellIfFull()); }));
  CHECK(fullAfter([&] { (void)flow().OnPlayerAcceptJoinCode("invited", true); }));
  // If a stranger uses the player's code, the player isn't told that the party is full.
  CHECK_FALSE(fullAfter([&] { (void)flow().OnPlayerAcceptJoinCode("stranger"); }));

  other.disconnect();  // the party keeps his place
  REQUIRE(allSoon([&] { return !flow().GetTeamMate(0)->isOnline; }));
  CHECK(fullAfter([&] { CHECK(flow().tellIfFull()); }));
  CHECK_FALSE(fullAfter([&] { CHECK_FALSE(flow().tellIfFull("first")); }));
}

TEST_CASE_FIXTURE(PartyGame, "whoever has to leave a party reads whether the mode had no place for him") {
  std::vector<std::string> told;
  bus().GetEvent<Gui::GenericDialogData>().Subscribe(module,
                                                     [&](const auto& data) { told.push_back(data.descriptionText); });
  RealtimeClient third(relayAt(address));
  third.appVersion = other.appVersion;
  third.userId = third.nickName = "third";
  third.connectedToMaster.add([&] { third.joinRoom(other.userId); });
  int64_t now = 0;
  const std::string code = openParty(4);
  const auto allSoon = [&](auto condition) {
    return soon([&] {
      third.pump(now += 20);
      return condition();
    });
  };
  REQUIRE(allSoon([&] { return other.room(); }));
  third.connectToRegion("us");
  REQUIRE(allSoon([&] { return third.room(); }));
  auto join = flow().JoinTeamAsync(code);
  REQUIRE(allSoon([&] { return join.isDone() && flow().othersInParty() == 2; }));
  const char *mode = "Teambattle", *expected = "ID_Team_Kicked";
  SUBCASE("it had") {}
  SUBCASE("it hadn't") {
    mode = "TeamDeathmatch";
    expected = "ID_Team_NoPlace";
  }
  service<Meta::PlayerManager>().data.gameModes().modes[mode].matchmakingValue = 7;
  const auto setting = service<Meta::ModeSlotsManager>().GetGameModeSettings(mode);
  other.setRoomProperties({{Networking::PartyKey::SELECTED_GAMEMODE, setting->modeName()},
                           {Networking::PartyKey::SELECTED_MAP, setting->config.Maps.front()}});
  const auto own = [&] { return other.room()->memberWithUser(service<Meta::PlayerManager>().data.playerId()); };
  CHECK(allSoon(
      // The player tells how strong he is, for the choice of rivals.
      [&] { return valueOf<int32_t>(own()->properties, Networking::PlayerKey::MM_DIFFICULTY) == 7; }));
  other.raiseEvent(Networking::RealtimeEventCodes::KickYouCode, {}, Receivers::Others, {own()->number});
  REQUIRE(allSoon([&] { return state() == NoTeam; }));
  CHECK(told == std::vector<std::string>{expected});
}

TEST_CASE_FIXTURE(PartyGame, "whoever joined a party by its code leaves it with its leader") {
  auto join = flow().JoinTeamAsync(openParty(3));
  REQUIRE(soon([&] { return join.isDone(); }));
  CHECK(state() == MatchedWithLeader);
  auto another = flow().JoinTeamAsync("another");
  CHECK(another.isDone());
  CHECK(state() == MatchedWithLeader);
  flow().SetReady();
  auto isReady = [&] {
    return valueOf<bool>(other.room()->members.back().properties, Networking::PartyKey::READY) == true;
  };
  CHECK(soon(isReady));
  other.disconnect();
  CHECK(soon([&] { return state() == NoTeam; }));
  CHECK(flow().othersInParty() == 0);
}

TEST_CASE_FIXTURE(PartyGame, "whoever puts the game away is missed by his party until he is back") {
  auto join = flow().JoinTeamAsync(openParty(3));
  REQUIRE(soon([&] { return join.isDone(); }));
  flow().SetReady();
  const auto isReady = [&] {
    return valueOf<bool>(other.room()->members.back().properties, Networking::PartyKey::READY) == true;
  };
  REQUIRE(soon(isReady));
  engine->pauseApp(true);
  for (int i = 0; i < 1000 && isReady(); i++, usleep(20000)) pumpOther();  // while the player's game is paused
  CHECK(!isReady());
  engine->step(59);
  engine->pauseApp(false);
  CHECK(soon(isReady));
  CHECK(state() == IsReady);
}

TEST_CASE_FIXTURE(PartyGame, "whoever leads a party waits for a friend whose line breaks, but not for one who leaves") {
  const std::string leader = service<Meta::PlayerManager>().data.playerId();
  other.userId = other.nickName = "friend";
  other.roomListUpdated.add([&](const auto& rooms) {
    if (!rooms.empty() && !other.room()) other.joinRoom(leader);
  });
  (void)flow().OnPlayerAcceptJoinCode("friend");
  const auto isThere = [&] { return flow().GetTeamMate(0) && flow().GetTeamMate(0)->isOnline; };
  for (int lines = 0; lines < 2; lines++) {
    other.connectToRegion("us");
    REQUIRE(soon(isThere));
    other.setPlayerProperties({{Networking::PartyKey::READY, true}});
    REQUIRE(soon([&] { return state() == AllReady; }));
    CHECK(flow().GetTeamMate(0)->isReturning == (lines > 0));
    if (lines > 0) break;
    other.disconnect();  // without leaving the party
    REQUIRE(soon([&] { return !isThere(); }));
    CHECK(state() == WaitingTillAllReady);
    CHECK(flow().othersInParty() == 1);
  }
  SUBCASE("he leaves") { other.leaveRoom(); }
  SUBCASE("he is sent away while he can't hear it") {
    other.disconnect();
    REQUIRE(soon([&] { return !isThere(); }));
    flow().KickPlayer(0);
  }
  SUBCASE("he is sent away over a dead line") {
    relay.reset();
    flow().KickPlayer(0);
  }
  CHECK(soon([&] { return state() == NoTeam; }));
}

TEST_CASE_FIXTURE(PartyGame, "whoever leaves a party while the regions are measured for it plays alone") {
  auto& connection = service<Networking::RealtimeConnection>();
  REQUIRE_FALSE(flow().selectedMode()->isPartyMode());
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return connection.isPingInProgress(); }));
  flow().LeaveTeam();
  CHECK_FALSE(within(5, [&] { return state() != NoTeam || flow().selectedMode()->isPartyMode(); }));
}

TEST_CASE_FIXTURE(PartyGame, "whoever joins two friends knows of both, and is alone when both are gone") {
  const std::string code = openParty(3, {{RoomProperty::PLAYER_TTL, int32_t(60000)}});
  RealtimeClient third(relayAt(address));
  third.appVersion = other.appVersion;
  third.userId = third.nickName = "third";
  third.connectedToMaster.add([&] { third.joinRoom(other.userId); });
  int64_t now = 0;
  const auto pumpThird = [&] { third.pump(now += 20); };
  const auto isThirdThere = [&] {
    const RoomMember* member = other.room() ? other.room()->memberWithUser("third") : nullptr;
    return member && member->isPresent;
  };
  REQUIRE(soon([&] { return other.room(); }));
  third.connectToRegion("us");
  REQUIRE(soon([&] { return pumpThird(), isThirdThere(); }));
  const auto join = [&] {
    auto joined = flow().JoinTeamAsync(code);
    REQUIRE(soon([&] { return pumpThird(), joined.isDone(); }));
    CHECK(flow().othersInParty() == 2);
  };
  SUBCASE("the line of one is broken") {
    third.disconnect();
    REQUIRE(soon([&] { return pumpThird(), !isThirdThere(); }));
    join();
    CHECK(flow().awaits("third"));
  }
  SUBCASE("neither is back from their battle") {
    join();
    auto& connection = service<Networking::RealtimeConnection>();
    (void)flow().StartGameMode(service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder"));
    REQUIRE(soon([&] { return pumpThird(), connection.isManagingConnection() && !connection.partyBuilder(); }));
    for (RealtimeClient* client : {&other, &third}) {
      client->leaveRoom();
      client->disconnect();
    }
    connection.DisconnectIfConnected();
    REQUIRE(soon([&] { return pumpThird(), isHome() && !other.hasLine() && !third.hasLine(); }));
    bus().Publish(Events::GameFlowEnterMenu{});
    REQUIRE(soon([&] { return connection.partyBuilder() && connection.client().isConnected(); }));
    // The player is still in his party, but may leave it for another one.
    CHECK_FALSE(flow().isFree());
    CHECK(flow().mayJoin());
    service<Meta::FriendsManager>().PartyInviteReceived(R"({"id": "third", "name": "third"})");
    pass(6);
    (void)flow().OnPlayerAcceptJoinCode("third");  // "third" has entered the player's code: a new party begins
    CHECK(soon([&] { return state() == WaitingTillAllReady && connection.isOnline(); }));
  }
  SUBCASE("they leave while he sleeps") {
    join();
    other.leaveRoom();
    for (int i = 0; i < 1000 && other.room(); i++, usleep(2000)) pumpOther();
    third.disconnect();
    for (int i = 0; i < 100; i++, usleep(2000)) pumpThird();
    CHECK(soon([&] { return state() == NoTeam; }));
    CHECK_FALSE(within(2, [&] { return state() != NoTeam; }));
  }
}

TEST_CASE_FIXTURE(PartyGame, "whoever leads a party and has a line again keeps a friend who came meanwhile") {
  auto& connection = service<Networking::RealtimeConnection>();
  const std::string leader = service<Meta::PlayerManager>().data.playerId();
  RealtimeClient before(relayAt(address)), late(relayAt(address));
  int64_t now = 0;
  const auto allSoon = [&](auto condition) {
    return soon([&] {
      now += 20;
      before.pump(now);
      late.pump(now);
      return condition();
    });
  };
  before.userId = leader;
  other.userId = "friend";
  late.userId = "late";
  before.appVersion = late.appVersion = other.appVersion;
  before.connectToRegion("us");
  REQUIRE(allSoon([&] { return before.isConnected(); }));
  before.createRoom(leader, {{RoomProperty::GUESTS, std::vector<std::string>{leader, "friend", "late"}},
                             {RoomProperty::PLAYER_TTL, int32_t(60000)}});
  other.joinedLobby.add([&] { other.joinRoom(leader); });
  late.connectedToMaster.add([&] { late.joinRoom(leader); });
  for (RealtimeClient* client : {&other, &late}) client->connectToRegion("us");
  REQUIRE(allSoon([&] { return before.room() && before.room()->members.size() == 3; }));
  before.disconnect();
  container().get<PersistenceModule>().saveText("RelayTicket us " + leader, before.ticket);
  Networking::Party party{.mates = {{.playerId = "friend", .inTeamIndex = 1}}};
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
  bool isNewParty = false;
  SUBCASE("") {}
  SUBCASE("also if her game was closed, and one of them has used her code") { isNewParty = true; }
  REQUIRE(connection.StartTeamBuilder(party, isNewParty, mode));
  const std::string seat = Networking::PartyKey::seat("late");
  CHECK(allSoon([&] { return late.room() && late.room()->properties.contains(seat); }));
  pass(12);
  CHECK(connection.isOnline());
  CHECK(party.mates.size() == 2);
}

TEST_CASE_FIXTURE(PartyGame, "whose line breaks at home is back in his party by himself, if his place still waits") {
  std::string told;
  bus().GetEvent<Networking::ConnectionFailed>().Subscribe(module, [&](auto&) { told += "failed "; });
  auto& connection = service<Networking::RealtimeConnection>();
  const std::string me = service<Meta::PlayerManager>().data.playerId();
  nameFriend(me.substr(0, me.size() - 1));
  auto join = flow().JoinTeamAsync(openParty(3, {{RoomProperty::PLAYER_TTL, int32_t(60000)}}));
  REQUIRE(soon([&] { return join.isDone(); }));
  flow().SetReady();
  const auto isReady = [&] {
    const RoomMember* player = other.room() ? other.room()->memberWithUser(connection.client().userId) : nullptr;
    return player && player->isPresent && valueOf<bool>(player->properties, Networking::PartyKey::READY) == true;
  };
  REQUIRE(soon(isReady));
  SUBCASE("the relay starts anew") {
    const std::string distances = connection.pingCache.ToJson();
    relay.reset();
    REQUIRE(soon([&] { return !connection.isOnline() && !other.isConnected(); }));
    REQUIRE(soon([&] { return connection.partyBuilder(); }));
    REQUIRE(soon([&] { return !connection.partyBuilder(); }));  // the game tried to reach the party, in vain
    CHECK(flow().GetTeamMate(0)->isReturning);
    startRelayAnew();
    other.connectToRegion("us");
    CHECK(soon(isReady));
    CHECK(state() == IsReady);
    CHECK(connection.pingCache.ToJson() == distances);  // without the distances, battles might be on a relay far away
    CHECK(told == "");
  }
  SUBCASE("he has slept for too long") {
    engine->step(121);
    CHECK(soon([&] { return state() == NoTeam; }));
    CHECK(told == "failed ");
  }
  SUBCASE("his leader's game was closed, and she comes to him now") {
    other.disconnect();
    REQUIRE(soon([&] { return !flow().GetTeamMate(0)->isOnline; }));
    (void)flow().OnPlayerAcceptJoinCode(other.userId);
    CHECK(soon([&] { return state() == WaitingTillAllReady && connection.isOnline(); }));
  }
  SUBCASE("he plays on with another device") {
    RealtimeClient tablet(relayAt(address));
    int64_t now = 0;
    tablet.appVersion = other.appVersion;
    tablet.userId = connection.client().userId;
    tablet.ticket = connection.client().ticket;
    tablet.connectToRegion("us");
    CHECK(soon([&] {
      tablet.pump(now += 20);
      return state() == NoTeam;
    }));
    pass(3);
    CHECK(tablet.isConnected());
    CHECK(told == "failed ");
  }
}

namespace {
// The player's phone closes the game, and he opens it again.
struct KilledGame : PartyGame {
  const std::string me = service<Meta::PlayerManager>().data.playerId();
  std::vector<std::string> told;
  std::function<void()> whileMenuOpens;

  KilledGame() { listen(); }
  Networking::RealtimeConnection& connection() { return service<Networking::RealtimeConnection>(); }
  void listen() override {
    bus().GetEvent<Gui::GenericDialogData>().Subscribe(
        module, [this](const auto& dialog) { told.push_back(dialog.descriptionText); });
    bus().GetEvent<Networking::ConnectionFailed>().Subscribe(module, [this](auto&) { told.push_back("failed"); });
    bus().GetEvent<SceneInitializedEvent>().Subscribe(module, [this](const SceneInitializedEvent& scene) {
      if (scene.sceneName == "MainMenu" && whileMenuOpens) whileMenuOpens();
    });
  }
  void loseLine() {  // without a word to the party's room
    connection().client().disconnect();
    REQUIRE(soon([&] { return !connection().client().hasLine(); }));
  }
};
}  // namespace

TEST_CASE_FIXTURE(KilledGame, "a guest whose game was killed at home is back in his party, but in none that he left") {
  const std::string leader = "a leader";
  nameFriend(leader);
  const auto guests = [&](const std::string& guest) {
    return Properties{{RoomProperty::GUESTS, std::vector<std::string>{leader, guest}}};
  };
  Properties room = guests(me);
  room[RoomProperty::PLAYER_TTL] = int32_t(60000);
  std::string code = openParty(3, room);
  auto join = flow().JoinTeamAsync(code);
  REQUIRE(soon([&] { return join.isDone() && connection().isOnline(); }));
  bool isBack = false;
  SUBCASE("his seat has ended, but his friends are still there") {
    isBack = true;
    other.setRoomProperties({{RoomProperty::PLAYER_TTL, int32_t(1)}});
    pass(1);
    loseLine();
    REQUIRE(soon([&] { return !other.room()->memberWithUser(me); }));
  }
  loseLine();
  SUBCASE("") { isBack = true; }
  SUBCASE("the game is killed again while he returns") {
    isBack = true;
    openAgain();
  }
  SUBCASE("an earlier version has kept his party, without its code") {
    isBack = true;
    code.clear();
    container().get<PersistenceModule>().saveText("Party " + me, leader);
  }
  SUBCASE("its leader has removed him meanwhile") { other.setRoomProperties(guests("another")); }
  SUBCASE("he has left it while he had no line") { flow().LeaveTeam(); }
  SUBCASE("its leader has left it meanwhile") {
    other.leaveRoom();
    other.disconnect();
    REQUIRE(soon([&] { return !other.hasLine(); }));
  }
  SUBCASE("he joins another one at once") {
    openAgain();
    auto another = flow().JoinTeamAsync("nobody");
    REQUIRE(soon([&] { return another.isDone(); }));
    told.clear();  // nobody has this code
  }
  if (opened == 1 || isBack) openAgain();
  const auto isThere = [&] {
    return flow().GetTeamMate(0) && flow().GetTeamMate(0)->isOnline && connection().isOnline();
  };
  if (isBack) CHECK(soon(isThere));
  else CHECK_FALSE(within(5, isThere));
  CHECK(state() == (isBack ? MatchedWithLeader : NoTeam));
  if (isBack) CHECK(flow().lastUsedTeamCode() == code);  // others can join them by it
  CHECK(told.empty());
}

TEST_CASE_FIXTURE(KilledGame, "a leader whose game was killed at home keeps her guests, and the mode that they play") {
  other.userId = other.nickName = "friend";
  other.joinedLobby.add([&] { other.joinRoom(me); });
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return connection().isOnline(); }));
  (void)flow().OnPlayerAcceptJoinCode("late");  // he is still on his way
  other.connectToRegion("us");
  REQUIRE(soon([&] { return other.room(); }));
  const auto property = [&](const char* key) { return other.room()->properties.at(key); };
  const auto mode = property(Networking::PartyKey::SELECTED_GAMEMODE);
  loseLine();
  const auto thirdComes = [&] { (void)flow().OnPlayerAcceptJoinCode("third"); };
  SUBCASE("a third friend uses her code while her menu opens") {
    whileMenuOpens = thirdComes;
    openAgain();
  }
  SUBCASE("a third friend uses her code while the regions are measured") {
    openAgain();
    CHECK(connection().isPingInProgress());
    thirdComes();
  }
  REQUIRE(soon([&] { return state() == WaitingTillAllReady && flow().othersInParty() == 1; }));
  bus().Publish(Events::GameFlowEnterMenu{});  // home is seen a moment later
  pass(12);
  REQUIRE(other.room());
  CHECK(property(Networking::PartyKey::SELECTED_GAMEMODE) == mode);
  CHECK(std::get<std::vector<std::string>>(property(RoomProperty::GUESTS)) ==
        std::vector<std::string>{"friend", "late", "third", me});
  CHECK(flow().selectedMode()->isForFriends());
  CHECK(told.empty());
}

TEST_CASE_FIXTURE(PartyGame, "a guest whose leader's line is broken may go elsewhere, and be joined by others") {
  auto& connection = service<Networking::RealtimeConnection>();
  const std::string leader = "a leader";
  nameFriend(leader);
  const Properties room{
      {RoomProperty::PLAYER_TTL, int32_t(60000)},
      {RoomProperty::GUESTS, std::vector<std::string>{leader, service<Meta::PlayerManager>().data.playerId()}}};
  const std::string code = openParty(3, room);
  auto join = flow().JoinTeamAsync(code);
  REQUIRE(soon([&] { return join.isDone(); }));
  CHECK_FALSE(flow().isFree());
  other.disconnect();
  REQUIRE(soon([&] { return flow().isFree(); }));
  CHECK(state() == MatchedWithLeader);
  SUBCASE("he mistypes a code, and she is back soon") {
    auto again = flow().JoinTeamAsync("nobody");
    REQUIRE(soon([&] { return again.isDone(); }));
    other.connectToRegion("us");
    CHECK(soon([&] { return !flow().isFree(); }));
    CHECK(flow().lastUsedTeamCode() == code);  // so that he can invite others with it
  }
  SUBCASE("her game was closed, and he uses her new code") {
    auto again = flow().JoinTeamAsync(code);
    REQUIRE(soon([&] { return !connection.partyBuilder(); }));
    other.connectToRegion("us");
    CHECK(soon([&] { return again.isDone() && flow().GetTeamMate(0) && flow().GetTeamMate(0)->isOnline; }));
  }
  SUBCASE("she doesn't come back, and a friend uses his code") {
    (void)flow().OnPlayerAcceptJoinCode("friend");
    CHECK(within(12, [&] { return state() == WaitingTillAllReady; }));
    CHECK(soon([&] { return flow().GetTeamMate(0) && flow().GetTeamMate(0)->playerId == "friend"; }));
  }
  SUBCASE("she doesn't come back, and he and a friend use each other's codes") {
    // This friend's id is greater than the player's own, so the player leads their party (GameFlowManager::leads).
    const std::string id = service<Meta::PlayerManager>().data.playerId() + "0";
    nameFriend(id, "third");
    const std::string codeOfThird = codeOf(registered("third")->serverResult->token);
    (void)flow().OnPlayerAcceptJoinCode(id);
    pass(3);
    (void)flow().JoinTeamAsync(codeOfThird);
    CHECK(within(14, [&] { return state() == WaitingTillAllReady && connection.isOnline(); }));
    CHECK(flow().GetTeamMate(0)->playerId == id);
  }
  SUBCASE("she is back soon, and a friend uses his code") {
    (void)flow().OnPlayerAcceptJoinCode("friend");
    other.connectToRegion("us");
    CHECK(soon([&] { return !flow().isFree(); }));
    CHECK_FALSE(within(12, [&] { return state() != MatchedWithLeader; }));
  }
}

TEST_CASE_FIXTURE(PartyGame, "whoever can't play with a friend, whose tables are others, reads only why") {
  std::vector<std::string> told;
  bus().GetEvent<Networking::TeamBattleFriendError>().Subscribe(
      module, [&](const auto& error) { told.push_back(error.errorText); });
  bus().GetEvent<Gui::GenericDialogData>().Subscribe(module,
                                                     [&](const auto& data) { told.push_back(data.descriptionText); });
  (void)flow().JoinTeamAsync(openParty(3, {{Networking::RoomKey::CONFIG_VERSION, std::string("others")}}));
  REQUIRE(soon([&] { return told.size() == 1; }));
  other.disconnect();  // the party's leader leaves the relay
  REQUIRE(soon([&] { return !service<Networking::RealtimeConnection>().partyBuilder(); }));
  CHECK(told == std::vector<std::string>{"ID_IncompatibleClients"});
}

TEST_CASE_FIXTURE(PartyGame, "whoever can't play with a friend asks for newer tables, but not each time") {
  int downloads = 0, refusals = 0;
  bus().GetEvent<Server::PlayerDataRefresh>().Subscribe(module,
                                                        [&](const auto& refresh) { downloads += refresh.started; });
  bus().GetEvent<Networking::TeamBattleFriendError>().Subscribe(module, [&](auto&) { refusals++; });
  const std::string code = openParty(3, {{Networking::RoomKey::CONFIG_VERSION, std::string("others")}});
  service<Meta::PlayerManager>().StartNewDataCheck();
  const struct { int secondsLater, downloads; } CASES[] = {{0, 1}, {300, 1}, {300, 2}};
  for (const auto& [secondsLater, expected] : CASES) {
    engine->step(secondsLater);
    refusals = 0;
    (void)flow().JoinTeamAsync(code);
    REQUIRE(soon([&] { return refusals == 1; }));
    flow().LeaveTeam();  // the game does this when the player closes the message about the refusal
    pass(5);
    CHECK(downloads == expected);
  }
}
