// The way from the first scene to the menu, into battles and back, with slim scenes in place of the windows.
#include <doctest/doctest.h>
#include <unistd.h>

#include <atomic>
#include <chrono>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Time.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/gui/GenericDialog.h"
#include "framework/modules/SceneEvents.h"
#include "framework/realtime/RelayAddress.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/AnalyticsEvent.h"
#include "game/flow/events/BattleEndRecords.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/gameflow/ISystemMenu.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/heroes/PlayerLegend.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/hub/IMatchControl.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/MatchSeats.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/networking/RealtimePartyBuilder.h"
#include "game/match/networking/RealtimeTeamBattle.h"
#include "game/match/networking/RoomProperties.h"
#include "game/progression/SeasonManager.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/PlayerDataRequest.h"
#include "game/social/FriendsManager.h"
#include "outside/database/Database.h"
#include "outside/gameserver/TableVariants.h"
#include "outside/journey/PhoneLine.h"
#include "outside/journey/RealClient.h"
#include "outside/relay/RelayServer.h"
#include "simulation/enums/BattleEffect.h"

using namespace Corvane::Core;
using namespace QV;

namespace {
struct Game : RealClient {
  explicit Game(const char* variant = "base") {  // of the tables
    std::filesystem::copy("content", folder.path,
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
    for (const char* scene : {"game/scenes/MainSystemMenu", "game/scenes/MainMenu", "match/GameScene1"})
      folder.write(std::string(scene) + ".scene", "Root Scene + SceneInstaller\n");
    for (const auto& map : std::filesystem::directory_iterator(folder.path / "maps"))
      if (map.path().extension() == ".scene")
        folder.write("maps/" + map.path().filename().string(), "Root Scene + SceneInstaller\n");
    leaveOut("MenuSoundsManager", "game/scenes/game-services.template");
    leaveOut("MenuTutorialsManager", "game/scenes/game-services.template");
    leaveOut("TutorialSetter", "game/scenes/MainScene.scene");
    std::filesystem::remove(folder.path / "game/scenes/FtueScene.scene");
    std::string project = folder.read("Project.template") + "    Relay RelayAddress\n";
    project.insert(project.find("  Configs"),
                   "    Purse LocalStore\n    Reports AnalyticsSites\n    Payments IAPModule\n    Notices "
                   "DesktopNotificationService\n    Log LogModule\n "
                   "   Counters FPSModule\n      Data\n        "
                   "Frames FPSCounter\n");
    folder.write("Project.template", project);
    own.reset();
    next = {.variant = variant, .veterans = true};
    startClient();
    module->headers.resize(module->headers.size() - 2);          // the test's own
    module->enviroment->timeOuts = ServerEnviroment().timeOuts;  // on a busy machine the first record takes its time
    bus().GetEvent<Events::AppStarted>().Subscribe(module, [this](auto&) { opened++; });
    (void)engine->scenes.load("Start", engine::Scenes::Load::Alone);
    REQUIRE(waitFor([&] { return opened == 1; }));
  }
  void leaveOut(const std::string& service, const std::string& file) {
    std::string text = folder.read(file);
    folder.write(file, text.erase(text.find(service), service.size()));
  }
  EventAggregator& bus() { return container().get<EventAggregator>(); }
  template <class T> T& service() { return *engine->scenes.find("MainScene")->all<T>().front(); }
  GameFlowManager& flow() { return service<GameFlowManager>(); }
  std::string scenes() {
    std::string names;
    for (engine::Scene* scene : engine->scenes.all())
      if (!scene->name().empty()) names += scene->name() + " ";
    return names;
  }
  bool isHome() { return !flow().isInGameState() && engine->scenes.find("MainMenu"); }

  int opened = 0;
};

// It takes some pictures until it hides what is below.
struct Cover : engine::Referable, ISystemMenu {
  void ShowLoading() override { pictures = 3; }
  void HideLoading() override {}
  void showBackdrop() override {}
  bool isLoadingBussy() const override { return isHeld || pictures-- > 0; }
  bool isgenericDialogShowed() const override { return false; }
  mutable int pictures = 0;
  bool isHeld = false;
};

struct BrokenService : GameManager {
  engine::Task<> InitAsync() override {
    co_await engine::nextFrame();
    throw std::runtime_error("a number can't be read");
  }
};
COMPONENT(BrokenService)

constexpr const char* MATCH_SCENE =  // that shows nothing
    "Root Scene + GameSceneInstaller toInstall=[Match]\n  Match MatchRunner + LocalInput\n  Control SimGameControl\n";

Properties fingerprints(const char* variant) {
  Game game(variant);
  const TableVariant& expected = *TableVariant::find(variant);
  CHECK(game.tables().loaded().configs.at("CrateShop") ==
        expected.versionOf(*expected.tables.GetConfigurationsData().find("CrateShop")));
  return game.service<Networking::RealtimeConnection>().terms().fingerprints();
}
}  // namespace

TEST_CASE_FIXTURE(Game, "Play leads into a battle once, however often it is pressed, and its end leads home") {
  const std::string home = scenes();
  for (const char* mode : {"Plunder", "Deathmatch", "Teambattle"}) {
    auto setting = service<Meta::ModeSlotsManager>().GetGameModeSettings(mode);
    (void)flow().StartGameMode(setting);
    (void)flow().StartGameMode(service<Meta::ModeSlotsManager>().GetTutorial());
    REQUIRE(waitFor([&] { return engine->scenes.find(setting->pickedMapName); }));
    CHECK(flow().StartedGameMode() == setting);
    CHECK(!engine->scenes.find("MainMenu"));
    for (int i = 0; i < 2; i++) flow().EndGame();
    REQUIRE(waitFor([&] { return isHome(); }));
    CHECK(scenes() == home);
  }
  for (const std::string& problem : log.problems) CHECK(problem == "");
}

TEST_CASE_FIXTURE(Game, "a battle that is left in the picture in which all is loaded never begins") {
  Cover cover;
  flow().RegisterSystemMenu(cover);
  folder.write("match/GameScene1.scene", MATCH_SCENE);
  int begun = 0;
  bus().GetEvent<Events::GameStart>().Subscribe(module, [&](auto&) { begun++; });
  const auto setting = service<Meta::ModeSlotsManager>().GetGameModeSettings("Deathmatch");
  const auto load = [&] {
    (void)flow().StartGameMode(setting);
    REQUIRE(waitFor([&] { return engine->scenes.find(setting->pickedMapName); }));
    for (int i = 0; i < 2; i++) bus().Publish(Events::AllResourcesLoaded{});
  };
  load();
  engine->scenes.find("GameScene1")->all<QV::Game::IMatchControl>().front()->EndGame(false);
  REQUIRE(waitFor([&] { return isHome(); }));
  CHECK(begun == 0);
  load();
  for (int i = 0; i < 5; i++) step();
  CHECK(begun == 1);
}

TEST_CASE_FIXTURE(Game, "whoever may not into a battle stays in the menu") {
  own->setFaults([](const std::string& id) { return id == "beforebattle" ? Fault{Fault::ResultCode, 4310} : Fault{}; });
  (void)flow().StartSelectedGameMode();
  REQUIRE(waitFor([&] { return !flow().isInGameState(); }));
  CHECK(isHome());
  CHECK(log.has("FAILED before battle"));
}

TEST_CASE_FIXTURE(Game, "a new session in the middle of a battle opens the menu again, with every service once") {
  (void)flow().StartSelectedGameMode();
  REQUIRE(waitFor([&] { return engine->scenes.find("GameScene1"); }));
  await(service<Meta::PlayerManager>().RelogAsync());
  REQUIRE(waitFor([&] { return opened == 2; }));
  CHECK(isHome());
  CHECK(!engine->scenes.find("GameScene1"));
  CHECK(engine->scenes.find("MainScene")->all<GameFlowManager>().size() == 1);
}

TEST_CASE_FIXTURE(Game, "a session that ends while the menu is covered takes the battle with it, or its end") {
  Cover cover;
  flow().RegisterSystemMenu(cover);
  for (const bool isBattleOver : {false, true}) {
    const int before = opened;
    cover.isHeld = !isBattleOver;
    (void)flow().StartSelectedGameMode();
    if (isBattleOver) {
      REQUIRE(waitFor([&] { return engine->scenes.find("GameScene1"); }));
      cover.isHeld = true;
      flow().EndGame();
    }
    for (int i = 0; i < 100; i++) step();
    await(service<Meta::PlayerManager>().RelogAsync());
    REQUIRE(waitFor([&] { return opened == before + 1; }));
    cover.isHeld = false;
    for (int i = 0; i < 100; i++) step();
    CHECK(isHome());
    CHECK(!engine->scenes.find("GameScene1"));
    CHECK(!log.has("already loaded"));
  }
}

TEST_CASE_FIXTURE(Game, "a battle begins also when the player's record comes anew on the way into it") {
  Cover cover;
  cover.isHeld = true;
  flow().RegisterSystemMenu(cover);
  bool isOnTheWay = false;
  bus().GetEvent<Events::StartLoading>().Subscribe(module, [&](auto&) { isOnTheWay = true; });
  (void)flow().StartSelectedGameMode();
  REQUIRE(waitFor([&] { return isOnTheWay; }));
  await(service<Meta::PlayerManager>().RefreshPlayerDayaAsync());
  cover.isHeld = false;
  CHECK(waitFor([&] { return engine->scenes.find("GameScene1"); }));
}

TEST_CASE_FIXTURE(Game, "a battle that can't be shown or built leads home, and says so") {
  auto mode = service<Meta::ModeSlotsManager>().GetSelectedGameMode();
  SUBCASE("a service fails") {
    folder.write("match/GameScene1.scene", "Root Scene + SceneInstaller\n  Broken BrokenService\n");
  }
  SUBCASE("the map is newer than the game") {
    REQUIRE(std::filesystem::remove(folder.path / "maps" / (mode->levelName() + ".scene")));
  }
  SUBCASE("its zombies are in no table") {
    folder.write("match/GameScene1.scene", MATCH_SCENE);
    tables().tables().UpdateConfiguration("Zombies", {{"Id"}, {"string"}});
    mode = service<Meta::ModeSlotsManager>().GetTutorial();
    bus().GetEvent<SceneInitializedEvent>().Subscribe(module, [&](const SceneInitializedEvent& scene) {
      if (scene.sceneName == mode->levelName()) bus().Publish(Events::AllResourcesLoaded{});
    });
  }
  int told = 0;
  bus().GetEvent<Events::BattleNotLoaded>().Subscribe(module, [&](auto&) { told++; });
  std::atomic<bool> isServerTold = false;  // else friends go on reading that he is in a battle
  own->setFaults([&](const std::string& id) {
    if (id == "failBattle") isServerTold = true;
    return Fault{};
  });
  (void)flow().StartGameMode(mode);
  REQUIRE(waitFor([&] { return told == 1 && isHome() && isServerTold; }));
  own->setFaults({});
  CHECK(!engine->scenes.find("GameScene1"));
}

TEST_CASE_FIXTURE(Game, "whoever gives up a lost battle is home at once, though the server is as far away") {
  (void)flow().StartSelectedGameMode();
  REQUIRE(waitFor([&] { return engine->scenes.find("GameScene1"); }));
  own->setFaults([](const std::string&) { return Fault{Fault::CutBefore}; });
  flow().ReportDisconnectAndEnterMenu();
  CHECK(waitFor([&] { return isHome(); }, 200));
}

TEST_CASE_FIXTURE(Game, "in team battles the player's own team is whole before the others come") {
  auto& room = service<Networking::RealtimeConnection>();
  auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
  (void)flow().StartGameMode(mode);
  REQUIRE(waitFor([&] { return engine->scenes.find("GameScene1"); }));
  bool isReady = false;
  bus().GetEvent<Events::EveryoneIsReadyToStartGame>().Subscribe(module, [&](auto&) { isReady = true; });
  std::vector<size_t> seats;
  room.PlayersChanged.add(module, [&] {
    const auto& players = room.GetConnectedPlayerList();
    seats.push_back(players.size());
    const size_t mates = size_t(std::ranges::count(players, true, &Networking::LobbyPlayerData::isMyTeam));
    if (players.size() > mates) CHECK(int(mates) == mode->config.TeamSize);
  });
  room.StartConnection(mode, {}, 0, "");
  for (int i = 0; i < 40 && (seats.empty() || int(seats.back()) < mode->GetPlayersCount()); i++) {
    own->skipTime(0);
    engine->step(1);
  }
  CHECK(int(seats.back()) == mode->GetPlayersCount());
  CHECK(std::ranges::is_sorted(seats));
  CHECK(!isReady);  // the scene of the match isn't
  bus().Publish(Events::AllResourcesLoaded{});
  engine->step(0.1);
  CHECK(isReady);
  CHECK(int(room.players().playersOfMatch().size()) == mode->GetPlayersCount());
}

TEST_CASE_FIXTURE(Game,
                  "bots have names of their own, and wear what befits their strength, or what their hero begins with") {
  (void)flow().StartGameMode(service<Meta::ModeSlotsManager>().GetGameModeSettings("Deathmatch"));
  REQUIRE(waitFor([&] { return engine->scenes.find("GameScene1"); }));
  auto& players = service<Networking::RealtimeConnection>().players();
  std::set<std::string> names;
  for (int i = 0; i < 60; i++) names.insert(players.CreateRandomBot("bot", 1, 0, 0).botName);
  CHECK(names.size() == 60);
  auto& tables = container().get<TablesModule>().tables();
  Sheet skins{{"skin", "Group", "Chance"}, {}};
  for (const HeroesRow& hero : tables.need<Heroes>().rows)
    for (const auto& [variant, group] : {std::pair(".0", "1"), {".1", "0"}, {".2", "2"}})
      skins.push_back({hero.Id + variant, group, "1"});
  REQUIRE(tables.UpdateConfiguration("Skins", skins).empty());
  const auto worn = [&](const char* groups) {
    CHECK(tables.UpdateConfiguration("BotCustomizations", {{"Difficulty", "Skin"}, {}, {"10", groups}}).empty());
    std::set<int> variants;
    for (int i = 0; i < 100; i++) variants.insert(players.CreateRandomBot("bot", 1, 0, 0).skinVariant);
    return variants;
  };
  CHECK(worn("[1]") == std::set{0, 1});
  CHECK(worn("[0, 1]") == std::set{0});
  CHECK(worn("[0, 0, 1]") == std::set{2});
  CHECK(worn("[0, 0, 0, 1]") == std::set{0});  // there is none
}

TEST_CASE_FIXTURE(Game, "no effect is drawn that changes monsters which the mode hasn't") {
  service<Meta::SeasonManager>().Load({.battleModifiers = {{"ReturningNPCs", {"FreeKevlar"}}}});
  service<Meta::PlayerManager>().data.battleAnalytics().gameModsData["Deathmatch"].played = 10;  // for harder ones
  auto& terms = service<Networking::RealtimeConnection>().terms();
  for (auto [name, effect] : {std::pair("Deathmatch", BattleEffect::ReturningNPCs), {"Mayhem", BattleEffect::None}}) {
    (void)flow().StartGameMode(service<Meta::ModeSlotsManager>().GetGameModeSettings(name));
    REQUIRE(waitFor([&] { return engine->scenes.find("GameScene1"); }));
    terms.GenerateEffects(*flow().StartedGameMode());
    CHECK(terms.battleEffect1() == effect);
    flow().EndGame();
    REQUIRE(waitFor([&] { return isHome(); }));
  }
}

TEST_CASE_FIXTURE(Game, "the end of a battle tells how it ran, and how its line did if it had one") {
  std::vector<std::string> told;
  bus().GetEvent<Events::AnalyticsEvent>().Subscribe(module, [&](const Events::AnalyticsEvent& event) {
    std::string& keys = told.emplace_back(event.name);
    for (const auto& [key, value] : event.parameters) keys += " " + key;
  });
  for (bool wasOnline : {false, true}) bus().Publish(Events::BattleEndForMeEvent{.wasOnline = wasOnline});
  const std::string before = "battle_end_performance battle_id fps_avg fps_min fps_max ",
                    after = "region quality_level device_model cpu_frequency cpu_count ram_size gpu_name";
  CHECK(told == std::vector{before + after, before + "ping_avg ping_max ping_max_long " + after});
}

TEST_CASE_FIXTURE(Game, "whoever was killed in a battle may try to come back more than once") {
  container().get<RelayAddress>().address = "127.0.0.1:1";  // nobody is there now
  std::vector<bool> canReconnect;
  bus().GetEvent<Networking::GameDisconnected>().Subscribe(
      module, [&](const Networking::GameDisconnected& event) { canReconnect.push_back(event.canReconnect); });
  auto& player = service<Meta::PlayerManager>();
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder");
  auto& connection = service<Networking::RealtimeConnection>();
  Networking::UnfinishedBattle battle{player.data.playerId(),
                                      mode->modeName(),
                                      mode->pickedMapName,
                                      "us",
                                      "room",
                                      player.serverTime.currentTimeStamp(),
                                      "that of the last version"};
  container().get<PersistenceModule>().Save(battle);
  CHECK(!connection.unfinishedBattle());  // after an update, nobody there would go on with him
  battle.version = connection.terms().version();
  container().get<PersistenceModule>().Save(battle);
  await(player.RelogAsync());
  REQUIRE(waitFor([&] { return canReconnect.size() == 1; }));
  for (size_t tries = 1; tries <= 2; tries++) {
    flow().TryReconnectToGame();
    REQUIRE(waitFor([&] { return canReconnect.size() == tries + 1; }));
  }
  CHECK(canReconnect == std::vector<bool>(3, true));

  CHECK(!flow().losesByStaying());
  const HeadlessMatch match{MatchChoice()};
  bus().Publish(Events::GameReconnected{});
  CHECK(flow().losesByStaying());  // as long as he doesn't try again
  bus().Publish(Events::GameStart{mode, nullptr});
  bus().Publish(Events::BattleEndedForMe{Events::BattleEndForMeEvent{}});
  CHECK(!flow().losesByStaying());  // he has fallen, and watches the others
}

TEST_CASE("friends may play together though one of them sees other crates in the shop") {
  CHECK(fingerprints("base") == fingerprints("B"));
}

TEST_CASE_FIXTURE(Game, "whose matches are made of another table meets nobody, though it has the same version") {
  ConfigurationsModule& all = tables().tables();
  auto& terms = service<Networking::RealtimeConnection>().terms();
  for (const auto& [name, isOfMatches] : {std::pair("CrateShop", false), std::pair("Zombies", true)}) {
    CAPTURE(name);
    const Properties before = terms.fingerprints();
    std::string error;
    Sheet sheet = readSheet(all.pathOf(name), error).value();
    sheet.push_back(sheet.back());
    all.UpdateConfiguration(name, sheet);
    CHECK((terms.fingerprints() != before) == isOfMatches);
  }
}

// ---- Parties. The friend is no game, only a device that says what one would say.

namespace {
struct PartyGame : Game {
  std::optional<RelayServer> relay{std::in_place, RelayOptions{}};
  const std::string address = relay->address();
  RealtimeClient other{relayAt(address)};

