// Battles over the relay: how players who don't know each other gather there, alone or as teams, and when they begin.
#include <doctest/doctest.h>

#include "engine/core/Time.h"
#include "framework/modules/SceneEvents.h"
#include "game/flow/events/MatchEvents.h"
#include "game/heroes/PlayerLegend.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/match/networking/MatchSeats.h"
#include "game/match/networking/RealtimeTeamBattle.h"
#include "lockstep/session/Session.h"
#include "playtests/journey/PartyGame.h"
#include "playtests/journey/PhoneLine.h"

TEST_CASE_FIXTURE(
    PartyGame,
    "a stranger's room says who its boss is, but can neither throw the player out nor hold him nor invent bots") {
  using Networking::RoomKey;
  auto& connection = service<Networking::RealtimeConnection>();
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder");
  other.userId = other.nickName = "stranger";
  lobby = "single-Plunder";
  comeNear();
  bool isThere = false;
  other.joinedLobby.add([&] { isThere = true; });
  other.connectToRegion("us");
  REQUIRE(soon([&] { return isThere; }));

  (void)flow().StartGameMode(mode);
  Properties room = connection.terms().CreateGameProperties(*mode);
  room[RoomKey::HERO_LEVEL] = int32_t(connection.terms().heroLevelForMatchmaking());
  room[RoomKey::MM_DIFFICULTY] = int32_t(connection.terms().mmDifficulty(*mode));
  room[RoomKey::BOT_COUNT] = int32_t(1000);
  int places = mode->GetPlayersCount(), extension = 20;
  SUBCASE("that fills slowly") {}
  SUBCASE("that claims to fill") { places = 250, extension = 0; }
  room[RoomProperty::MAX_PLAYERS] = uint8_t(places);
  Networking::setHeroBoss(room, {PlayerAbility::RotatingAxe, 2});
  std::vector<std::string> listed;
  for (const auto& [key, value] : room)
    if (key.starts_with("C")) listed.push_back(key);
  other.createRoom("", room, listed);
  REQUIRE(soon([&] { return other.room() && other.room()->members.size() == 2; }));
  REQUIRE(soon([&] { return connection.isOnline(); }));
  CHECK(connection.GetBotCount() == 0);
  CHECK(connection.GetHeroBossHero(false).ability == PlayerAbility::RotatingAxe);
  CHECK(connection.GetHeroBossHero(true).ability != PlayerAbility::RotatingAxe);
  CHECK(connection.GetHeroBossHero(true).ability == service<Meta::HeroOfTheWeekManager>().hero()->ability());

  bool hasLeft = false;
  connection.client().leftRoom.add(module, [&] { hasLeft = true; });
  other.raiseEvent(Networking::RealtimeEventCodes::KickYouCode, {}, Receivers::Others);
  for (int i = 0; i < 2; i++) {  // once these changes arrive, the event sent before them has arrived, too
    other.setRoomProperties({{"later", int32_t(i)}});
    REQUIRE(soon([&] {
      return connection.isOnline() && valueOf<int32_t>(connection.client().room()->properties, "later") == i;
    }));
  }
  CHECK(!hasLeft);

  const double since = engine::Time::unscaledNow();  // the player waits from here on for a battle that never begins
  const auto hasGivenUp = [&] { return !connection.isOnline(); };
  REQUIRE(!within(20, hasGivenUp));
  // Imitates a bot that takes a place: the room is for one player fewer then.
  other.setRoomProperties({{RoomProperty::MAX_PLAYERS, uint8_t(places - 1)}});
  REQUIRE(within(140, hasGivenUp));
  CHECK(engine::Time::unscaledNow() - since == doctest::Approx(extension + 128).epsilon(0.02));
  CHECK(soon([&] { return isHome(); }));
}

TEST_CASE_FIXTURE(PartyGame, "whoever waits for others sees everybody who has come until the battle begins") {
  auto& connection = service<Networking::RealtimeConnection>();
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder");
  const int places = mode->GetPlayersCount();
  comeNear();
  std::vector<int> seen;
  connection.PlayersChanged.add(module, [&] { seen.push_back(int(connection.GetConnectedPlayerList().size())); });
  (void)flow().StartGameMode(mode);
  auto isComplete = [&] {
    return connection.isOnline() && connection.room()->properties.contains(Networking::RoomKey::botName(places - 1));
  };
  REQUIRE(soon([&] { return connection.isOnline(); }));
  REQUIRE(within(60, isComplete));
  for (int i = 0; i < 5; i++) engine->step(0.02);
  CHECK(std::ranges::is_sorted(seen));
  CHECK(seen.back() == places);
}

