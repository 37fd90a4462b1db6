#pragma once
// For tests: a player, his friend and a relay. The friend has no game, only a client of the relay: tests send for him
// what a game would send.

#include <unistd.h>

#include <chrono>

#include "framework/realtime/RelayAddress.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/match/hub/IMatchControl.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/networking/RoomProperties.h"
#include "game/requests/DebugRequests.h"
#include "playtests/journey/SlimGame.h"
#include "servers/database/Database.h"
#include "servers/relay/RelayServer.h"

struct PartyGame : SlimGame {
  std::optional<RelayServer> relay{std::in_place, RelayOptions{}};
  const std::string address = relay->address();
  RealtimeClient other{relayAt(address)};

  PartyGame() {
    container().get<RelayAddress>().address = address;
    other.appVersion = "p:" + engine::Device::get().appVersion;
    other.connectedToMaster.add([this] { other.joinLobby(lobby, false); });
    send<Server::DebugAddRewardServerAction>(Server::RewardType::ModeSlot, 1, "Group1");  // modes for teams
    await(service<Meta::PlayerManager>().RefreshPlayerDayaAsync());
    makeVeteran();
  }
  void makeVeteran() {  // else the game chooses his modes for him
    service<Meta::PlayerManager>().data.battleAnalytics().gameModsData["Deathmatch"].played = 10;
  }
  // The phone closes the game, and the player opens it again.
  void openAgain() {
    open(address);
    makeVeteran();
  }
  // Runs a frame, then lets the relay work: takePace() waits for the relay's thread, which a busy machine may hold up.
  void showPicture(double seconds) {
    engine->step(seconds);
    pumpOther();
    if (relay) (void)relay->takePace();
    usleep(1000);
  }
  template <class Condition> bool soon(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition()) {
      if (std::chrono::steady_clock::now() > end) return false;
      showPicture(0.02);
    }
    return true;
  }
  void startRelayAnew(RelayOptions options = {}) {
    relay.reset();
    options.port = std::stoi(address.substr(address.rfind(':') + 1));
    relay.emplace(options);
  }
  void pumpOther() { other.pump(m_Now += 20); }
  void comeNear() {  // else, on a busy machine, the relay seems too far away, and battles are against bots
    service<Networking::RealtimeConnection>().pingCache.FillByNetwork({{.code = "us", .ping = 1, .wasPinged = true}});
  }
  std::string codeOf(const std::string& token) {
    module->headers.push_back([&] { return TextMap::Entry("token", token); });
    const std::string code = send<Server::GenerateTeamCodeAction>()->serverResult->teamCode;
    module->headers.pop_back();
    return code;
  }
  const std::string players = engine::Device::get().dataFolder + "/players.db";
  // Registers the friend with this player id. Without this call, the server chooses an id for him.
  void nameFriend(const std::string& id, const std::string& name = "friend") {
    auto& account = container().get<IdentityClient>().instance(name);
    await(account.signInAnonymously());
    Database(players).run("INSERT INTO players VALUES (?, ?, 'no session yet of ' || ?, '{}')",
                          {id, account.user()->id, id});
  }
  std::string openParty(int places, const Properties& more = {}) {  // the friend opens a party; returns its code
    const auto known = registered("friend")->serverResult;
    const std::string leader = known->hashedId, code = codeOf(known->token);
    other.userId = other.nickName = leader;
    other.joinedLobby.add([this, leader, places, more] {
      Properties room = service<Networking::RealtimeConnection>().terms().fingerprints();
      room[Networking::PartyKey::seat(leader)] = int32_t(0);
      room[RoomProperty::MAX_PLAYERS] = int32_t(places);
      for (const auto& [key, value] : more) room[key] = value;
      other.createRoom(leader, room);
    });
    other.playerEntered.add([this](const RoomMember& player) {
      other.setRoomProperties({{Networking::PartyKey::seat(player.user), int32_t(1)}});
    });
    other.connectToRegion("us");
    return code;
  }
  // Brings the player back to the menu from a battle, before anybody else of his party is back.
  void returnWithout(const std::vector<Meta::DatabasePlayerInfo>& mates) {
    auto& player = service<Meta::PlayerManager>();
    auto& connection = service<Networking::RealtimeConnection>();
    const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
    Networking::UnfinishedBattle battle{player.data.playerId(),
                                        mode->modeName(),
                                        mode->pickedMapName,
                                        "us",
                                        "room",
                                        player.serverTime.currentTimeStamp() + 600,
                                        connection.terms().version()};
    for (const auto& mate : mates) battle.party[mate.inTeamIndex] = jsonText(mate);
    battle.inTeamIndex = 1;
    container().get<PersistenceModule>().Save(battle);
    await(player.RelogAsync());
    REQUIRE(soon([&] { return flow().othersInParty() == int(mates.size()); }));
    flow().ReportDisconnectAndEnterMenu();
    REQUIRE(soon([&] { return isHome() && !module->isProcessing(); }));
    // After giving up a battle, the game downloads the player's data anew. That is done here, before the count is set
    // below: a later download would overwrite it.
    await(player.RefreshPlayerDayaAsync());
    player.data.battleAnalytics().gameModsData["Deathmatch"].played = 10;
    comeNear();
    bus().Publish(Events::GameFlowEnterMenu{});
    REQUIRE(soon([&] { return connection.partyBuilder() && connection.client().isConnected(); }));
  }
  QV::Game::IMatchControl& seeLastTable() {
    folder.write("match/GameScene1.scene", MATCH_SCENE);
    (void)flow().StartGameMode(service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder"));
    REQUIRE(soon([&] {
      return engine->scenes.find("GameScene1") && service<Networking::RealtimeConnection>().isManagingConnection();
    }));
    auto& control = *engine->scenes.find("GameScene1")->all<QV::Game::IMatchControl>().front();
    control.EndGame(true);
    return control;
  }
  // The player opens a battle, and his friend finds it. Returns how many players it is for.
  int meetInBattle() {
    const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder");
    (void)flow().StartGameMode(mode);
    auto& connection = service<Networking::RealtimeConnection>();
    REQUIRE(soon([&] { return connection.isOnline(); }));
    other.userId = other.nickName = "friend";
    lobby = "single-Plunder";
    other.joinedLobby.add([this] { other.joinRandomRoom(""); });
    other.connectToRegion("us");
    REQUIRE(soon([&] { return other.room() && connection.client().room()->members.size() == 2; }));
    return mode->GetPlayersCount();
  }
  // The friend joins the room in which the player's team gathers. This completes the team, which leaves for its
  // battle.
  void completeTeam() {
    auto& connection = service<Networking::RealtimeConnection>();
    other.connectToRegion("us");
    REQUIRE(soon([&] { return connection.isOnline(); }));
    other.joinRoom(connection.room()->name);
    REQUIRE(soon([&] { return other.room(); }));
    other.setPlayerProperties({{Networking::PlayerKey::INTEAM_INDEX, int32_t(1)},
                               {Networking::PlayerKey::TEAM_LEADER_ID, connection.client().userId}});
    REQUIRE(soon([&] { return !connection.isOnline(); }));
  }
  // Brings the player and his friend into a team battle that is still filling. If a player's connection breaks there,
  // the relay keeps his place for a minute, which is longer than usual.
  void leadIntoMatch() {
    auto& connection = service<Networking::RealtimeConnection>();
    (void)flow().OnPlayerAcceptJoinCode("friend");
    REQUIRE(soon([&] { return connection.isOnline(); }));
    (void)flow().StartSelectedGameMode();
    REQUIRE(soon([&] {
      return connection.isManagingConnection() && !connection.partyBuilder() && connection.client().isConnected();
    }));
    lobby = "team-" + flow().StartedGameMode()->modeName();
    other.userId = other.nickName = "friend";
    completeTeam();
    REQUIRE(soon([&] { return connection.isOnline(); }));
    other.joinedLobby.add([this, match = connection.room()->name] { other.joinRoom(match); });
    other.leaveRoom();
    REQUIRE(slowly([&] { return isFriendInMatch(); }));
    REQUIRE(valueOf<int32_t>(connection.room()->properties, RoomProperty::PLAYER_TTL).value_or(0) > 0);
    connection.client().setRoomProperties({{RoomProperty::PLAYER_TTL, int32_t(60000)}});
  }
  bool isFriendInMatch() {
    const RealtimeRoom* room = service<Networking::RealtimeConnection>().room();
    const RoomMember* his = room ? room->memberWithUser("friend") : nullptr;
    return his && his->isPresent;
  }
  // Waits, but lets game time pass no faster than real time, as a connection needs real time.
  template <class Condition> bool slowly(Condition condition) {
    for (int pictures = 0; !condition(); pictures++) {
      if (pictures == 10000) return false;
      showPicture(0.001);
    }
    return true;
  }
  // Waits for so many seconds of game time, which pass a hundred times as fast as real time. A relay that takes a tenth
  // of a real second to answer therefore seems silent for ten seconds, and the connection counts as broken.
  template <class Condition> bool within(int seconds, Condition condition) {
    for (double left = seconds; !condition(); left -= picture) {
      if (left < picture / 2) return false;
      showPicture(picture);
    }
    return true;
  }
  void pass(int seconds) {
    (void)within(seconds, [] { return false; });
  }
  double picture = 0.1;  // seconds of game time in each frame of `within`
  Events::TeamCreatingState state() { return flow().teamState(); }
  std::string lobby = "teamCreateLobby";

 private:
  int64_t m_Now = 0;  // milliseconds
};
using enum Events::TeamCreatingState;
