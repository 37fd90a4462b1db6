// How a party gets into its battle, and back to the menu together.
#include <doctest/doctest.h>

#include "engine/core/Time.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/networking/RealtimePartyBuilder.h"
#include "game/match/networking/RealtimeTeamBattle.h"
#include "playtests/journey/PartyGame.h"
#include "playtests/journey/PhoneLine.h"

TEST_CASE_FIXTURE(PartyGame,
                  "whoever leads a party starts its battle when all are ready, an event's too, and is found") {
  auto& modes = service<Meta::ModeSlotsManager>();
  send<Server::DebugAddRewardServerAction>(Server::RewardType::ModeSlot, 1, "GroupEvents");
  await(service<Meta::PlayerManager>().RefreshPlayerDayaAsync());
  service<Meta::PlayerManager>().data.battleAnalytics().gameModsData["Deathmatch"].played = 10;
  REQUIRE(modes.SelectModeSlot(Meta::ModeSlotsManager::EVENT_MODE_SLOT));
  const std::string leader = service<Meta::PlayerManager>().data.playerId();
  bool isGathering = true;
  other.userId = other.nickName = "friend";
  other.roomListUpdated.add([&](auto) {
    if (!other.room() && isGathering) other.joinRoom(leader);
  });
  (void)flow().OnPlayerAcceptJoinCode("friend");
  other.connectToRegion("us");
  REQUIRE(soon([&] { return flow().GetTeamMate(0) && flow().GetTeamMate(0)->isOnline; }));
  CHECK(state() == WaitingTillAllReady);
  CHECK_FALSE(modes.SelectModeSlot(5));  // survival is for one player
  CHECK(flow().GetTeamMate(0)->inTeamIndex == 1);
  other.setPlayerProperties({{Networking::PartyKey::READY, true}});
  REQUIRE(soon([&] { return state() == AllReady; }));
  other.setPlayerProperties({{MemberProperty::IS_SILENT, true}});  // the relay sets this when a friend falls silent
  REQUIRE(soon([&] { return state() == WaitingTillAllReady; }));
  other.setPlayerProperties({{MemberProperty::IS_SILENT, Nothing{}}});
  REQUIRE(soon([&] { return state() == AllReady; }));

  (void)flow().StartSelectedGameMode();
  REQUIRE(soon([&] { return flow().isInGameState() && !service<Networking::RealtimeConnection>().partyBuilder(); }));
  bus().Publish(Events::GameFlowEnterMenu{});  // comes late: the menu was still opening when the battle began
  CHECK(flow().StartedGameMode()->isPartyMode());
  CHECK(modes.WasItEventGame(*flow().StartedGameMode()));
  CHECK(valueOf<std::string>(other.room()->properties, Networking::PartyKey::GAME_START) == "us");

  isGathering = false;
  other.leaveRoom();
  std::string toldLeader;
  other.friendListUpdated.add([&](const auto& found) {
    if (!other.room() && !found[0].room.empty() && found[0].room != leader) other.joinRoom(found[0].room);
  });
  other.joinedRoom.add([&] {
    const RoomMember& opener = *other.room()->member(other.room()->master);
    toldLeader = valueOf<std::string>(opener.properties, Networking::PlayerKey::TEAM_LEADER_ID).value_or("nobody");
  });
  REQUIRE(soon([&] {
    // Between two frames of the leader's game, her friend finds and joins her room. It must already say who leads.
    for (int i = 0; i < 10 && toldLeader.empty(); i++, usleep(1000)) {
      if (!other.room()) other.findFriends({leader});
      pumpOther();
    }
    return !toldLeader.empty();
  }));
  CHECK(toldLeader == leader);
}

