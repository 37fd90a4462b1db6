// Two thumbs play a match on the touch screen, from the first step to the last screen.
#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "engine/interface/Group.h"
#include "engine/interface/Label.h"
#include "engine/world/MeshImage.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/events/EventAggregator.h"
#include "framework/gui/GUIModule.h"
#include "framework/modules/Project.h"
#include "framework/server/ServerModule.h"
#include "framework/tables/TablesModule.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/events/Announcements.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/gameflow/StartedMode.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/hud/parts/IngameInfoWidget.h"
#include "game/gui/hud/screens/EndGameScreen.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/gui/hud/screens/PlunderEndGameScreen.h"
#include "game/gui/hud/screens/RoundScreens.h"
#include "game/gui/hud/screens/TDMEndGameScreen.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/model/WorldComponents.h"

using namespace QV::Gui;

namespace {

struct Played {
  engine::Engine engine;
  LooseMatch loose;
  std::string screens;                                 // in the order in which they came
  bool isOver() const { return engine.isQuitting(); }  // the last Continue ends the program

  explicit Played(std::string_view mode, Verdict verdict = Verdict::Open, std::optional<HeroName> hero = {},
                  int seed = 3, std::optional<FrameSnapshot> snapshot = {})
      : loose({.mode = std::string(mode),
               .seed = seed,
               .difficulty = 4,
               .snapshot = std::move(snapshot),
               .change =
                   [hero](RuntimeConfig& config) {
                     if (hero) config.bots.at(0).playerData.playerAbility = PlayerAbility(*hero);
                   }},
              {.thumbs = 2, .verdict = verdict}) {
    engine.drawEach = 0;
  }

  bool step() {
    engine.step(1 / 60.0);
    auto* gui = Corvane::Core::Project::current().container().find<Corvane::Core::GUIModule>();
    if (const auto* screen = gui ? gui->currentScreen.get() : nullptr; screen && screen != m_Last) {
      m_Last = screen;
      screens += screen->object().name() + " ";
    }
    return !isOver();
  }
  void land() {
    while (!screens.ends_with("Hud ") && step()) {
    }
    for (int i = 0; i < 60 * 3; i++) step();
  }
  void send(const Command& command) {
    loose.match().session().SendCommand(CommandFactories(loose.match().config()).write(command));
  }

 private:
  const void* m_Last = nullptr;
};

std::shared_ptr<const GameModeSetting> modeOf(const std::string& type) {
  GameModesRow row;
  row.BaseMode = type;
  row.Maps = {"FFA_Map_1"};
  row.WinLosePlace = {2, 4};
  return std::make_shared<GameModeSetting>(row);
}

std::string textIn(const engine::Object& tree, std::string_view name) {
  return tree.find(name)->get<engine::Label>()->text();
}

}  // namespace

TEST_CASE("thumbs fight, die, return and see who won") {
  Played played("HeadHunter");
  Frame& frame = played.loose.match().frame();
  bool hasMoved = false, hasShot = false, hasDashed = false, hasUsedAbility = false;
  for (int i = 0; i < 60 * 240 && played.step(); i++) {
    const uint32_t word = frame.Global().input[0].inputCode;
    hasMoved |= word >> 31 & 1;
    hasDashed |= word >> 30 & 1;
    hasShot |= word >> 29 & 1;
    hasUsedAbility |= bool(frame.GetPlayerCommand<DoAbilityCommand>(0));
    auto* live = frame.get<LiveData>(frame.Global().playerHolders[0].character);
    if (live && hasUsedAbility && played.screens == "PickSpawnScreen TapToLandScreen Hud ")
      live->hp = std::min<uint16_t>(live->hp, 50);  // the next hit ends his first life
  }
  CHECK(hasMoved);
  CHECK(hasShot);
  CHECK(hasDashed);
  CHECK(hasUsedAbility);
  CHECK(played.screens.starts_with("PickSpawnScreen TapToLandScreen Hud TDMEndGameScreen "));
  CHECK(played.screens.ends_with("GameWinScreen TDMEndGameScreen "));
  CHECK(played.isOver());
}

TEST_CASE("a match that one plays alone stands still while the game is put away") {
  Played played("HeadHunter");
  played.land();
  const auto pass = [&] {
    const int before = played.loose.match().frame().Number;
    for (int i = 0; i < 60; i++) played.step();
    return played.loose.match().frame().Number - before;
  };
  played.engine.pauseApp(true);
  CHECK(pass() == 0);
  played.engine.pauseApp(false);
  CHECK(pass() > 0);
}

