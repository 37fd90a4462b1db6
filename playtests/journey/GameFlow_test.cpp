// The way from the first scene to the menu, into battles and back, with slim scenes in place of the windows.
#include <doctest/doctest.h>

#include <atomic>

#include "engine/core/ComponentClass.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/modules/SceneEvents.h"
#include "framework/realtime/RelayAddress.h"
#include "game/flow/events/AnalyticsEvent.h"
#include "game/flow/events/BattleEndRecords.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/gameflow/ISystemMenu.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/hub/IMatchControl.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/progression/SeasonManager.h"
#include "playtests/journey/SlimGame.h"
#include "servers/gameserver/TableVariants.h"
#include "simulation/enums/BattleEffect.h"

namespace {
// After ShowLoading, the loading screen takes some frames until it covers the scenes below.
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

Properties fingerprints(const char* variant) {
  SlimGame game(variant);
  const TableVariant& expected = *TableVariant::find(variant);
  CHECK(game.tables().loaded().configs.at("CrateShop") ==
        expected.versionOf(*expected.tables.GetConfigurationsData().find("CrateShop")));
  return game.service<Networking::RealtimeConnection>().terms().fingerprints();
}
}  // namespace

TEST_CASE_FIXTURE(SlimGame, "Play leads into a battle once, however often it is pressed, and its end leads home") {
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

TEST_CASE_FIXTURE(SlimGame, "a battle that is left in the picture in which all is loaded never begins") {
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

TEST_CASE_FIXTURE(SlimGame, "whoever may not into a battle stays in the menu") {
  own->setFaults([](const std::string& id) { return id == "beforebattle" ? Fault{Fault::ResultCode, 4310} : Fault{}; });
  (void)flow().StartSelectedGameMode();
  REQUIRE(waitFor([&] { return !flow().isInGameState(); }));
  CHECK(isHome());
  CHECK(log.has("FAILED before battle"));
}

TEST_CASE_FIXTURE(SlimGame, "a new session in the middle of a battle opens the menu again, with every service once") {
  (void)flow().StartSelectedGameMode();
  REQUIRE(waitFor([&] { return engine->scenes.find("GameScene1"); }));
  await(service<Meta::PlayerManager>().RelogAsync());
  REQUIRE(waitFor([&] { return opened == 2; }));
  CHECK(isHome());
  CHECK(!engine->scenes.find("GameScene1"));
  CHECK(engine->scenes.find("MainScene")->all<GameFlowManager>().size() == 1);
}

TEST_CASE_FIXTURE(SlimGame, "a session that ends while the menu is covered takes the battle with it, or its end") {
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

TEST_CASE_FIXTURE(SlimGame, "a battle begins also when the player's record comes anew on the way into it") {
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

TEST_CASE_FIXTURE(SlimGame, "a battle that can't be shown or built leads home, and says so") {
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
  // The game must report the failed battle to the server, or friends would go on seeing the player in a battle.
  std::atomic<bool> isServerTold = false;
  own->setFaults([&](const std::string& id) {
    if (id == "failBattle") isServerTold = true;
    return Fault{};
  });
  (void)flow().StartGameMode(mode);
  REQUIRE(waitFor([&] { return told == 1 && isHome() && isServerTold; }));
  own->setFaults({});
  CHECK(!engine->scenes.find("GameScene1"));
}

TEST_CASE_FIXTURE(SlimGame, "whoever gives up a lost battle is home at once, though the server is as far away") {
  (void)flow().StartSelectedGameMode();
  REQUIRE(waitFor([&] { return engine->scenes.find("GameScene1"); }));
  own->setFaults([](const std::string&) { return Fault{Fault::CutBefore}; });
  flow().ReportDisconnectAndEnterMenu();
  CHECK(waitFor([&] { return isHome(); }, 200));
}

TEST_CASE_FIXTURE(SlimGame, "in team battles the player's own team is whole before the others come") {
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
  room.StartConnection(mode, {}, "");
  for (int i = 0; i < 40 && (seats.empty() || int(seats.back()) < mode->GetPlayersCount()); i++) {
    own->skipTime(0);
    engine->step(1);
  }
  CHECK(int(seats.back()) == mode->GetPlayersCount());
  CHECK(std::ranges::is_sorted(seats));
  CHECK(!isReady);  // the match's scene isn't ready yet
  bus().Publish(Events::AllResourcesLoaded{});
  engine->step(0.1);
  CHECK(isReady);
  CHECK(int(room.players().playersOfMatch().size()) == mode->GetPlayersCount());
}

TEST_CASE_FIXTURE(SlimGame,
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
  CHECK(worn("[0, 0, 0, 1]") == std::set{0});  // group 3 has no skins
}

TEST_CASE_FIXTURE(SlimGame, "no effect is drawn that changes monsters which the mode hasn't") {
  service<Meta::SeasonManager>().Load({.battleModifiers = {{"ReturningNPCs", {"FreeKevlar"}}}});
  // Effects that make battles harder come only after the player's first battles.
  service<Meta::PlayerManager>().data.battleAnalytics().gameModsData["Deathmatch"].played = 10;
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

TEST_CASE_FIXTURE(SlimGame, "the end of a battle tells how it ran, and how its line did if it had one") {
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

TEST_CASE_FIXTURE(SlimGame, "whoever was killed in a battle may try to come back more than once") {
  container().get<RelayAddress>().address = "127.0.0.1:1";  // no relay is at this address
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
                                      player.serverTime.currentTimeStamp() + 600,
                                      "that of the last version"};
  container().get<PersistenceModule>().Save(battle);
  CHECK(!connection.unfinishedBattle());  // after an update, he can't play on with those in the match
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
  CHECK(flow().losesByStaying());  // he is back in the battle, and loses if he leaves it and stays away
  bus().Publish(Events::GameStart{mode, nullptr});
  bus().Publish(Events::BattleEndedForMe{Events::BattleEndForMeEvent{}});
  CHECK(!flow().losesByStaying());  // he has fallen, and watches the others
}

TEST_CASE("friends may play together though one of them sees other crates in the shop") {
  CHECK(fingerprints("base") == fingerprints("B"));
}

TEST_CASE_FIXTURE(SlimGame, "whose matches are made of another table meets nobody, though it has the same version") {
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