  PartyGame() {
    container().get<RelayAddress>().address = address;
    other.appVersion = "p:" + engine::Device::get().appVersion;
    other.connectedToMaster.add([this] { other.joinLobby(lobby, false); });
    send<Server::DebugAddRewardServerAction>(Server::RewardType::ModeSlot, 1, "Group1");  // modes for teams
    auto& player = service<Meta::PlayerManager>();
    await(player.RefreshPlayerDayaAsync());
    player.data.battleAnalytics().gameModsData["Deathmatch"].played = 10;  // the first ones choose themselves
  }
  // The relay's clock is the real one, and the machine may be busy: it has its turn after each picture.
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
  void comeNear() {  // on a busy machine the relay seems too far away, and battles are against bots
    service<Networking::RealtimeConnection>().pingCache.FillByNetwork({{.code = "us", .ping = 1, .wasPinged = true}});
  }
  std::string codeOf(const std::string& token) {
    module->headers.push_back([&] { return TextMap::Entry("token", token); });
    const std::string code = send<Server::GenerateTeamCodeAction>()->serverResult->teamCode;
    module->headers.pop_back();
    return code;
  }
  const std::string players = engine::Device::get().dataFolder + "/players.db";
  void nameFriend(const std::string& id, const std::string& name = "friend") {  // else the server draws it by lot
    auto& account = container().get<IdentityClient>().instance(name);
    await(account.signInAnonymously());
    Database(players).run("INSERT INTO players VALUES (?, ?, 'no session yet of ' || ?, '{}')",
                          {id, account.user()->id, id});
  }
  std::string openParty(int places, const Properties& more = {}) {  // the friend's; gives its code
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
  // Home from a battle of which nobody else is back yet.
  void returnWithout(const std::vector<Meta::DatabasePlayerInfo>& mates) {
    auto& player = service<Meta::PlayerManager>();
    auto& connection = service<Networking::RealtimeConnection>();
    const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
    Networking::UnfinishedBattle battle{player.data.playerId(),
                                        mode->modeName(),
                                        mode->pickedMapName,
                                        "us",
                                        "room",
                                        player.serverTime.currentTimeStamp(),
                                        connection.terms().version()};
    for (const auto& mate : mates) battle.party[mate.inTeamIndex] = jsonText(mate);
    battle.inTeamIndex = 1;
    container().get<PersistenceModule>().Save(battle);
    await(player.RelogAsync());
    REQUIRE(soon([&] { return flow().othersInParty() == int(mates.size()); }));
    flow().ReportDisconnectAndEnterMenu();
    REQUIRE(soon([&] { return isHome() && !module->isProcessing(); }));
    await(player.RefreshPlayerDayaAsync());  // which is due after a lost battle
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
  // Into a battle that the player opens, and that his friend finds. Gives the number of its players.
  int meetInBattle() {
    const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder");
    (void)flow().StartGameMode(mode);
    auto& connection = service<Networking::RealtimeConnection>();
    REQUIRE(soon([&] { return connection.isOnline(); }));
    other.userId = other.nickName = "friend";
    lobby = "single-Plunder";
    other.joinedLobby.add([this] { other.joinRandomRoom(""); });
    other.connectToRegion("us");
    REQUIRE(soon([&] { return connection.client().room()->members.size() == 2; }));
    return mode->GetPlayersCount();
  }
  // On from the room in which the player's team gathers: the friend completes it.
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
  // Into a team battle that fills yet, with the friend. The relay keeps places there for longer than players have.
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
  // What a line needs doesn't depend on the game's time, which passes no faster than on the clock here.
  template <class Condition> bool slowly(Condition condition) {
    for (int pictures = 0; !condition(); pictures++) {
      if (pictures == 10000) return false;
      showPicture(0.001);
    }
    return true;
  }
  // Ten seconds in which the relay says nothing cut a line, and here they last a tenth of one.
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
  double picture = 0.1;  // seconds that each one lasts then
  Events::TeamCreatingState state() { return flow().teamState(); }
  std::string lobby = "teamCreateLobby";

 private:
  int64_t m_Now = 0;  // milliseconds
};
using enum Events::TeamCreatingState;
}  // namespace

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
  CHECK_FALSE(modes.SelectModeSlot(5));  // nobody can join in survival
  CHECK(flow().GetTeamMate(0)->inTeamIndex == 1);
  other.setPlayerProperties({{Networking::PartyKey::READY, true}});
  REQUIRE(soon([&] { return state() == AllReady; }));
  other.setPlayerProperties({{MemberProperty::IS_SILENT, true}});  // as the relay says of a friend in a tunnel
  REQUIRE(soon([&] { return state() == WaitingTillAllReady; }));
  other.setPlayerProperties({{MemberProperty::IS_SILENT, Nothing{}}});
  REQUIRE(soon([&] { return state() == AllReady; }));