TEST_CASE("a thumb uses the ability of each hero") {
  for (int hero = 0; hero < memberCount<HeroName>(); hero++) {
    CAPTURE(nameOf(HeroName(hero)));
    bool hasUsedAbility = false;
    for (int seed = 3; seed < 6 && !hasUsedAbility; seed++) {  // not every fight gives him the occasion
      Played played("HeadHunter", Verdict::Open, HeroName(hero), seed);
      const Frame& frame = played.loose.match().frame();
      for (int i = 0; i < 60 * 240 && !hasUsedAbility && played.step(); i++) {
        const auto* use = frame.GetPlayerCommand<DoAbilityCommand>(0);
        hasUsedAbility = use && use->abilityIndex == DoAbilityCommand::ABILITY;
      }
    }
    CHECK(hasUsedAbility);
  }
}

TEST_CASE("every mode leads to its last screen, and out") {
  ConfigurationsModule tables("content/Configurations");
  for (const auto& [mode, last] : {std::pair{"TeamDeathmatch", "EndGameScreen "},
                                   {"Teambattle", "TDMEndGameScreen "},
                                   {"Tournament", "EndGameScreen "},
                                   {"Plunder", "PlunderEndGameScreen "},
                                   {"Payload", "TDMEndGameScreen "}}) {
    CAPTURE(mode);
    QV::StartedMode flow(std::make_shared<GameModeSetting>(*GameModeSetting::named(tables, mode)));
    Played played(mode);
    Corvane::Core::Project::current().container().bind(flow);
    for (int i = 0; i < 60 * 600 && played.step(); i++) {
    }
    CAPTURE(played.screens);
    CHECK(played.screens.ends_with(last));
    CHECK(played.isOver());
  }
}

TEST_CASE("whoever is away while a screen changes still comes to the last one, and out") {
  for (int pictures = 6; pictures <= 10; pictures++) {  // frames from the match's end until the player is away for 30 s
    CAPTURE(pictures);
    Played played("Deathmatch", Verdict::Won);
    while (!played.loose.match().frame().Global().gameEnded) played.step();
    for (int i = 0; i < pictures; i++) played.step();
    played.engine.step(30);
    for (int i = 0; i < 60 * 10 && played.step(); i++) {
    }
    CHECK(played.isOver());
  }
}

TEST_CASE("whoever begins to watch others in the moment in which they end it is led out, too") {
  Played played("Deathmatch");
  Session& session = played.loose.match().session();
  const auto send = [&](const Command& command) {
    session.SendCommand(CommandFactories(played.loose.match().config()).write(command));
  };
  const auto playUntil = [&](std::string_view screen) {
    for (int i = 0; i < 60 * 60 && !played.screens.ends_with(screen); i++) played.step();
  };
  playUntil("Hud ");
  for (int i = 0; i < 60 * 3; i++) played.step();  // until the hero has landed
  send(DebugKillSomeone{.m_Source = 0, .m_KillMe = true});
  playUntil("EndGameScreen ");
  auto& gui = Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>();
  while (gui.newScreen == gui.currentScreen && played.step()) {  // ScriptedThumbs press Continue in one of these steps
  }
  REQUIRE(gui.newScreen->object().name() == "SpectateScreen");
  send(DebugKillAllCommand{});
  for (int i = 0; i < 60 * 20 && played.step(); i++) {
  }
  CHECK(played.isOver());
}

TEST_CASE("Back leads nobody out whom his partner may still revive") {
  Played played("TeamDeathmatch");
  // The screens ask this service which mode is played.
  QV::StartedMode flow(modeOf("TeamDeathmatch"));
  Corvane::Core::Project::current().container().bind(flow);
  played.land();
  played.send(DebugKillSomeone{.m_Source = 0, .m_KillMe = true});
  for (int i = 0; i < 60 * 10 && !played.screens.ends_with("SpectateScreen "); i++) played.step();
  REQUIRE(played.screens.ends_with("SpectateScreen "));
  played.step();
  Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().currentScreen->OnBack();
  CHECK(played.step());  // false if OnBack() had led out of the match
}

TEST_CASE("whoever falls beside a friend reads for a while who beat him, also in the list of all") {
  for (const char* mode : {"TeamDeathmatch", "Teambattle", "TeamDominance"}) {
    CAPTURE(mode);
    Played played(mode);
    played.land();
    played.send(DebugKillSomeone{.m_Source = 0, .m_KillMe = true});
    for (int i = 0; i < 60 * 10 && !played.screens.ends_with("SpectateScreen "); i++) played.step();
    REQUIRE(played.screens.ends_with("SpectateScreen "));
    for (int i = 0; i < 60; i++) played.step();
    const engine::Object& screen =
        Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().currentScreen->object();
    CHECK(textIn(screen, "PlayerName") == "");  // the player's own name isn't shown while he still sees where he fell
    CHECK_FALSE(screen.find("Plate")->get<engine::Image>()->enabled());
    const auto* card = screen.find("BeatenBy")->get<engine::Group>();
    CHECK((card->isActive() && card->alpha() == 1));
    CHECK(textIn(screen, "KillerName") != "");
    CHECK(screen.find("KillFeed/Records")->isActive());
    for (int i = 0; i < 60 * 5; i++) played.step();
    CHECK(card->alpha() == 0);
    CHECK(textIn(screen, "PlayerName") != "");
    CHECK(screen.find("Plate")->get<engine::Image>()->enabled());
  }
}