TEST_CASE_FIXTURE(PartyGame, "after a battle the party waits for a relay that is away for a moment") {
  auto& connection = service<Networking::RealtimeConnection>();
  auto isInItsRoom = [&] { return connection.partyBuilder() && connection.isOnline(); };
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon(isInItsRoom));
  connection.partyBuilder()->Leave();  // as the game does when the party's battle begins
  REQUIRE(soon([&] { return !connection.partyBuilder(); }));
  relay.reset();
  for (int i = 0; i < 2; i++) bus().Publish(Events::GameFlowEnterMenu{});
  REQUIRE(soon([&] { return connection.partyBuilder(); }));
  REQUIRE(soon([&] { return !connection.partyBuilder(); }));
  CHECK(state() == WaitingTillAllReady);
  startRelayAnew();
  CHECK(soon(isInItsRoom));
  connection.partyBuilder()->Leave();
  REQUIRE(soon([&] { return !connection.partyBuilder(); }));
  for (int i = 0; i < 10; i++) engine->step(0.02);
  CHECK(!connection.isBusy());  // the two GameFlowEnterMenu events above have started only one return to the party
}

TEST_CASE_FIXTURE(PartyGame, "whoever stays on the last table is with his party again, and parts from it with a word") {
  auto& connection = service<Networking::RealtimeConnection>();
  const std::string leader = service<Meta::PlayerManager>().data.playerId();
  other.userId = other.nickName = "friend";
  other.roomListUpdated.add([&](const auto& rooms) {
    if (!rooms.empty() && !other.room()) other.joinRoom(leader);
  });
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return connection.isOnline(); }));
  const std::string modeAtHome = flow().selectedMode()->modeName();
  auto& control = seeLastTable();
  other.connectToRegion("us");
  REQUIRE(soon([&] { return other.room() && flow().GetTeamMate(0)->isOnline; }));
  CHECK(flow().isInGameState());
  CHECK(valueOf<std::string>(other.room()->properties, Networking::PartyKey::SELECTED_GAMEMODE) == modeAtHome);
  other.setPlayerProperties({{Networking::PartyKey::READY, true}});
  REQUIRE(soon([&] { return state() == AllReady; }));
  CHECK(!connection.unfinishedBattle());  // if he closes the game now, his friends see him leave
  SUBCASE("he goes home") {
    control.EndGame(false);
    REQUIRE(soon([&] { return isHome(); }));
    CHECK(!connection.unfinishedBattle());
    CHECK(state() == AllReady);
    CHECK(connection.isOnline());
  }
  SUBCASE("he goes home, where the mode is another one by now") {
    auto& player = service<Meta::PlayerManager>();
    std::string chosen = modeAtHome;
    for (int turn = 0; turn < 12 && chosen == modeAtHome; turn++) {  // on some days the same mode comes several times
      own->skipTime(5 * 3600);
      await(player.RefreshPlayerDayaAsync());
      player.data.battleAnalytics().gameModsData["Deathmatch"].played = 10;
      chosen = service<Meta::ModeSlotsManager>().GetSelectedGameMode()->modeName();
    }
    REQUIRE(chosen != modeAtHome);
    control.EndGame(false);
    REQUIRE(soon([&] { return isHome(); }));
    bus().Publish(Events::GameFlowEnterMenu{});
    CHECK(soon([&] {
      return valueOf<std::string>(other.room()->properties, Networking::PartyKey::SELECTED_GAMEMODE) == chosen;
    }));
  }
  SUBCASE("he has no network there for more than a minute") {
    relay.reset();
    pass(75);
    startRelayAnew();
    CHECK(soon([&] { return connection.isOnline(); }));
    CHECK(flow().othersInParty() == 1);
  }
  SUBCASE("he sleeps there, and goes home alone") {
    engine->step(121);
    CHECK(soon([&] { return state() == NoTeam; }));
    control.EndGame(false);
    CHECK(soon([&] { return isHome(); }));
  }
  SUBCASE("he closes the game") {
    engine->quit();
    for (int i = 0; i < 400 && other.room()->members.size() > 1; i++, usleep(20000)) pumpOther();
    CHECK(other.room()->members.size() == 1);
  }
}