TEST_CASE_FIXTURE(PartyGame, "bots come as slowly as their mode says") {
  auto& connection = service<Networking::RealtimeConnection>();
  const auto mode =
      std::make_shared<GameModeSetting>(*service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder"));
  mode->config.EnemySlowTime = mode->config.EnemyFastTime = {90, 90};
  comeNear();
  (void)flow().StartGameMode(mode);
  REQUIRE(soon([&] { return connection.isOnline(); }));
  const int bots = connection.GetBotCount();
  pass(5);
  CHECK(connection.GetBotCount() == bots);
}

TEST_CASE_FIXTURE(PartyGame, "a battle waits 30 seconds for whoever doesn't get ready, and begins without him") {
  using Networking::RoomKey;
  auto& connection = service<Networking::RealtimeConnection>();
  double beganAt = 0;
  bus().GetEvent<Events::EveryoneIsReadyToStartGame>().Subscribe(module,
                                                                 [&](auto&) { beganAt = engine::Time::unscaledNow(); });
  const int players = meetInBattle();
  REQUIRE(within(60, [&] { return connection.room()->properties.contains(RoomKey::botName(players - 1)); }));
  const double readyAt = engine::Time::unscaledNow();
  bus().Publish(Events::AllResourcesLoaded{});
  REQUIRE(within(60, [&] { return beganAt > 0; }));
  CHECK(beganAt - readyAt == doctest::Approx(30).epsilon(0.05));
  CHECK(other.room());  // he may still join the battle
}

TEST_CASE_FIXTURE(PartyGame, "a battle waits five seconds for whoever loses his line just before it") {
  using Networking::RoomKey;
  auto& connection = service<Networking::RealtimeConnection>();
  const int players = meetInBattle();
  // Once all places are taken, the relay keeps the place of a player whose connection breaks.
  REQUIRE(within(60, [&] { return other.room()->properties.contains(RoomKey::botName(players - 1)); }));
  other.disconnect();
  REQUIRE(soon([&] { return Networking::presentIn(*connection.room()).size() == 1; }));
  const double leftAt = engine::Time::unscaledNow();
  bus().Publish(Events::AllResourcesLoaded{});
  REQUIRE(within(20, [&] { return connection.room()->properties.contains(RoomKey::START); }));
  CHECK(engine::Time::unscaledNow() - leftAt == doctest::Approx(5).epsilon(0.1));
}

TEST_CASE_FIXTURE(PartyGame, "whose phone changes networks just before a battle is in it all the same") {
  using Networking::RoomKey;
  PhoneLine phone(address);
  container().get<RelayAddress>().address = phone.address();
  auto& connection = service<Networking::RealtimeConnection>();
  std::string told;
  bus().GetEvent<Networking::ConnectionFailed>().Subscribe(module, [&](auto&) { told += "failed "; });
  bus().GetEvent<Networking::NoGameToReconnect>().Subscribe(module, [&](auto&) { told += "over "; });
  bus().GetEvent<Networking::GameDisconnected>().Subscribe(module, [&](auto&) { told += "lost "; });
  bus().GetEvent<Events::EveryoneIsReadyToStartGame>().Subscribe(
      module, [&](const auto& start) { told += start.isReconnect ? "back " : "begun "; });
  const int players = meetInBattle();
  REQUIRE(within(60, [&] { return connection.room()->properties.contains(RoomKey::botName(players - 1)); }));
  bus().Publish(Events::AllResourcesLoaded{});
  const auto isReady = [](const Properties& his) {
    return valueOf<bool>(his, Networking::PlayerKey::SCENE_PREPARED).value_or(false);
  };
  REQUIRE(soon([&] { return isReady(connection.ownProperties()); }));
  const std::string me = service<Meta::PlayerManager>().data.playerId();
  const auto isKnown = [&] { return isReady(other.room()->memberWithUser(me)->properties); };
  // Serves the connections, without a frame of the game, until the friend knows that the player is ready.
  for (int i = 0; i < 5000 && !isKnown(); i++, usleep(1000)) {
    connection.client().pump(int64_t(engine::Time::unscaledNow() * 1000));
    phone.carryAll();
    pumpOther();
  }
  REQUIRE(isKnown());
  bool isForGood = false;
  SUBCASE("") {}
  SUBCASE("unless he finds no other one") { isForGood = true; }
  int attempts = 0;
  connection.client().disconnected.add([&](auto) { attempts++; });
  phone.setBroken(true);
  REQUIRE(slowly([&] { return !connection.isOnline(); }));
  pass(1);
  phone.setBroken(isForGood);
  REQUIRE(slowly([&] { return connection.room() || !told.empty(); }));
  CHECK(attempts <= 30);                              // the game doesn't try again in each frame
  other.setRoomProperties({{RoomKey::START, true}});  // his friend, who leads the room now, begins the battle
  REQUIRE(soon([&] { return !told.empty(); }));
  CHECK(told == (isForGood ? "lost " : "begun "));
}

TEST_CASE_FIXTURE(PartyGame, "whoever leads a battle and isn't ready when it begins leaves it to the others") {
  auto& connection = service<Networking::RealtimeConnection>();
  meetInBattle();
  REQUIRE(within(120, [&] { return other.room()->properties.contains(Networking::RoomKey::START); }));
  const double beganAt = engine::Time::unscaledNow();
  REQUIRE(within(20, [&] { return !connection.isOnline(); }));
  CHECK(engine::Time::unscaledNow() - beganAt == doctest::Approx(10).epsilon(0.1));
  CHECK(soon([&] { return isHome(); }));
  CHECK(soon([&] { return other.room()->isMaster(); }));
}

// It comes before the tests that play a match: from there, the game would have a frame of its own.
TEST_CASE_FIXTURE(PartyGame, "whoever is back before his friends can play asks them until they can, but not for ever") {
  folder.write("match/GameScene1.scene", MATCH_SCENE);
  int asked = 0;
  bool isOver = false;
  other.eventReceived.add([&](const relay::Raised& event) {
    asked += event.code == Networking::RealtimeEventCodes::AskForState;
    other.raiseEvent(Networking::RealtimeEventCodes::SendState, {}, Receivers::Others, {event.from});  // he can't yet
  });
  bus().GetEvent<Networking::NoGameToReconnect>().Subscribe(module, [&](auto&) { isOver = true; });
  meetInBattle();
  REQUIRE(soon([&] { return engine->scenes.find("GameScene1"); }));
  bus().Publish(Events::EveryoneIsReadyToStartGame{true});
  pass(25);
  CHECK(asked > 5);
  CHECK_FALSE(isOver);
  CHECK(within(20, [&] { return isOver; }));
}

TEST_CASE_FIXTURE(PartyGame, "whose line breaks again while he waits for his friends doesn't read that all is over") {
  folder.write("match/GameScene1.scene", MATCH_SCENE);
  PhoneLine phone(address);
  container().get<RelayAddress>().address = phone.address();
  other.eventReceived.add([&](const relay::Raised& event) {
    other.raiseEvent(Networking::RealtimeEventCodes::SendState, {}, Receivers::Others, {event.from});  // he can't yet
  });
  bool isOver = false;
  bus().GetEvent<Networking::NoGameToReconnect>().Subscribe(module, [&](auto&) { isOver = true; });
  meetInBattle();
  REQUIRE(soon([&] { return engine->scenes.find("GameScene1"); }));
  bus().Publish(Events::EveryoneIsReadyToStartGame{true});
  pass(5);
  phone.setBroken(true);
  pass(10);
  CHECK_FALSE(isOver);
}

TEST_CASE_FIXTURE(PartyGame, "whose line breaks while he fights alone with bots goes on from the last frame he saw") {
  auto& connection = service<Networking::RealtimeConnection>();
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder");
  startRelayAnew({.speed = 10});
  comeNear();
  folder.write("match/GameScene1.scene", MATCH_SCENE);
  bus().GetEvent<SceneInitializedEvent>().Subscribe(module, [&](const SceneInitializedEvent& scene) {
    if (scene.sceneName == mode->levelName()) bus().Publish(Events::AllResourcesLoaded{});
  });
  const auto isPlaying = [] {
    const Session* session = Session::Default();
    return session && session->hasFrames() && !session->isCatchingUp() && session->verified().Number > 400;
  };
  (void)flow().StartGameMode(mode);
  REQUIRE(within(120, isPlaying));

  RealtimeClient tablet(relayAt(address));  // signed in as the player, it takes his place on the relay
  tablet.appVersion = connection.client().appVersion;
  tablet.userId = connection.client().userId;
  tablet.ticket = connection.client().ticket;
  tablet.connectToRegion("us");
  int64_t now = 0;
  REQUIRE(within(20, [&] { return tablet.pump(now += 20), !connection.isOnline(); }));
  tablet.disconnect();
  tablet.pump(now += 20);
  flow().EndGame();  // as the match itself does when it ends
  REQUIRE(soon([&] { return !engine->scenes.find("GameScene1"); }));
  flow().TryReconnectToGame();
  CHECK(within(30, [&] { return isPlaying() && Session::Default()->initialTick() > 400; }));

  REQUIRE(connection.unfinishedBattle());
  openAgain();
  CHECK(soon([&] { return isHome(); }));  // nobody is left who could tell him how the match stands: he isn't asked
}

TEST_CASE_FIXTURE(PartyGame, "whose game is closed in a battle isn't asked whether he returns if only bots are left") {
  auto& connection = service<Networking::RealtimeConnection>();
  int asked = 0;
  bus().GetEvent<Networking::GameDisconnected>().Subscribe(module, [&](auto&) { asked++; });
  bool leaves = true, returns = false;  // the only other person in the battle
  int keepsSeat = 0;                    // milliseconds
  SUBCASE("somebody is there") { leaves = false; }
  SUBCASE("he has left") {}
  SUBCASE("his line broke") { keepsSeat = 60000; }
  SUBCASE("he has left, and is back") { returns = true; }
  meetInBattle();
  connection.client().setRoomProperties({{RoomProperty::PLAYER_TTL, int32_t(keepsSeat)}});
  connection.StartGame(false);
  connection.FullRegisteredForGame();
  if (leaves) {
    other.disconnect();
    REQUIRE(soon([&] { return !isFriendInMatch(); }));
  }
  if (returns) {
    other.connectToRegion("us");
    REQUIRE(soon([&] { return isFriendInMatch(); }));
  }
  await(service<Meta::PlayerManager>().RelogAsync());  // logs the player in again, as a restart of the program would
  REQUIRE(soon([&] { return asked > 0 || isHome(); }));
  CHECK(asked == (leaves && !returns ? 0 : 1));
}

TEST_CASE_FIXTURE(PartyGame, "whose line breaks as his match ends reads nothing, and goes home from its end screen") {
  auto& connection = service<Networking::RealtimeConnection>();
  int lost = 0;
  bus().GetEvent<Networking::GameDisconnected>().Subscribe(module, [&](auto&) { lost++; });
  meetInBattle();
  connection.StartGame(false);
  connection.FullRegisteredForGame();
  flow().setKeepInGameAfterDisconnect(true);
  relay.reset();
  REQUIRE(soon([&] { return !connection.isManagingConnection(); }));
  CHECK(flow().isInGameState());
  CHECK(lost == 0);
  flow().setKeepInGameAfterDisconnect(false);
  flow().EndGame();
  CHECK(soon([&] { return isHome(); }));
}

TEST_CASE_FIXTURE(PartyGame, "whoever is led home while the regions are measured meets nobody") {
  auto& connection = service<Networking::RealtimeConnection>();
  (void)flow().StartGameMode(service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder"));
  REQUIRE(soon([&] { return connection.isPingInProgress(); }));
  flow().EnterMenu();
  REQUIRE(soon([&] { return isHome() && !connection.isPingInProgress(); }));
  for (int i = 0; i < 5; i++) engine->step(0.02);
  CHECK(!connection.isManagingConnection());
}

TEST_CASE_FIXTURE(PartyGame, "a farther region that is gone, or a relay that dies, keeps nobody from his next battle") {
  auto& connection = service<Networking::RealtimeConnection>();
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder");
  int failures = 0, lost = 0;
  bus().GetEvent<Networking::ConnectionFailed>().Subscribe(module, [&](auto&) { failures++; });
  bus().GetEvent<Networking::GameDisconnected>().Subscribe(module, [&](auto&) { failures++, lost++; });
  connection.pingCache.FillByNetwork(
      {{.code = "us", .ping = 1, .wasPinged = true}, {.code = "eu", .ping = 2, .wasPinged = true}});
  SUBCASE("") {}
  SUBCASE("the nearest one is gone, too") {
    connection.client().disconnected.add([&](auto) { relay.reset(); });
    (void)flow().StartGameMode(mode);
    REQUIRE(soon([&] { return failures == 1; }));
    CHECK(lost == 0);  // there was no battle yet
    return;
  }
  (void)flow().StartGameMode(mode);
  REQUIRE(soon([&] { return connection.isOnline(); }));
  CHECK(connection.GetRegion() == "us");
  CHECK(!connection.pingCache.pings.contains("eu"));
  CHECK(failures == 0);

  relay.reset();
  REQUIRE(soon([&] { return !connection.isOnline(); }));
  REQUIRE(soon([&] { return connection.isManagingConnection() && connection.GetBotCount() > 0; }));
  CHECK(failures == 0);
}

namespace {
// For tests that run a RealtimeTeamBattle of their own on the game's `connection`. The game itself doesn't use it
// meanwhile: it is in a battle against bots, without a relay.
struct TeamGame : PartyGame {
  Networking::RealtimeConnection& connection = service<Networking::RealtimeConnection>();
  const std::shared_ptr<const GameModeSetting> mode =
      service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
  const std::string me = service<Meta::PlayerManager>().data.playerId();

  TeamGame() {
    container().get<RelayAddress>().address.clear();
    (void)flow().StartGameMode(mode);
    REQUIRE(soon([&] { return connection.isManagingConnection(); }));
    container().get<RelayAddress>().address = address;
    lobby = "team-Teambattle";
    other.userId = other.nickName = "stranger";
  }
  // When the stranger comes into the lobby, he opens a room that suits the player.
  void prepareRoom(bool isGathering, int places) {
    Properties room = connection.terms().CreateGameProperties(*mode);
    room[Networking::RoomKey::FIND_FRIEND_ROOM] = int32_t(isGathering);
    room[Networking::RoomKey::HERO_LEVEL] = int32_t(connection.terms().heroLevelForMatchmaking());
    room[Networking::RoomKey::MM_DIFFICULTY] = int32_t(connection.terms().mmDifficulty(*mode));
    room[RoomProperty::MAX_PLAYERS] = uint8_t(places);
    std::vector<std::string> listed;
    for (const auto& [key, value] : room)
      if (key.starts_with("C")) listed.push_back(key);
    other.setPlayerProperties(
        {{Networking::PlayerKey::INTEAM_INDEX, int32_t(0)}, {Networking::PlayerKey::TEAM_LEADER_ID, other.userId}});
    other.joinedLobby.add([this, room, listed] { other.createRoom("", room, listed); });
  }
  void openRoom(bool isGathering, int places) {
    prepareRoom(isGathering, places);
    other.connectToRegion("us");
    REQUIRE(soon([&] { return other.room(); }));
  }
  template <class Condition> void gather(Networking::RealtimeTeamBattle& battle, Condition isReached) {
    for (int i = 0; i < 3000 && !isReached(); i++, usleep(2000)) {
      engine->step(0.1);
      battle.DoUpdate(Networking::ConnectGameStatus::startConnecting);
      pumpOther();
      (void)relay->takePace();
    }
    REQUIRE(isReached());
  }
  bool isComplete() {
    return connection.isOnline() && valueOf<bool>(connection.room()->properties, RoomProperty::IS_VISIBLE) == false;
  }
};
}  // namespace

TEST_CASE_FIXTURE(TeamGame, "a party stays together when it goes into the match with a stranger who leads its team") {
  bool isTorn = false;
  bus().GetEvent<Networking::TeamBattleFriendError>().Subscribe(module, [&](auto&) { isTorn = true; });
  openRoom(true, mode->config.TeamSize);
  RealtimeClient mate(relayAt(address));
  int64_t now = 0;
  auto pumpMate = [&] { mate.pump(now += 20); };
  mate.appVersion = other.appVersion;
  mate.userId = mate.nickName = "friend";
  mate.connectedToMaster.add([&] { mate.joinLobby(lobby, true); });
  mate.friendListUpdated.add([&](const auto& found) {
    if (!mate.room() && !found[0].room.empty()) mate.joinRoom(found[0].room);
  });
  mate.playerLeft.add([&](const RoomMember& player) {
    if (player.user == "stranger") mate.leaveRoom();
  });
  mate.connectToRegion("us");
  REQUIRE(soon([&] {
    pumpMate();
    return mate.isConnected();
  }));

  Networking::RealtimeTeamBattle battle(connection, connection.client(), mode,
                                        {{.playerId = "friend", .inTeamIndex = 1}}, 0);
  battle.Connect("us");
  REQUIRE(soon([&] {
    battle.DoUpdate(Networking::ConnectGameStatus::startConnecting);
    if (connection.isOnline() && !mate.room()) mate.findFriends({me});
    pumpMate();
    return other.room()->members.size() == 3;
  }));
  other.setPlayerProperties(
      {{Networking::PlayerKey::teammate(1), std::string("friend")}, {Networking::PlayerKey::teammate(2), me}});
  for (int i = 0; i < 5; i++) soon([&, i = 0]() mutable { return pumpMate(), i++ > 2; });
  other.leaveRoom();
  // The friend follows the stranger out of the room, before the player's game runs its next frame.
  for (int i = 0; i < 20; i++, usleep(2000)) {
    pumpOther();
    pumpMate();
  }
  REQUIRE(soon([&] { return !connection.isOnline(); }));
  for (int i = 0; i < 10; i++) engine->step(0.02);
  CHECK(battle.IsRunning());
  CHECK(!isTorn);
}

TEST_CASE_FIXTURE(TeamGame,
                  "whoever searches at the same moment as a stranger is in his team, but never without a leader") {
  bool hasLeader = true;
  SUBCASE("the stranger leads it") {}
  SUBCASE("its leader has just left, as the stranger will, too") { hasLeader = false; }
  prepareRoom(true, mode->config.TeamSize);
  if (!hasLeader) other.setPlayerProperties({{Networking::PlayerKey::TEAM_LEADER_ID, Nothing{}}});
  // The stranger opens his room when the player has heard that no room fits, and before the player opens one.
  connection.client().joinRandomFailed.add([&, isOpen = false](auto) mutable {
    if (std::exchange(isOpen, true)) return;
    other.connectToRegion("us");
    for (int i = 0; i < 1000 && !other.room(); i++, usleep(2000)) pumpOther();
  });
  Networking::RealtimeTeamBattle battle(connection, connection.client(), mode, {}, 0);
  battle.Connect("us");
  gather(battle, [&] { return other.room() && other.room()->members.size() == 2; });
  const auto leader = [&] {
    return valueOf<std::string>(connection.ownProperties(), Networking::PlayerKey::TEAM_LEADER_ID).value_or("");
  };
  if (hasLeader) {
    other.setPlayerProperties({{Networking::PlayerKey::teammate(1), me}});
    return gather(battle, [&] { return leader() == "stranger"; });
  }
  gather(battle, [&] { return other.room()->members.size() == 1; });
  other.disconnect();
  gather(battle, [&] { return leader() == me; });
}

TEST_CASE_FIXTURE(TeamGame, "whose line is slow just as his team goes on to its match gets there all the same") {
  Networking::RealtimeTeamBattle battle(connection, connection.client(), mode, {}, 0);
  // When the player leaves his team's room, ten seconds pass without a message: each update counts as 0.1 seconds.
  connection.client().leftRoom.add([&] {
    for (int i = 0; i < 100; i++) battle.DoUpdate(Networking::ConnectGameStatus::startConnecting);
  });
  battle.Connect("us");
  gather(battle, [&] { return connection.isOnline() && !battle.isSearchingForTeam(); });
}

TEST_CASE_FIXTURE(TeamGame, "whose leader's line breaks as he follows her into their team's room finds her next one") {
  // How often the player has found the leader's room. Every second time, the leader (`other`) leaves before the player
  // joins.
  int rooms = 0;
  connection.client().friendListUpdated.add([&](const auto& found) {
    if (found[0].room.empty() || rooms++ % 2) return;
    other.leaveRoom();
    for (int i = 0; i < 1000 && other.room(); i++, usleep(2000)) pumpOther();
  });
  openRoom(true, mode->config.TeamSize);
  Networking::RealtimeTeamBattle battle(connection, connection.client(), mode,
                                        {{.playerId = "stranger", .inTeamIndex = 0}}, 1);
  battle.Connect("us");
  gather(battle, [&] { return connection.isOnline(); });
  const std::string former = connection.room()->name;
  // Imitates a leader whose connection broke before the player joined her room: the relay notices that only now, and
  // removes her from the room. She hasn't given the player a place yet.
  other.leaveRoom();
  gather(battle, [&] { return connection.isOnline() && connection.room()->name != former; });
  CHECK(battle.IsRunning());
  CHECK(rooms == 4);
}

TEST_CASE_FIXTURE(TeamGame, "whose leader goes home without having been in the match goes home, too") {
  std::string told, third = "friend";
  SUBCASE("as a friend's line broke in their team's room") {}
  SUBCASE("while he looks for her in the lobby") {
    third = "1:0-0+1#0t0p0_nobody-bot";
    // The leader (`other`) connects twice: at the start, and after leaving the team's room. She opens her party's room
    // after the second time. At the first, the player isn't online yet.
    other.connectedToMaster.add([&] {
      if (connection.isOnline()) other.createRoom(other.userId, {{RoomProperty::GUESTS, std::vector{me}}});
    });
  }
  bus().GetEvent<Networking::TeamBattleFriendError>().Subscribe(module, [&](auto& error) { told = error.errorText; });
  openRoom(true, mode->config.TeamSize);
  Networking::RealtimeTeamBattle battle(connection, connection.client(), mode,
                                        {{.playerId = "stranger"}, {.playerId = "friend", .inTeamIndex = 2}}, 1);
  battle.Connect("us");
  gather(battle, [&] { return connection.isOnline(); });
  other.setPlayerProperties({{Networking::PlayerKey::teammate(1), me}, {Networking::PlayerKey::teammate(2), third}});
  gather(battle, [&] { return connection.room()->local().properties.contains(Networking::PlayerKey::INTEAM_INDEX); });
  other.leaveRoom();
  for (int i = 0; i < 1000 && other.room(); i++, usleep(2000)) pumpOther();
  gather(battle, [&] { return !told.empty(); });
  CHECK(told == Networking::TeamBattleFriendError::FRIEND_DISCONNECTED);
}

TEST_CASE_FIXTURE(TeamGame, "whoever came while the master's game stood still gets a team from the next master") {
  openRoom(false, mode->GetPlayersCount());
  other.setRoomProperties(
      {{Networking::RoomKey::team("stranger"), uint8_t(100)}, {Networking::RoomKey::TEAM_LAST_USED_ID, uint8_t(100)}});
  Networking::RealtimeTeamBattle battle(connection, connection.client(), mode, {}, 0);
  battle.Connect("us");
  auto isInMatch = [&] { return connection.isOnline() && connection.room()->memberWithUser("stranger"); };
  gather(battle, isInMatch);
  CHECK(!connection.room()->properties.contains(Networking::RoomKey::team(me)));
  other.disconnect();
  gather(battle, [&] { return isComplete(); });
}

TEST_CASE_FIXTURE(TeamGame,
                  "half a bot and a wrong clock that a stranger has left behind keep no match from its start") {
  openRoom(false, mode->GetPlayersCount());
  other.setRoomProperties({{Networking::RoomKey::BOT_ADD_TIME, 1e10},
                           {Networking::RoomKey::BOT_ADD_TYPE, int32_t(-1)},
                           {Networking::RoomKey::BOT_COUNT, int32_t(2)},
                           {Networking::RoomKey::botId(0), std::string("1:0-0+1#0t0p0_nobody-bot")},
                           {Networking::RoomKey::botId(1), std::string("1:0-0+1#0t0p0_nobody")}});
  Networking::RealtimeTeamBattle battle(connection, connection.client(), mode, {}, 0);
  battle.Connect("us");
  gather(battle, [&] { return connection.isOnline() && connection.room()->memberWithUser("stranger"); });
  other.disconnect();
  gather(battle, [&] { return isComplete(); });
}