TEST_CASE("whoever waits for his next life watches his friends, and never goes over to enemies by himself") {
  Played played("TeamDominance");
  played.land();
  Frame& frame = played.loose.match().frame();
  const PlayerHolder& own = frame.Global().playerHolders[0];
  const auto setHealth = [&](uint16_t health) {  // sets the health of all the player's friends
    for (const PlayerHolder& holder : frame.players())
      if (auto* live = frame.get<LiveData>(holder.character);
          live && holder.team == own.team && holder.player != own.player)
        live->hp = health;
  };
  played.send(DebugKillSomeone{.m_Source = 0, .m_KillMe = true});
  for (int i = 0; i < 60 * 10 && !played.screens.ends_with("SpectateScreen "); i++) played.step();
  const auto& camera = *played.engine.scenes.find("GameScene1")->all<QV::Game::PlayerCamera>().front();
  for (int i = 0; i < 60 * 5; i++) {
    setHealth(0);
    played.step();
  }
  CHECK(camera.showedFor == own.character);
  setHealth(1000);
  for (int i = 0; i < 3; i++) played.step();
  CHECK(camera.showedFor != own.character);
  CHECK(camera.showedForTeam == own.team);
}

TEST_CASE("whoever watches others can leave at once if he is out, and isn't offered it where he comes back") {
  for (const auto& [mode, isOut] :
       {std::pair{"TeamDominance", false}, {"TeamDeathmatch", false}, {"Deathmatch", true}}) {
    CAPTURE(mode);
    Played played(mode);
    played.land();
    played.send(DebugKillSomeone{.m_Source = 0, .m_KillMe = true});
    const auto& gui = Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>();
    int watched = 0, offered = 0;
    for (int i = 0; i < 60 * 12; i++) {
      played.step();
      if (gui.currentScreen->object().name() != "SpectateScreen") continue;
      watched++;
      offered += gui.currentScreen->object().find("Exit")->isActive();
    }
    CHECK(watched > 60);
    CHECK(offered == (isOut ? watched : 0));
  }
}

TEST_CASE("whoever waits for his friend's help sees no exit flash up when that friend falls, too") {
  Played played("TeamDeathmatch");
  played.land();
  played.send(DebugKillSomeone{.m_Source = 0, .m_KillMe = true});
  for (int i = 0; i < 60 * 5; i++) played.step();
  const auto& gui = Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>();
  const engine::Object& screen = gui.currentScreen->object();
  REQUIRE(screen.find("WaitForRevive")->isActive());
  played.send(DebugKillSomeone{.m_Source = 0, .m_SameTeam = true});
  bool isOffered = false;
  while (gui.currentScreen->object().name() == "SpectateScreen" && played.step())
    isOffered |= screen.find("Exit")->isActive();
  CHECK_FALSE(isOffered);
  CHECK(gui.currentScreen->object().name() == "EndGameScreen");
}

TEST_CASE("a round begins without the deaths of the one before") {
  for (const char* mode : {"Teambattle", "Tournament"}) {
    CAPTURE(mode);
    Played played(mode);
    played.land();
    const auto round = [&] { return played.loose.match().frame().Global().mapData.roundStartFrame; };
    const int first = round();
    for (int i = 0; i < 60 * 20 && round() == first; i++) {
      if (i % 20 == 0) played.send(DebugKillSomeone{.m_Source = 0});
      played.step();
    }
    REQUIRE(round() != first);
    const auto& gui = Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>();
    for (played.screens.clear(); !played.screens.ends_with("Hud ");) played.step();
    for (int i = 0; i < 30; i++) played.step();
    CHECK(gui.currentScreen->object().find("KillFeed")->isActive());
    CHECK_FALSE(gui.currentScreen->object().find("KillFeed/Records")->isSwitchedOn());
  }
}