TEST_CASE_FIXTURE(PartyGame, "whoever sleeps on the last table for long is back with his friends when he wakes") {
  std::string told;
  bus().GetEvent<Networking::ConnectionFailed>().Subscribe(module, [&](auto&) { told += "failed "; });
  auto join = flow().JoinTeamAsync(openParty(3));
  REQUIRE(soon([&] { return join.isDone(); }));
  const auto isWithLeader = [&] { return flow().GetTeamMate(0) && flow().GetTeamMate(0)->isOnline; };
  SUBCASE("his leader was there before him") {
    seeLastTable();
    REQUIRE(soon(isWithLeader));
    engine->step(121);
  }
  SUBCASE("his leader, whose game was killed in the battle, comes while he sleeps") {
    seeLastTable();
    other.disconnect();
    REQUIRE(soon([&] { return service<Networking::RealtimeConnection>().client().isConnected(); }));
    relay.reset();  // ends the sleeping player's connection, as the relay does after a minute of silence
    engine->step(121);
    startRelayAnew();
    other.connectToRegion("us");
  }
  CHECK_FALSE(isWithLeader());
  CHECK(soon(isWithLeader));
  CHECK(flow().isInGameState());
  CHECK(told == "");
}

TEST_CASE_FIXTURE(PartyGame, "whoever isn't let into his party's battle has no party any more") {
  own->setFaults([](const std::string& id) { return id == "beforebattle" ? Fault{Fault::ResultCode, 4310} : Fault{}; });
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return service<Networking::RealtimeConnection>().isOnline(); }));
  (void)flow().StartSelectedGameMode();
  CHECK(soon([&] { return state() == NoTeam; }));
  CHECK(isHome());
  CHECK(!service<Networking::RealtimeConnection>().unfinishedBattle());
}

TEST_CASE_FIXTURE(PartyGame, "whoever gives up a lost battle waits at home for his party until it must have ended") {
  auto& connection = service<Networking::RealtimeConnection>();
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return connection.isOnline(); }));
  (void)flow().StartSelectedGameMode();
  REQUIRE(soon([&] { return state() == InGame && connection.isManagingConnection(); }));
  flow().AllowReconnect();
  connection.DisconnectIfConnected();
  REQUIRE(soon([&] { return !connection.isManagingConnection(); }));
  startRelayAnew({.speed = 10});
  flow().ReportDisconnectAndEnterMenu();
  REQUIRE(soon([&] { return isHome() && !module->isProcessing(); }));
  // Loads the player's record, and adds ten battles to it. The server has counted none, and a player's first battles
  // are fought alone, without his party.
  const auto download = [&] {
    auto& player = service<Meta::PlayerManager>();
    await(player.RefreshPlayerDayaAsync());
    player.data.battleAnalytics().gameModsData["Deathmatch"].played = 10;
  };
  download();
  bus().Publish(Events::GameFlowEnterMenu{});
  REQUIRE(soon([&] { return connection.partyBuilder() && connection.isOnline(); }));
  download();
  CHECK(service<Meta::ModeSlotsManager>().GetSelectedGameMode()->isPartyMode());
  picture = 0.5;  // seconds in each frame: 700 seconds of game time have to pass
  pass(300);
  CHECK(flow().othersInParty() == 1);
  pass(400);
  CHECK(state() == NoTeam);
}

TEST_CASE_FIXTURE(PartyGame, "whose place in his party's battle is gone waits at home for his friends, who fight on") {
  auto& connection = service<Networking::RealtimeConnection>();
  folder.write("match/GameScene1.scene", MATCH_SCENE);
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return connection.isOnline(); }));
  (void)flow().StartSelectedGameMode();
  REQUIRE(soon([&] { return engine->scenes.find("GameScene1") && connection.isManagingConnection(); }));
  bool isOver = false;
  SUBCASE("") {}
  SUBCASE("unless the battle is over for them, too") { isOver = true; }
  engine->scenes.find("GameScene1")->all<QV::Game::IMatchControl>().front()->giveUp(isOver);
  REQUIRE(soon([&] { return isHome(); }));
  startRelayAnew({.speed = 10});
  bus().Publish(Events::GameFlowEnterMenu{});
  REQUIRE(soon([&] { return connection.partyBuilder() && connection.isOnline(); }));
  picture = 0.5;  // seconds in each frame
  pass(300);
  CHECK(flow().othersInParty() == (isOver ? 0 : 1));
}