  (void)flow().StartSelectedGameMode();
  REQUIRE(soon([&] { return flow().isInGameState(); }));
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
    for (int i = 0; i < 10 && toldLeader.empty(); i++, usleep(1000)) {  // before the leader's next picture
      if (!other.room()) other.findFriends({leader});
      pumpOther();
    }
    return !toldLeader.empty();
  }));
  CHECK(toldLeader == leader);
}

TEST_CASE_FIXTURE(PartyGame, "nobody is in a party whom its leader's code didn't bring there, or who was sent away") {
  const std::string leader = service<Meta::PlayerManager>().data.playerId();
  other.userId = other.nickName = "somebody";
  int refusals = 0;
  other.joinedLobby.add([&] { other.joinRoom(leader); });  // he has met her before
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
  int his = 0;  // in a mode for two he takes the place of the friend who hasn't come
  REQUIRE(soon([&] {
    his = flow().othersInParty() - 1;
    return other.room() && his >= 0 && flow().GetTeamMate(his)->isOnline;
  }));
  flow().KickPlayer(his);  // his program pays no heed
  REQUIRE(soon([&] { return refusals == 2 && !sentAway.empty(); }));
  CHECK(!other.room());
  CHECK(flow().othersInParty() == his);
  CHECK(sentAway == std::vector<bool>{true});  // nobody has to tell the player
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
    pass(3);  // in which he looks for the relay in vain
    startRelayAnew();
  }
  other.connectToRegion("us");
  CHECK(soon([&] { return other.room() != nullptr; }));
  CHECK(flow().whoIsMissing().find(',') == std::string::npos);  // between names that aren't known yet
}