TEST_CASE(
    "whoever comes back between two rounds sees how the last one ended, as the others do, and plays the next one") {
  struct Case {
    const char* mode;
    bool isDead;
    float before;  // seconds until the next round; 3 seconds before it, the field is cleared
    std::string screens;
  };
  for (const Case& each : {Case{"Teambattle", false, 5, "RoundEndScreen PickSpawnScreen TapToLandScreen Hud "},
                           {"Teambattle", true, 5, "RoundEndScreen PickSpawnScreen TapToLandScreen Hud "},
                           {"Teambattle", false, 2.5f, "RoundEndScreen PickSpawnScreen TapToLandScreen Hud "},
                           {"Teambattle", false, 0.5f, "PickSpawnScreen TapToLandScreen Hud "},
                           {"Tournament", false, 5, "SurvivedScreen RoundEndScreen TapToLandScreen Hud "},
                           {"Tournament", true, 5, "SpectateScreen RoundEndScreen SpectateScreen "}}) {
    CAPTURE(each.mode);
    CAPTURE(each.isDead);
    CAPTURE(each.before);
    std::optional<FrameSnapshot> left;
    {
      Played played(each.mode);
      played.land();
      const Frame& f = played.loose.match().frame();
      for (int i = 0; i < 60 * 20 && !f.Global().gameEnded; i++) {
        if (i % 20 == 0) played.send(DebugKillSomeone{.m_Source = 0, .m_KillMe = each.isDead && i == 0});
        played.step();
      }
      const int next = f.Global().mapData.roundStartFrame - int(each.before * float(f.updateRate()));
      while (f.Number < next) played.step();
      left = played.loose.match().session().snapshot();
    }
    Played back(each.mode, Verdict::Open, {}, 3, std::move(left));
    for (int i = 0; i < 60 * 20 && !back.screens.ends_with("Hud "); i++) back.step();
    CHECK(back.screens == each.screens);
  }
}

TEST_CASE("whoever returns after a while doesn't read how he fell, nor who else did since") {
  Played played("HeadHunter");
  played.land();
  played.send(DebugKillSomeone{.m_Source = 0, .m_KillMe = true});
  for (played.screens.clear(); !played.screens.ends_with("Hud ");) played.step();
  const auto& gui = Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>();
  const engine::Object& newest = *gui.currentScreen->object().find("KillFeed/Records");
  for (int i = 0; i < 60; i++) {
    played.step();
    const bool isOwn = newest.isActive() && textIn(newest, "KilledName") == textIn(newest, "KillerName");
    CHECK_FALSE(isOwn);
  }
}

TEST_CASE("names and bars come with the landing or the map, and go with the hero") {
  for (const bool opensMap : {true, false}) {
    CAPTURE(opensMap);
    Played played("HeadHunter");
    const auto play = [&](float seconds) {
      for (int i = 0; i < int(60 * seconds); i++) played.step();
    };
    while (!played.screens.ends_with("Hud ")) played.step();
    const auto* signs = played.engine.scenes.find("GameScene1")->find("Signs")->get<engine::Group>();
    play(0.5f);
    CHECK(signs->alpha() == 0);
    auto& gui = Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>();
    if (opensMap) gui.menu()->open("MinimapScreen");
    play(opensMap ? 0.8f : 2.5f);
    CHECK(signs->alpha() == 1);
    if (opensMap) continue;
    played.send(DebugKillSomeone{.m_Source = 0, .m_KillMe = true});
    play(1.5f);
    CHECK(signs->alpha() == 0);
  }
}

TEST_CASE("what is told after something else is still true by then, or isn't told") {
  using namespace QV::Events;
  Played played("Plunder");
  played.land();
  auto& services = Corvane::Core::Project::current().container();
  auto& bus = services.get<Corvane::Core::EventAggregator>();
  const engine::Object& card = services.get<Corvane::Core::GUIModule>().menu()->Get<IngameInfoWidget>()->object();
  std::string told, last;
  const auto play = [&](int seconds) {
    for (int i = 0; i < 60 * seconds; i++) {
      for (auto [entity, crate] : played.loose.match().frame().each<BonusCrate>())
        crate.toFallTimer = 10;  // no crate comes by itself
      played.step();
      const std::string text = textIn(card, "LocalizedText");
      if (std::exchange(last, text) != text) told += text + "; ";
    }
  };
  const auto& texts = services.get<Corvane::Core::LocalizationModule>();
  play(5);
  told.clear();
  bus.Publish(CrateCommingSoonEvent());
  play(1);
  bus.Publish(ZombieHordeSoonEvent());  // too old to be shown when the crate's announcement ends
  DeathmatchDieData death;
  death.place = 10;
  bus.Publish(LivingPlayersChange(10));
  bus.Publish(SomeoneDiedEvent{.modeSpecificData = std::make_shared<DeathmatchDieData>(death)});
  play(9);
  CHECK(told == texts.Localize("ID_CRATE_COMMING") + "; " + texts.LocalizeFormat("ID_PLAYERS_LEFT_X", 9) + "; ");
}

TEST_CASE("what the map cuts short is reported as gone, once") {
  Played played("Plunder");
  played.land();
  auto& services = Corvane::Core::Project::current().container();
  auto& bus = services.get<Corvane::Core::EventAggregator>();
  auto& menu = *services.get<Corvane::Core::GUIModule>().menu();
  const auto play = [&](int pictures) {
    for (int i = 0; i < pictures; i++) played.step();
  };
  play(60 * 5);
  std::vector<bool> reports;
  const auto heard =
      bus.Subscribe<InGameInfoAnimChangedEvent>(&played.loose, [&](auto& info) { reports.push_back(info.shown); });
  bus.Publish(QV::Events::CrateCommingSoonEvent());
  play(60);
  CHECK(reports == std::vector{true});
  menu.open("MinimapScreen");
  play(60);
  menu.open("Hud");
  play(60);
  CHECK(reports == std::vector{true, false});
}