TEST_CASE_FIXTURE(PartyGame, "whose game was closed in a battle with his party still has that party when he returns") {
  auto& connection = service<Networking::RealtimeConnection>();
  folder.write("match/GameScene1.scene", MATCH_SCENE);
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return connection.isOnline(); }));
  (void)flow().StartGameMode(service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder"));
  REQUIRE(soon([&] { return !connection.partyBuilder() && connection.isOnline(); }));
  int away = 0;  // seconds
  SUBCASE("he fought alone with bots, as his friend had stayed at home") {}
  SUBCASE("his team has fallen, and his friend watches the others") { away = 200; }
  SUBCASE("his team has fallen, and nobody can be waiting for him any longer") { away = 400; }
  if (away > 0) {
    other.userId = other.nickName = "friend";
    lobby = "single-Plunder";
    other.joinedLobby.add([this] { other.joinRandomRoom(""); });
    other.connectToRegion("us");
    REQUIRE(soon([&] { return isFriendInMatch(); }));
  }
  connection.FullRegisteredForGame();
  REQUIRE(connection.unfinishedBattle());
  CHECK_FALSE(connection.unfinishedBattle()->room.empty());
  if (away > 0) {
    bus().Publish(Events::BattleEndedForMe{Events::BattleEndForMeEvent{}});
    connection.FullRegisteredForGame();  // his line broke as he watched, too, and he came back
    REQUIRE(connection.unfinishedBattle());
    CHECK(connection.unfinishedBattle()->room.empty());  // he isn't asked whether he returns to the battle
  }
  own->skipTime(away);
  await(service<Meta::PlayerManager>().RelogAsync());  // logs the player in again, as a restart of the program would
  if (away > 300) {
    REQUIRE(soon([&] { return isHome(); }));
    CHECK(state() == NoTeam);
    return;
  }
  REQUIRE(soon([&] { return flow().othersInParty() == 1; }));
  CHECK(flow().GetTeamMate(0)->playerId == "friend");
  CHECK(flow().GetTeamMate(0)->inTeamIndex == 1);
  CHECK(flow().GetTeamMate(0)->isReturning);
  CHECK(connection.unfinishedBattle());  // also if the game is closed once more

  REQUIRE(soon([&] { return isHome(); }));
  startRelayAnew({.speed = 10});
  comeNear();
  makeVeteran();
  bus().Publish(Events::GameFlowEnterMenu{});
  REQUIRE(soon([&] { return connection.partyBuilder() && connection.isOnline(); }));
  picture = 0.5;  // seconds in each frame
  pass(100);
  CHECK(flow().othersInParty() == (away > 0 ? 1 : 0));  // only a friend who watches others fight is still awaited
}