TEST_CASE_FIXTURE(PartyGame, "after a battle the party waits for a relay that is away for a moment") {
  auto& connection = service<Networking::RealtimeConnection>();
  auto isInItsRoom = [&] { return connection.partyBuilder() && connection.isOnline(); };
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon(isInItsRoom));
  connection.partyBuilder()->Leave();  // as into a battle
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
  CHECK(!connection.isBusy());  // each return was tried once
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
  REQUIRE(soon([&] { return flow().GetTeamMate(0)->isOnline; }));
  CHECK(flow().isInGameState());
  CHECK(valueOf<std::string>(other.room()->properties, Networking::PartyKey::SELECTED_GAMEMODE) == modeAtHome);
  other.setPlayerProperties({{Networking::PartyKey::READY, true}});
  REQUIRE(soon([&] { return state() == AllReady; }));
  SUBCASE("he goes home") {
    control.EndGame(false);
    REQUIRE(soon([&] { return isHome(); }));
    CHECK(state() == AllReady);
    CHECK(connection.isOnline());
  }
  SUBCASE("he goes home, where the mode is another one by now") {
    auto& player = service<Meta::PlayerManager>();
    std::string chosen = modeAtHome;
    for (int turn = 0; turn < 12 && chosen == modeAtHome; turn++) {  // on some days it has several turns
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
    relay.reset();  // it drops whoever is silent for a minute
    engine->step(121);
    startRelayAnew();
    other.connectToRegion("us");
  }
  CHECK_FALSE(isWithLeader());
  CHECK(soon(isWithLeader));
  CHECK(flow().isInGameState());
  CHECK(told == "");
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

TEST_CASE_FIXTURE(PartyGame, "whoever isn't let into his party's battle has no party any more") {
  own->setFaults([](const std::string& id) { return id == "beforebattle" ? Fault{Fault::ResultCode, 4310} : Fault{}; });
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return service<Networking::RealtimeConnection>().isOnline(); }));
  (void)flow().StartSelectedGameMode();
  CHECK(soon([&] { return state() == NoTeam; }));
  CHECK(isHome());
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
  // A lost battle brings new data, and the server knows of no other one: his next would be the first, which he plays
  // alone.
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
  picture = 0.5;  // 700 seconds are long
  pass(300);
  CHECK(flow().othersInParty() == 1);
  pass(400);
  CHECK(state() == NoTeam);
}