TEST_CASE("a beginner's weapon takes its upgrade at once, however few pictures there are") {
  Played played("Deathmatch");
  auto& services = Corvane::Core::Project::current().container();
  auto& beginner = engine::Object::create("Beginner").add<QV::Meta::PlayerManager>();
  beginner.data.Construct(services.get<Corvane::Core::TablesModule>(),
                          services.get<Corvane::Core::LocalizationModule>(),
                          services.get<Corvane::Core::ServerModule>(), services.get<Corvane::Core::EventAggregator>());
  services.bind(beginner);
  played.land();
  const Frame& f = played.loose.match().frame();
  for (int level = 1; level <= 2; level++) {
    // Each frame below takes two ticks, and the HUD is updated once a frame. This extra tick lets the HUD see the even
    // ticks in one pass, and the odd ticks in the other.
    played.step();
    played.send(DebugAddXpCommand{.addXp = 100});
    for (int i = 0; i < 30; i++) played.engine.step(1 / 30.0);
    const auto& leveling = *f.get<WeaponLeveling>(f.Global().playerHolders[0].character);
    CHECK(leveling.level >= level);
    CHECK(leveling.pickedLevel == leveling.level);
  }
}

TEST_CASE("that the end is near is told as the clock has it, as long as it is read") {
  Played played("Plunder");
  played.land();
  auto& services = Corvane::Core::Project::current().container();
  const engine::Object& card = services.get<Corvane::Core::GUIModule>().menu()->Get<IngameInfoWidget>()->object();
  const auto& texts = services.get<Corvane::Core::LocalizationModule>();
  Frame& f = played.loose.match().frame();
  int32_t& end = f.Global().modeSpecific.get<PlunderSpecificData>()->endFrame;
  end = f.Number + 16 * f.updateRate();
  std::set<std::string> told;
  for (int i = 0; i < 60 * 4; i++) {
    played.step();
    const std::string text = textIn(card, "LocalizedText");
    if (!text.empty() && told.insert(text).second)
      CHECK(text == texts.LocalizeFormat("ID_ONLY_X_SECONDS_LEFT", (end - f.Number) / f.updateRate()));
  }
  CHECK(told.size() >= 3);
}

TEST_CASE("at the end the machine stands on the same side as in the fight") {
  Played played("Payload");
  played.land();
  auto& screen =
      *Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().menu()->Get<TDMEndGameScreen>();
  using enum GameMatchResult;
  for (const auto& [leads, side] : {std::pair{Win, 1}, {Lost, -1}}) {
    QV::Events::PayloadEndGameData end;
    end.refreshnigResult = leads;
    end.winnerPushFract = 0.4f;
    screen.object().below<EndPayloadGui>()->show(end);
    CHECK(screen.object().find("Crusher")->rect()->anchoredPosition().x * float(side) > 0);
  }
}

TEST_CASE("against the horde, the player's other heroes come to his side") {
  Played played("Survival");
  played.land();
  const auto live = [&] { return std::ranges::count_if(played.loose.match().frame().players(), &PlayerHolder::alive); };
  for (int i = 0; i < 60 * 10 && live() < 3; i++) played.step();
  CHECK(live() >= 3);
}

TEST_CASE("against the horde, the player sees how many enemies are left") {
  Played played("Survival");
  played.land();
  const auto left = [] {
    return textIn(Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().currentScreen->object(),
                  "Kills/Count");
  };
  REQUIRE(left() == "50");
  for (int i = 0; i < 60 * 60 && left() == "50"; i++) played.step();
  CHECK(std::stoi(left()) < 50);
  CHECK(played.screens.ends_with("Hud "));
}

TEST_CASE("whoever falls in survival is told so, and is led out") {
  Played played("Survival", Verdict::Lost);
  std::string told;
  for (int i = 0; i < 60 * 120 && played.step(); i++)
    if (played.screens.ends_with("GameWinScreen "))
      told = Corvane::Core::Project::current()
                 .container()
                 .get<Corvane::Core::GUIModule>()
                 .currentScreen->object()
                 .find("Result")
                 ->get<engine::Label>()
                 ->text();
  CHECK(told == "Defeated");
  CHECK(played.isOver());
}