TEST_CASE_FIXTURE(PartyGame, "whose game is closed between Play and the battle waits at home for his friends") {
  const std::string me = service<Meta::PlayerManager>().data.playerId();
  await(service<Meta::PlayerManager>().GenerateTeamCodeAction());
  const std::string code = service<Meta::PlayerManager>().data.teamCode();
  const auto isTogether = [&] { return flow().GetTeamMate(0) && flow().GetTeamMate(0)->isOnline; };
  bool isAnswered = true;  // the server has let him into the battle
  SUBCASE("he leads the party") {}
  SUBCASE("he leads the party, and the server hasn't answered yet") { isAnswered = false; }
  SUBCASE("he is a guest") {
    auto join = flow().JoinTeamAsync(openParty(3));
    REQUIRE(soon([&] { return join.isDone() && isTogether(); }));
    const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
    other.setRoomProperties({{Networking::PartyKey::SELECTED_GAMEMODE, mode->modeName()},
                             {Networking::PartyKey::SELECTED_MAP, mode->config.Maps.front()},
                             {Networking::PartyKey::GAME_START, std::string("us")}});
  }
  const bool isGuest = flow().isInParty();
  if (!isGuest) {
    other.userId = other.nickName = "friend";
    other.roomListUpdated.add([&](const auto& rooms) {
      if (!rooms.empty() && !other.room()) other.joinRoom(me);
    });
    (void)flow().OnPlayerAcceptJoinCode("friend");
    REQUIRE(soon([&] { return service<Networking::RealtimeConnection>().isOnline(); }));
    (void)flow().StartSelectedGameMode();
  }
  REQUIRE(soon([&] { return isAnswered ? state() == InGame : flow().isInGameState(); }));
  other.disconnect();
  for (int times = 0; times < 2; times++) {  // the phone closes it once more while he waits
    openAgain();
    REQUIRE(soon([&] { return isHome(); }));
  }
  CHECK(state() == (isGuest ? MatchedWithLeader : WaitingTillAllReady));
  REQUIRE(flow().othersInParty() == 1);
  CHECK(flow().GetTeamMate(0)->isReturning);
  bus().Publish(Events::GameFlowEnterMenu{});
  other.connectToRegion("us");
  CHECK(soon(isTogether));
  // From now on, their room leads him back, and no battle does.
  CHECK(soon([&] { return !service<Networking::RealtimeConnection>().unfinishedBattle(); }));
  // The server knows that he is at home, so others can join him.
  const std::string token = registered("friend")->serverResult->token;
  module->headers.push_back([&] { return TextMap::Entry("token", token); });
  CHECK(send<Server::JoinTeamAction>(code, Server::Pings())->isSuccess());
}

TEST_CASE_FIXTURE(PartyGame, "after a battle all wait for whoever isn't back yet, but nobody for ever") {
  auto& connection = service<Networking::RealtimeConnection>();
  const std::string me = service<Meta::PlayerManager>().data.playerId();
  bool wasThere = false, isSentAway = false;
  SUBCASE("") {}
  SUBCASE("whoever left while his line was broken isn't awaited at all") { wasThere = true; }
  SUBCASE("nor whom their leader sends away") { isSentAway = true; }
  other.userId = other.nickName = "leader";
  other.joinedLobby.add([&] {
    Properties room = connection.terms().fingerprints();
    room[Networking::PartyKey::seat("leader")] = int32_t(0);
    if (wasThere) room[Networking::PartyKey::seat(connection.client().userId)] = int32_t(1);
    if (isSentAway) room[RoomProperty::GUESTS] = std::vector<std::string>{"leader", me, "gone"};
    other.createRoom("leader", room);
  });
  other.connectToRegion("us");
  Networking::Party party{.mates = {{.playerId = "leader", .inTeamIndex = 0}, {.playerId = "gone", .inTeamIndex = 2}},
                          .ownSeat = 1};
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
  REQUIRE(connection.StartTeamBuilder(party, false, mode));
  REQUIRE(soon([&] { return connection.isOnline() && party.mates[0].isOnline; }));
  CHECK(party.mates.size() == (wasThere ? 1 : 2));
  if (wasThere) return;
  if (isSentAway) {
    other.setRoomProperties({{RoomProperty::GUESTS, std::vector<std::string>{"leader", me}}});
    CHECK(soon([&] { return party.mates.size() == 1; }));
    return;
  }
  pass(80);
  CHECK(party.mates.size() == 2);
  pass(12);
  CHECK(party.mates.size() == 1);
  CHECK(connection.isOnline());
}