TEST_CASE_FIXTURE(PartyGame, "whose game was closed in a battle with his party still has that party when he returns") {
  auto& connection = service<Networking::RealtimeConnection>();
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return connection.isOnline(); }));
  (void)flow().StartGameMode(service<Meta::ModeSlotsManager>().GetGameModeSettings("Plunder"));
  REQUIRE(soon([&] {
    connection.FullRegisteredForGame();
    return connection.unfinishedBattle().has_value();
  }));
  await(service<Meta::PlayerManager>().RelogAsync());  // knows nobody, as a new game
  REQUIRE(soon([&] { return flow().othersInParty() == 1; }));
  CHECK(flow().GetTeamMate(0)->playerId == "friend");
  CHECK(flow().GetTeamMate(0)->inTeamIndex == 1);
  CHECK(flow().GetTeamMate(0)->isReturning);
}

TEST_CASE_FIXTURE(PartyGame, "of two who use each other's code at once, both know which one leads") {
  auto& connection = service<Networking::RealtimeConnection>();
  const std::string me = service<Meta::PlayerManager>().data.playerId();
  REQUIRE_FALSE(flow().selectedMode()->isPartyMode());
  bool isLeader = false, isInParty = false, areGuests = false;  // whose leader isn't back from their battle
  SUBCASE("the player, as both are guests") { isLeader = areGuests = true; }
  SUBCASE("his friend, as both are guests") { areGuests = true; }
  SUBCASE("the player, who hears of his friend first") { isLeader = true; }
  SUBCASE("the player, who waits for his friend by then") { isLeader = isInParty = true; }
  SUBCASE("his friend, of whom he hears first") {}
  SUBCASE("his friend, for whom he waits by then") { isInParty = true; }
  const std::string id = isLeader ? me + "0" : me.substr(0, me.size() - 1);  // whose is smaller leads
  nameFriend(id);
  const std::string code = codeOf(registered("friend")->serverResult->token);
  // One that knows its players lets them come again, though they left before it could welcome them.
  startRelayAnew({.players = players});
  comeNear();
  if (areGuests) returnWithout({{.playerId = "leader"}, {.playerId = id, .inTeamIndex = 2}});
  (void)flow().JoinTeamAsync(code);
  if (isInParty) REQUIRE(soon([&] { return connection.partyBuilder(); }));
  if (isInParty) connection.pingCache.measureAgain();  // as after some minutes, or a lost line
  (void)flow().OnPlayerAcceptJoinCode(id);
  REQUIRE(
      soon([&] { return flow().GetTeamMate(0) && state() == (isLeader ? WaitingTillAllReady : MatchedWithLeader); }));
  CHECK(flow().GetTeamMate(0)->playerId == id);
  const auto isOnline = [&] { return connection.isOnline(); };
  if (isLeader) CHECK(soon(isOnline));
  else {
    REQUIRE(soon([&] { return !isOnline(); }));  // in the room that he led until now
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
  invitedBy("friend");  // he may be on his way home
  pass(3);
  CHECK(state() == WaitingTillAllReady);
  CHECK(told.size() == 1);
  pass(3);
  CHECK(state() == NoTeam);
  CHECK(told.back() == "friend");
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
  std::vector<Meta::DatabasePlayerInfo> mates{{.playerId = "leader", .inTeamIndex = 0},
                                              {.playerId = "gone", .inTeamIndex = 2}};
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
  REQUIRE(connection.StartTeamBuilder(false, mates, false, mode));
  REQUIRE(soon([&] { return connection.isOnline() && mates[0].isOnline; }));
  CHECK(mates.size() == (wasThere ? 1 : 2));
  if (wasThere) return;
  if (isSentAway) {
    other.setRoomProperties({{RoomProperty::GUESTS, std::vector<std::string>{"leader", me}}});
    CHECK(soon([&] { return mates.size() == 1; }));
    return;
  }
  pass(80);
  CHECK(mates.size() == 2);
  pass(12);
  CHECK(mates.size() == 1);
  CHECK(connection.isOnline());
}

TEST_CASE_FIXTURE(PartyGame, "whose battle is gone when he returns to it knows that his party's leader has left it") {
  auto& connection = service<Networking::RealtimeConnection>();
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
  bool isGone = false;
  bus().GetEvent<Networking::NoGameToReconnect>().Subscribe(module, [&](auto&) { isGone = true; });
  container()
      .get<RelayAddress>()
      .address.clear();  // his own battle is against bots, and leaves the line to those below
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
    connection.partyBuilder()->Leave();  // as into a battle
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
// The player leads two friends, and the modes' slots turn as a test wants it.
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
  // In the third slot, what is on now and what comes after it.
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
  pass(12);  // it looks each ten seconds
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
       {Row{3, "Teambattle", "Payload", "Teambattle"},  // he chose it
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
  CHECK(flow().mayInvite());
  std::string modeThen;  // as he hears that he has to go
  second.leftRoom.add([&] { modeThen = played(); });
  show("HeadHunter", "HeadHunter", 1000, "TeamDeathmatch");
  REQUIRE(modes.SelectModeSlot(4));
  REQUIRE(allSoon([&] { return !second.room(); }));
  pass(1);
  CHECK(played() == "TeamDeathmatch");
  CHECK(flow().othersInParty() == 1);
  CHECK(gone == std::vector<std::string>{"second"});  // their leader reads it, too

  CHECK(told.empty());
  const auto fullAfter = [&](auto ask) {
    ask();
    pass(1);
    return std::exchange(told, {}) == std::vector<std::string>{"ID_Team_Full"};
  };
  CHECK(fullAfter([&] { CHECK_FALSE(flow().mayInvite()); }));
  CHECK(fullAfter([&] { (void)flow().OnPlayerAcceptJoinCode("invited", true); }));
  CHECK_FALSE(fullAfter([&] { (void)flow().OnPlayerAcceptJoinCode("stranger"); }));  // who has read his code

  other.disconnect();  // his seat waits for him
  REQUIRE(allSoon([&] { return !flow().GetTeamMate(0)->isOnline; }));
  CHECK(fullAfter([&] { CHECK_FALSE(flow().mayInvite()); }));
  CHECK_FALSE(fullAfter([&] { CHECK(flow().mayInvite("first")); }));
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
      [&] { return valueOf<int32_t>(own()->properties, Networking::PlayerKey::MM_DIFFICULTY) == 7; }));  // for rivals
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
  for (int i = 0; i < 1000 && isReady(); i++, usleep(20000)) pumpOther();  // while his process sleeps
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
    other.disconnect();  // without a word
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
    CHECK_FALSE(flow().isFree());  // a stranger who uses his code doesn't part them
    CHECK(flow().mayJoin());
    service<Meta::FriendsManager>().PartyInviteReceived(R"({"id": "third", "name": "third"})");
    pass(6);
    (void)flow().OnPlayerAcceptJoinCode("third");  // who waited as well, and was invited, too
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
  std::vector<Meta::DatabasePlayerInfo> mates{{.playerId = "friend", .inTeamIndex = 1}};
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle");
  bool isNewParty = false;
  SUBCASE("") {}
  SUBCASE("also if her game was closed, and one of them has used her code") { isNewParty = true; }
  REQUIRE(connection.StartTeamBuilder(true, mates, isNewParty, mode));
  const std::string seat = Networking::PartyKey::seat("late");
  CHECK(allSoon([&] { return late.room() && late.room()->properties.contains(seat); }));
  pass(12);
  CHECK(connection.isOnline());
  CHECK(mates.size() == 2);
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
    REQUIRE(soon([&] { return !connection.partyBuilder(); }));  // tried in vain
    CHECK(flow().GetTeamMate(0)->isReturning);
    startRelayAnew();
    other.connectToRegion("us");
    CHECK(soon(isReady));
    CHECK(state() == IsReady);
    CHECK(connection.pingCache.ToJson() == distances);  // or they would play far away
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
    CHECK(flow().lastUsedTeamCode() == code);  // with which he brings others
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
    const std::string id = service<Meta::PlayerManager>().data.playerId() + "0";  // whose is smaller leads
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
  CHECK(soon([&] {  // and so the battle begins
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
  std::vector<bool> keptPlaces;  // of his, as a stranger sees it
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
  REQUIRE(slowly([&] { return pumpStranger(), connection.isOnline(); }));
  CHECK(told == "");
  if (!isFriendGone) return;
  REQUIRE(soon([&] { return pumpStranger(), keptPlaces.size() == 2; }));
  CHECK(keptPlaces == std::vector{true, false});
  CHECK(told == Networking::TeamBattleFriendError::FRIEND_TIMEOUT);
}

TEST_CASE_FIXTURE(PartyGame, "whoever presses Play on a slow phone keeps her party, whose guests are gone before her") {
  auto& connection = service<Networking::RealtimeConnection>();
  (void)flow().OnPlayerAcceptJoinCode("friend");
  REQUIRE(soon([&] { return connection.isOnline(); }));
  other.userId = other.nickName = "friend";
  other.connectToRegion("us");
  REQUIRE(soon([&] { return other.isConnected(); }));
  other.joinRoom(connection.client().userId);
  REQUIRE(soon([&] { return flow().GetTeamMate(0)->isOnline; }));
  connection.client().pump(int64_t(engine::Time::unscaledNow() * 1000));  // or Play waits behind a sign of life
  (void)flow().StartSelectedGameMode();
  const auto hasStarted = [&] { return other.room()->properties.contains(Networking::PartyKey::GAME_START); };
  for (int i = 0; i < 1000 && !hasStarted(); i++, usleep(2000)) pumpOther();
  REQUIRE(hasStarted());
  other.leaveRoom();
  for (int i = 0; i < 1000 && other.room(); i++, usleep(2000)) pumpOther();
  engine->step(Networking::RealtimePartyBuilder::RETURN_TIMEOUT + 1);  // until she gives up whoever isn't back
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
    std::vector<Meta::DatabasePlayerInfo> mates{{.playerId = "friend", .inTeamIndex = 1}};
    REQUIRE(connection.StartTeamBuilder(true, mates, false, mode));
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
    REQUIRE(soon([&] {  // the friend knows his seat: nothing that the leader said is still on its way out
      late.pump(now += 20);
      const bool isSeated = other.room() && other.room()->properties.contains(Networking::PartyKey::seat("friend"));
      return isSeated && mates[0].isOnline && late.isConnected();
    }));
    connection.client().pump(int64_t(engine::Time::unscaledNow() * 1000));  // or it waits behind a sign of life
    connection.partyBuilder()->SetStartGame();
    bool isComing = false;
    for (int i = 0; i < 1000 && !late.room(); i++, usleep(20000)) {  // before the leader's next picture
      pumpOther();
      late.pump(now += 20);
      const bool isStarted = other.room()->properties.contains(Networking::PartyKey::GAME_START);
      if (isStarted && !std::exchange(isComing, true)) late.joinRoom(leader);
    }
    REQUIRE(late.room());
    engine->step(0.02);
    CHECK(mates.size() == 1);
    REQUIRE(soon([&] { return !connection.partyBuilder(); }));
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
  other.disconnect();  // as a leader whom nobody else follows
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
    flow().LeaveTeam();  // he has read why
    pass(5);
    CHECK(downloads == expected);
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

// ---- Battles over the relay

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
  for (int i = 0; i < 2; i++) {  // there and back
    other.setRoomProperties({{"later", int32_t(i)}});
    REQUIRE(soon([&] {
      return connection.isOnline() && valueOf<int32_t>(connection.client().room()->properties, "later") == i;
    }));
  }
  CHECK(!hasLeft);

  const double since = engine::Time::unscaledNow();  // his game hangs, but not his line
  const auto hasGivenUp = [&] { return !connection.isOnline(); };
  REQUIRE(!within(20, hasGivenUp));
  other.setRoomProperties({{RoomProperty::MAX_PLAYERS, uint8_t(places - 1)}});  // a bot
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
  CHECK(other.room());  // he may still come after
}

TEST_CASE_FIXTURE(PartyGame, "a battle waits five seconds for whoever loses his line just before it") {
  using Networking::RoomKey;
  auto& connection = service<Networking::RealtimeConnection>();
  const int players = meetInBattle();
  // The relay keeps places from then on.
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
  const std::string me = service<Meta::PlayerManager>().data.playerId();
  REQUIRE(soon([&] {
    const Properties& his = other.room()->memberWithUser(me)->properties;
    return valueOf<bool>(his, Networking::PlayerKey::SCENE_PREPARED).value_or(false);
  }));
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
  CHECK(attempts <= 30);                              // not one in each picture
  other.setRoomProperties({{RoomKey::START, true}});  // his friend leads by now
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

  RealtimeClient tablet(relayAt(address));  // with his id it takes his line from him
  tablet.appVersion = connection.client().appVersion;
  tablet.userId = connection.client().userId;
  tablet.ticket = connection.client().ticket;
  tablet.connectToRegion("us");
  int64_t now = 0;
  REQUIRE(within(20, [&] { return tablet.pump(now += 20), !connection.isOnline(); }));
  tablet.disconnect();
  tablet.pump(now += 20);
  flow().EndGame();  // as whoever shows a match does when it ends
  REQUIRE(soon([&] { return !engine->scenes.find("GameScene1"); }));
  flow().TryReconnectToGame();
  CHECK(within(30, [&] { return isPlaying() && Session::Default()->initialTick() > 400; }));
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

// ---- Teams

namespace {
// The player's own battle is against bots, and leaves the line to the one that is tried.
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
  // A stranger's, which suits the player.
  void openRoom(bool isGathering, int places) {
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
  for (int i = 0; i < 20; i++, usleep(2000)) {  // the friend leaves before the player's next picture
    pumpOther();
    pumpMate();
  }
  REQUIRE(soon([&] { return !connection.isOnline(); }));
  for (int i = 0; i < 10; i++) engine->step(0.02);
  CHECK(battle.IsRunning());
  CHECK(!isTorn);
}

TEST_CASE_FIXTURE(TeamGame, "whose line is slow just as his team goes on to its match gets there all the same") {
  Networking::RealtimeTeamBattle battle(connection, connection.client(), mode, {}, 0);
  connection.client().leftRoom.add([&] {  // nothing more comes for ten seconds
    for (int i = 0; i < 100; i++) battle.DoUpdate(Networking::ConnectGameStatus::startConnecting);
  });
  battle.Connect("us");
  gather(battle, [&] { return connection.isOnline() && !battle.isSearchingForTeam(); });
}

TEST_CASE_FIXTURE(TeamGame, "whose leader's line breaks as he follows her into their team's room finds her next one") {
  int rooms = 0;  // of hers, of which he has heard; each second one is gone before he asks to be let in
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
  other.leaveRoom();  // as if only the relay had still seen her there: she has given him no seat
  gather(battle, [&] { return connection.isOnline() && connection.room()->name != former; });
  CHECK(battle.IsRunning());
  CHECK(rooms == 4);
}

TEST_CASE_FIXTURE(TeamGame, "whose leader goes home without having been in the match goes home, too") {
  std::string told, third = "friend";
  SUBCASE("as a friend's line broke in their team's room") {}
  SUBCASE("while he looks for her in the lobby") {
    third = "1:0-0+1#0t0p0_nobody-bot";
    other.connectedToMaster.add([&] {  // her party's room, the second time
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