TEST_CASE("whoever is out may leave while others go on, and isn't crossed out if he leads") {
  Played played("Plunder");
  while (!played.screens.ends_with("Hud ")) played.step();
  auto end = std::make_shared<QV::Events::SoloGameEndData>();
  end->gameType = GameType::Plunder;
  for (bool isMe : {true, false}) {
    auto line = std::make_shared<QV::Events::PlunderEndGamePlayerData>();
    line->isLocal = isMe;
    line->isEliminated = true;
    end->playersForPlaces.push_back(line);
  }
  EndGameScreenData data;
  data.showGameEndEvent = std::make_shared<QV::Events::ShowGameEndEvent>(QV::Events::ShowGameEndEvent{.data = end});
  auto& gui = Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>();
  gui.menu()->Get<PlunderEndGameScreen>()->ShowScreen(data);
  REQUIRE(played.loose.isGameInProgress());
  const engine::Object& shown = gui.menu()->Get<PlunderEndGameScreen>()->object();
  CHECK(textIn(shown, "Title") == "Plunder finished");
  std::string crossed;
  for (const LadderRow* row : shown.all<LadderRow>())
    crossed += row->object().find("DeathX")->get<engine::Image>()->alpha() > 0 ? "yes " : "no ";
  CHECK(crossed == "no yes ");
  for (int i = 0; i < 60 * 5 && played.step(); i++) {  // ScriptedThumbs press Exit in one of these steps
  }
  CHECK(played.isOver());
}

TEST_CASE("whoever falls in the lead, where nobody comes back, is first without a feast") {
  Played played("Tutorial#2");
  played.land();
  played.send(DebugKillSomeone{.m_Source = 0, .m_KillMe = true});
  const auto told = [&](const std::string& screen, std::string_view part) {
    while (!played.screens.ends_with(screen + " ")) REQUIRE(played.step());
    return textIn(Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().currentScreen->object(),
                  part);
  };
  CHECK(told("GameWinScreen", "Result") == "");
  CHECK(told("PlunderEndGameScreen", "Badge") == "Top 1");
  CHECK(told("PlunderEndGameScreen", "BottomText") == "You did well!");
}

TEST_CASE("whoever falls in Plunder reads what it cost him, and nobody else's losses") {
  Played played("Plunder");
  played.land();
  auto& own = played.loose.match().frame().Global().playerHolders[0].modeData.plundering();
  own.coins = 50;
  played.send(DebugKillSomeone{.m_Source = 0, .m_KillMe = true});
  while (!played.screens.ends_with("PlunderEndGameScreen ")) REQUIRE(played.step());
  auto& services = Corvane::Core::Project::current().container();
  const auto& text = services.get<Corvane::Core::LocalizationModule>();
  REQUIRE(own.lostCoins > 0);
  int rows = 0;
  for (const LadderRow* row : services.get<Corvane::Core::GUIModule>().currentScreen->object().all<LadderRow>()) {
    const bool isOwn = row->object().find("You")->isSwitchedOn();
    CHECK(textIn(row->object(), "Lost") == (isOwn ? text.LocalizeFormat("ID_SymbolMinusX", own.lostCoins) : ""));
    rows += isOwn;
  }
  CHECK(rows == 1);
}

TEST_CASE("whoever hunts for coins reads his place as a word") {
  Played played("Plunder");
  played.land();
  const engine::Object& hud =
      Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().currentScreen->object();
  for (const auto& [place, word] : {std::pair{0, "1st"}, {1, "2nd"}, {5, "6th"}}) {
    Globals& match = played.loose.match().frame().Global();
    auto& ladder = match.modeSpecific.get<PlunderSpecificData>()->leaderboard;
    std::swap(*std::ranges::find(ladder, PlayerRef(0)), ladder[size_t(place)]);
    int coins = 10000;  // so far apart that no coin that somebody takes changes the order
    for (const PlayerRef player : ladder)
      if (player.valid()) match.playerHolders[player].modeData.plundering().coins = uint16_t(coins -= 500);
    for (int i = 0; i < 10; i++) played.step();
    CHECK(textIn(hud, "Coins/Own/Glow/OwnPlace") == std::string(word));
  }
}

TEST_CASE("the hook's button stays while it cools down") {
  Played played("Deathmatch");
  played.land();
  Frame& frame = played.loose.match().frame();
  const EntityRef who = frame.Global().playerHolders[0].character;
  auto& place = frame.need<Transform2D>(who).Position;
  const auto& vertical = frame.need<TransformVertical>(who);
  const auto isBesideRoof = [&](Vec2 point) {
    return mapData(frame).GetHeightForPosition(point, 100, 1) == 0 &&
           mapData(frame).IsNearUpperRoof(point, 0, 1, vertical.Height);
  };
  Vec2 wall;
  for (int i = 0; !isBesideRoof(wall); i++) wall = {i % 100 - 50, i / 100 - 50};
  const auto& button = *engine::Engine::current().scenes.find("GameScene1")->find("Controls/Hook/Look");
  const int ready = frame.Number + 2 * frame.updateRate();
  std::string seen;  // the button's opacity, once a second
  for (int i = 1; i <= 60 * 4; i++) {
    place = wall;
    frame.need<PlayerCharacter>(who).canHookOnFrame = ready;
    frame.need<LiveData>(who).hp = frame.need<LiveData>(who).maxHP;
    played.step();
    if (i % 60 == 50) seen += std::to_string(int(button.get<engine::Group>()->alpha() * 10 + 0.5f)) + " ";
  }
  CHECK(seen == "8 8 10 10 ");
}