TEST_CASE_FIXTURE(PartyGame, "whose battle is gone when he returns to it knows that his party's leader has left it") {
  auto& connection = service<Networking::RealtimeConnection>();
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
  bool isGone = false;
  bus().GetEvent<Networking::NoGameToReconnect>().Subscribe(module, [&](auto&) { isGone = true; });
  container().get<RelayAddress>().address.clear();  // this battle is against bots; the next ones use the relay
  (void)flow().StartGameMode(mode);
  REQUIRE(soon([&] { return connection.isManagingConnection(); }));
  container().get<RelayAddress>().address = address;
  for (int friendsSeat : {0, 1}) {
    Networking::RealtimeTeamBattle battle(connection, connection.client(), mode,
                                          {{.playerId = "friend", .inTeamIndex = friendsSeat}}, 1 - friendsSeat);
    battle.remember("us", "a room of the relay before");
    REQUIRE(battle.Reconnect());
    CHECK(!battle.hasPartyLeaderLeft());
    REQUIRE(soon([&] { return std::exchange(isGone, false); }));
    CHECK(battle.hasPartyLeaderLeft() == (friendsSeat == 0));
  }
}

TEST_CASE_FIXTURE(PartyGame, "whoever closes the game leaves his party at once, but keeps his place in a battle") {
  bool isBattle = false;
  SUBCASE("at home") {
    auto join = flow().JoinTeamAsync(openParty(3, {{RoomProperty::PLAYER_TTL, int32_t(60000)}}));
    REQUIRE(soon([&] { return join.isDone(); }));
  }
  SUBCASE("in a battle") {
    isBattle = true;
    meetInBattle();
  }
  engine->quit();
  for (int i = 0; i < 100; i++, usleep(5000)) pumpOther();
  CHECK(other.room()->members.size() == (isBattle ? 2 : 1));
}

TEST_CASE_FIXTURE(PartyGame, "whose line breaks between Play and the lobby still meets his friends there") {
  auto& connection = service<Networking::RealtimeConnection>();
  std::string told;
  bus().GetEvent<Networking::ConnectionFailed>().Subscribe(module, [&](auto&) { told += "failed "; });
  bus().GetEvent<Networking::GameDisconnected>().Subscribe(module, [&](auto&) { told += "lost "; });
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return connection.isOnline(); }));
  bool isMeasuring = false, isForGood = false, isTeamWhole = false;
  SUBCASE("in the lobby") {}
  SUBCASE("on the way from their team's room to the match") { isTeamWhole = true; }
  SUBCASE("while the regions are measured") { isMeasuring = true; }
  SUBCASE("unless it stays broken") { isForGood = true; }
  if (isMeasuring) connection.pingCache.measureAgain();
  (void)flow().StartSelectedGameMode();
  REQUIRE(soon([&] {
    const bool isInLobby = connection.isManagingConnection() && connection.client().isConnected();
    return state() == InGame && (isMeasuring ? connection.isPingInProgress() : isInLobby);
  }));
  lobby = "team-" + flow().StartedGameMode()->modeName();
  other.userId = other.nickName = "friend";
  if (isTeamWhole) completeTeam();
  relay.reset();
  REQUIRE(soon([&] { return !connection.client().hasLine(); }));
  if (isForGood) {
    CHECK_FALSE(within(80, [&] { return isHome(); }));
    CHECK(within(20, [&] { return isHome(); }));
    CHECK(told == "failed ");
    return;
  }
  pass(3);
  startRelayAnew();
  other.connectToRegion("us");
  REQUIRE(soon([&] { return connection.isOnline(); }));
  CHECK(Networking::IsFindFriendRoom(connection.room()->properties) == !isTeamWhole);
  CHECK(state() == InGame);
  CHECK(told == "");
}

TEST_CASE_FIXTURE(PartyGame, "a friend whose line breaks while their match fills keeps his place, which no bot takes") {
  auto& connection = service<Networking::RealtimeConnection>();
  leadIntoMatch();
  const int places = flow().StartedGameMode()->GetPlayersCount();
  other.disconnect();
  REQUIRE(slowly([&] { return !isFriendInMatch(); }));
  CHECK_FALSE(within(20, [&] { return !connection.isOnline() || connection.GetBotCount() + 2 > places; }));
  other.connectToRegion("us");
  // Once the match is full, the room holds a bot's name for each place, even for the players' places.
  CHECK(soon([&] {
    return isFriendInMatch() && connection.room()->properties.contains(Networking::RoomKey::botName(places - 1));
  }));
}