TEST_CASE("the last picture is shorter for whoever lost a race, and for nobody else") {
  using namespace QV::Events;
  Played played("Deathmatch");
  played.land();
  auto& events = Corvane::Core::Project::current().container().get<Corvane::Core::EventAggregator>();
  auto& camera = *engine::Engine::current().scenes.find("GameScene1")->all<QV::Game::PlayerCamera>().front();
  const auto turned = [&](std::shared_ptr<GameEndEventData> end, GameType type) {
    end->gameType = type;
    camera.ResetKillCam();
    events.Publish(ShowGameEndEvent{end, {}});
    const float yaw = camera.object().rotation().degrees().y;
    for (int i = 0; i < 30; i++) played.step();
    return yaw - camera.object().rotation().degrees().y;
  };
  // Degrees in half a second: the kill camera turns slowly if it lasts long, and faster if it is short.
  constexpr float LONG = 2.5f, SHORT = 3.75f;
  constexpr auto Lost = GameMatchResult::Lost, Win = GameMatchResult::Win;
  for (const auto& [type, result, degrees] : {std::tuple{GameType::HeadHunter, Lost, SHORT},
                                              {GameType::HeadHunter, Win, LONG},
                                              {GameType::Payload, Lost, SHORT},
                                              {GameType::Teambattle, Lost, LONG},
                                              {GameType::TeamDominance, Lost, LONG}}) {
    CAPTURE(nameOf(type));
    auto end = std::make_shared<WipeoutEndGameData>();
    end->gameMatchResult = result;
    CHECK(turned(end, type) == doctest::Approx(degrees).epsilon(0.05));
  }
}

TEST_CASE("between two rounds, the streaks of those who are out change, and of nobody else") {
  Played played("Deathmatch");
  played.land();
  QV::StartedMode flow(modeOf("Tournament"));
  auto& services = Corvane::Core::Project::current().container();
  services.bind(flow);
  QV::Events::ShowRoundEndTournament round{
      .finishedRound = 1, .totalRounds = 2, .players = {}, .youIndex = 0, .startRoundPlayers = 6};
  for (const auto& [name, place, streak] :
       {std::tuple{"fourth", 4, 8}, {"third", 3, 6}, {"second", 2, 5}, {"a", -1, 4}, {"b", -1, 3}, {"c", -1, 7}})
    round.players.push_back({.playerPosition = place, .playerName = name, .playerOriginalWinstreak = streak});
  auto& screen = *services.get<Corvane::Core::GUIModule>().menu()->Get<RoundEndScreen>();
  screen.PrepareTournament(round);
  screen.ShowLastPrepare();
  const auto toldAfter = [&](int seconds) {
    for (int i = 0; i < 60 * seconds; i++) played.step();
    std::string told;
    for (const LadderRow* row : screen.object().all<LadderRow>(engine::Search::ActiveOnly))
      told += textIn(row->object(), "Name") + " " + textIn(row->object(), "WinStreak/Number") + ", ";
    return told;
  };
  CHECK(toldAfter(0) == "fourth 8, a 4, b 3, c 7, second 5, third 6, ");
  CHECK(toldAfter(4) == "fourth 0, a 4, b 3, c 7, second 6, third 6, ");
}

TEST_CASE("on the last screen, the winner's streak grows") {
  Played played("Deathmatch");
  played.land();
  QV::StartedMode flow(modeOf("Deathmatch"));
  auto& services = Corvane::Core::Project::current().container();
  services.bind(flow);
  auto& screen = *services.get<Corvane::Core::GUIModule>().menu()->Get<EndGameScreen>();
  EndGameScreenData data;
  data.localPlace = 1;
  data.playersInfo = {{.name = "you", .winStreak = 5}};
  screen.ShowScreen(data);
  const engine::Object& card = screen.object().all<PlayerAndHeroInfoGui>(engine::Search::ActiveOnly).front()->object();
  CHECK(textIn(card, "WinStreak/Number") == "5");
  for (int i = 0; i < 60 * 2; i++) played.step();
  CHECK(textIn(card, "WinStreak/Number") == "6");
}

TEST_CASE("before the final, VS comes when the two stand there, between a friend's name and an enemy's") {
  Played played("Deathmatch");
  played.land();
  auto& screen =
      *Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().menu()->Get<RoundEndScreen>();
  QV::Events::ShowRoundEndTournament round{
      .finishedRound = 1, .totalRounds = 2, .players = {}, .youIndex = 0, .startRoundPlayers = 3};
  for (const auto& [name, place] : {std::pair{"out", 3}, {"a", -1}, {"b", -1}})
    round.players.push_back({.playerPosition = place, .playerName = name});
  screen.ShowLastPrepare();
  const engine::Rect& title = *screen.object().find("Title")->rect();
  const engine::Vector2 titlePlace = title.anchoredPosition();
  for (const auto& [you, left, right] : {std::tuple{0, "a", "b"}, {1, "a", "b"}, {2, "b", "a"}}) {
    CAPTURE(you);
    round.youIndex = you;
    screen.PrepareTournament(round);
    screen.Initialize();
    const auto* versus = screen.object().find("Versus")->get<engine::Label>();
    for (int i = 0; i < 30; i++) played.step();
    CHECK(versus->alpha() == 0);
    for (int i = 0; i < 90; i++) played.step();
    CHECK(versus->alpha() == 1);
    CHECK(versus->object().localScale().x == 1);
    const auto cards = screen.object().all<PlayerAndHeroInfoGui>(engine::Search::ActiveOnly);
    REQUIRE(cards.size() == 2);
    for (const auto& [card, name, color] : {std::tuple{cards[0], left, "friend"}, {cards[1], right, "enemy"}}) {
      CHECK(textIn(card->object(), "Name") == name);
      CHECK(card->object().find("Name")->get<engine::Label>()->color() == *engine::paletteColor(color));
    }
  }
  screen.Initialize();
  for (int i = 0; i < 24; i++) played.step();
  CHECK(title.anchoredPosition() != titlePlace);
  screen.object().setActive(false);  // the next round begins while the title still comes in
  CHECK(title.anchoredPosition() == titlePlace);
}

TEST_CASE("of a team's heroes, the one whom the player sees stands beside the stars") {
  Played played("Teambattle");
  played.land();
  const engine::Scene& scene = *engine::Engine::current().scenes.find("GameScene1");
  const QV::Game::Moment moment(played.loose.match().session());
  std::string last;
  for (const auto& box : scene.find("Hud/Wipeout/Team")->children())
    if (box->isSwitchedOn()) last = box->find("Face")->get<engine::MeshImage>()->mesh();
  CHECK(last == scene.all<QV::Game::GameResourceManager>().front()->GetPlayerSkinName(moment, moment.local));
}

TEST_CASE("the last screen tells how it ended for the player") {
  struct Case {
    const char* mode;
    Verdict verdict;
    const char *screen, *title;
  };
  for (const Case& each : {Case{"Deathmatch", Verdict::Won, "EndGameScreen ", "ID_YouPlacedHsX"},
                           {"TeamDominance", Verdict::Won, "TDMEndGameScreen ", "ID_YourTeamWon"},
                           {"TeamDominance", Verdict::Lost, "TDMEndGameScreen ", "ID_YourTeamLost"},
                           {"HeadHunter", Verdict::Won, "TDMEndGameScreen ", "ID_YourTeamWon"},
                           {"HeadHunter", Verdict::Lost, "TDMEndGameScreen ", "ID_YourTeamLost"},
                           {"HeadHunter", Verdict::Drawn, "TDMEndGameScreen ", "ID_Draw"},
                           {"Teambattle", Verdict::Won, "TDMEndGameScreen ", "ID_YourTeamWon"},
                           {"Teambattle", Verdict::Lost, "TDMEndGameScreen ", "ID_YourTeamLost"},
                           {"Payload", Verdict::Won, "TDMEndGameScreen ", "ID_YourTeamWon"},
                           {"Payload", Verdict::Lost, "TDMEndGameScreen ", "ID_YourTeamLost"},
                           {"Payload", Verdict::Drawn, "TDMEndGameScreen ", "ID_Draw"}}) {
    CAPTURE(each.mode);
    CAPTURE(nameOf(each.verdict));
    Played played(each.mode, each.verdict);
    auto isTold = [&] { return played.screens.ends_with("GameWinScreen " + std::string(each.screen)); };
    for (int i = 0; i < 60 * 120 && !isTold() && played.step(); i++) {
    }
    CAPTURE(played.screens);
    REQUIRE(isTold());
    auto& services = Corvane::Core::Project::current().container();
    const auto& screen = services.get<Corvane::Core::GUIModule>().currentScreen->object();
    CHECK(screen.find("Title")->get<engine::Label>()->text() ==
          services.get<Corvane::Core::LocalizationModule>().LocalizeFormat(each.title, 1));
    const engine::Object* team = screen.find("Team");  // the winners' cards; the player has the first one if he has won
    if (team && team->children()[0]->isSwitchedOn())
      CHECK((team->children()[0]->find("Name")->get<engine::Label>()->text() == "you") ==
            (each.verdict == Verdict::Won));
  }
}