TEST_CASE_FIXTURE(PartyGame,
                  "whose line breaks while his match fills is back there, but keeps no place if he goes home") {
  PhoneLine phone(address);
  container().get<RelayAddress>().address = phone.address();
  auto& connection = service<Networking::RealtimeConnection>();
  std::string told;
  bus().GetEvent<Networking::TeamBattleFriendError>().Subscribe(module, [&](auto& error) { told += error.errorText; });
  bus().GetEvent<Networking::GameDisconnected>().Subscribe(module, [&](auto&) { told += "lost "; });
  leadIntoMatch();
  const std::string me = connection.client().userId;
  std::vector<bool> keptPlaces;  // for each time that the player left the room: whether the relay kept his place
  RealtimeClient stranger(relayAt(address));
  int64_t now = 0;
  const auto pumpStranger = [&] { stranger.pump(now += 20); };
  stranger.appVersion = other.appVersion;
  stranger.userId = stranger.nickName = "stranger";
  stranger.connectedToMaster.add([&] { stranger.joinRoom(connection.room()->name); });
  stranger.playerLeft.add([&](const RoomMember& player) {
    if (player.user == me) keptPlaces.push_back(stranger.room()->memberWithUser(me));
  });
  stranger.connectToRegion("us");
  REQUIRE(slowly([&] { return pumpStranger(), stranger.room(); }));

  phone.setBroken(true);
  REQUIRE(slowly([&] { return pumpStranger(), !connection.isOnline(); }));
  bool isFriendGone = false;
  SUBCASE("") {}
  SUBCASE("as his friend has done meanwhile") { isFriendGone = true; }
  if (isFriendGone) {
    other.leaveRoom();
    other.disconnect();
    REQUIRE(slowly([&] { return pumpStranger(), !stranger.room()->memberWithUser("friend"); }));
  }
  phone.setBroken(false);
  if (!isFriendGone) {
    REQUIRE(slowly([&] { return pumpStranger(), connection.isOnline(); }));
    CHECK(told == "");
    return;
  }
  REQUIRE(slowly([&] { return pumpStranger(), keptPlaces.size() == 2; }));
  CHECK(keptPlaces == std::vector{true, false});
  CHECK(told == Networking::TeamBattleFriendError::FRIEND_DISCONNECTED);
}

TEST_CASE_FIXTURE(PartyGame,
                  "whose game ends before their battle begins can join his friends as soon as they are home") {
  auto& player = service<Meta::PlayerManager>();
  const std::string token = registered("friend")->serverResult->token;
  await(player.GenerateTeamCodeAction());
  leadIntoMatch();
  other.leaveRoom();
  REQUIRE(soon([&] { return isHome() && !module->isProcessing(); }));
  CHECK(service<Networking::RealtimeConnection>().unfinishedBattle());  // it leads him to them if he closes the game
  module->headers.push_back([&] { return TextMap::Entry("token", token); });
  CHECK(send<Server::JoinTeamAction>(player.data.teamCode(), Server::Pings())->isSuccess());
}

TEST_CASE_FIXTURE(PartyGame, "whoever presses Play on a slow phone keeps her party, whose guests are gone before her") {
  auto& connection = service<Networking::RealtimeConnection>();
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return connection.isOnline(); }));
  other.userId = other.nickName = "friend";
  other.connectToRegion("us");
  REQUIRE(soon([&] { return other.isConnected(); }));
  other.joinRoom(connection.client().userId);
  REQUIRE(soon([&] { return other.room() && flow().GetTeamMate(0)->isOnline; }));
  // Finishes sending what the last frame began, such as a keep-alive message. Otherwise the start of the battle
  // would wait behind that until the leader's next frame.
  connection.client().pump(int64_t(engine::Time::unscaledNow() * 1000));
  (void)flow().StartSelectedGameMode();
  const auto hasStarted = [&] { return other.room()->properties.contains(Networking::PartyKey::GAME_START); };
  for (int i = 0; i < 1000 && !hasStarted(); i++, usleep(2000)) pumpOther();
  REQUIRE(hasStarted());
  other.leaveRoom();
  for (int i = 0; i < 1000 && other.room(); i++, usleep(2000)) pumpOther();
  engine->step(Networking::RealtimePartyBuilder::RETURN_TIMEOUT + 1);  // now the leader stops waiting for absent guests
  CHECK(flow().othersInParty() == 1);
  CHECK(soon([&] { return state() == InGame; }));
}

TEST_CASE_FIXTURE(PartyGame, "whoever comes when his party's battle has just been started isn't in the party") {
  auto& connection = service<Networking::RealtimeConnection>();
  SUBCASE("he himself knows") {
    auto join = flow().JoinTeamAsync(openParty(3, {{Networking::PartyKey::GAME_START, std::string("us")}}));
    REQUIRE(soon([&] { return join.isDone(); }));
    CHECK(state() == NoTeam);
    CHECK(flow().othersInParty() == 0);
  }
  SUBCASE("so do the others") {
    const std::string leader = service<Meta::PlayerManager>().data.playerId();
    const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
    Networking::Party party{.mates = {{.playerId = "friend", .inTeamIndex = 1}}};
    REQUIRE(connection.StartTeamBuilder(party, false, mode));
    REQUIRE(soon([&] { return connection.isOnline(); }));
    connection.partyBuilder()->letIn("late");
    other.userId = other.nickName = "friend";
    other.joinedLobby.add([&] { other.joinRoom(leader); });
    other.connectToRegion("us");
    RealtimeClient late(relayAt(address));
    int64_t now = 0;
    late.appVersion = other.appVersion;
    late.userId = late.nickName = "late";
    late.connectToRegion("us");
    // Waits until the leader's messages have arrived: the last of them gives the friend his seat.
    REQUIRE(soon([&] {
      late.pump(now += 20);
      const bool isSeated = other.room() && other.room()->properties.contains(Networking::PartyKey::seat("friend"));
      return isSeated && party.mates[0].isOnline && late.isConnected();
    }));
    // Finishes sending what the last frame began, such as a keep-alive message. Otherwise the start of the battle
    // would wait behind that until the leader's next frame.
    connection.client().pump(int64_t(engine::Time::unscaledNow() * 1000));
    connection.partyBuilder()->SetStartGame();
    bool isComing = false;
    // The leader's game runs no frame in this loop: it hears of `late` only in engine->step() below.
    for (int i = 0; i < 1000 && !late.room(); i++, usleep(20000)) {
      pumpOther();
      late.pump(now += 20);
      const bool isStarted = other.room()->properties.contains(Networking::PartyKey::GAME_START);
      if (isStarted && !std::exchange(isComing, true)) late.joinRoom(leader);
    }
    REQUIRE(late.room());
    engine->step(0.02);
    CHECK(party.mates.size() == 1);
    REQUIRE(soon([&] { return !connection.partyBuilder(); }));
  }
}

TEST_CASE_FIXTURE(PartyGame, "whoever is led into a battle on a map that isn't there stays at home") {
  auto join = flow().JoinTeamAsync(openParty(3));
  REQUIRE(soon([&] { return join.isDone(); }));
  other.setRoomProperties({{Networking::PartyKey::SELECTED_GAMEMODE, std::string("Teambattle")},
                           {Networking::PartyKey::SELECTED_MAP, std::string("MainScene")},
                           {Networking::PartyKey::GAME_START, std::string("us")}});
  CHECK(soon([&] { return state() == NoTeam; }));
  CHECK(isHome());
}
