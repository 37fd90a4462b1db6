// Thumbs, keys and buttons, as they move the hero in a match.
#include <doctest/doctest.h>

#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Input.h"
#include "engine/core/ScriptedRun.h"
#include "engine/core/Time.h"
#include "engine/interface/Image.h"
#include "engine/window/KeyFingers.h"
#include "framework/modules/Project.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/player/SettingsManager.h"
#include "game/gui/hud/parts/HudControlsGui.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/gui/hud/screens/StoppedFight.h"
#include "game/match/effects/EventControledSpawning.h"
#include "game/match/entities/SummonViews.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/ViewUpdater.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/Commands.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/rules/HeroMotion.h"

using namespace QV;

namespace {
struct PlayedFight {  // the test's fingers and keys lead the first hero
  PlayedFight() { engine.drawEach = 0; }
  engine::Engine engine;
  Gui::LooseMatch loose{{.mode = "Deathmatch", .seed = 3}, {}};
  engine::ScriptedRun run{engine};
};
}  // namespace

TEST_CASE_FIXTURE(PlayedFight, "a finger moves the hero within two pictures") {
  auto step = [&] { engine.step(1 / 60.0); };
  auto stick = [] { return engine::Input::keyTouches(); };
  for (int i = 0; i < 60 * 40 && !stick(); i++) step();  // until the HUD shows its controls
  REQUIRE(stick());
  for (int i = 0; i < 120; i++) step();
  const auto& camera = *engine.scenes.find("GameScene1")->all<Game::PlayerCamera>().front();  // it follows the hero
  const engine::Vector3 place = camera.position();
  const engine::Vector2 rest = stick()->rest;
  engine::Input::touch(0, engine::TouchPhase::Began, rest);
  step();
  CHECK(camera.position() == place);
  engine::Input::touch(0, engine::TouchPhase::Moved, rest + engine::Vector2{stick()->reach, 0});
  constexpr float SEEN = 0.01f;  // units: half a pixel
  int pictures = 0;
  while ((camera.position() - place).length() < SEEN && pictures < 10) {
    step();
    pictures++;
  }
  MESSAGE("the first step is seen in picture " << pictures);
  CHECK(pictures <= 2);
}

TEST_CASE("thumbs that rest on the glass while he lands shoot and walk, whichever came first") {
  for (const bool isShooterFirst : {true, false}) {
    CAPTURE(isShooterFirst);
    engine::Engine engine;
    engine.drawEach = 0;
    Gui::LooseMatch loose({.mode = "Deathmatch", .seed = 3}, {});
    const engine::Object* shoot = nullptr;
    while (!shoot) {
      engine.step(1 / 60.0);
      if (const engine::Scene* scene = engine.scenes.find("GameScene1")) shoot = scene->find("OpacityElements/Shoot");
    }
    const engine::Vector2 left{100, 200}, right = Gui::middleOf(*shoot);
    for (const bool isRight : {isShooterFirst, !isShooterFirst}) {
      engine::Input::touch(isRight, engine::TouchPhase::Began, isRight ? right : left);
      engine.step(1 / 60.0);
    }
    // keyTouches() is set once the HUD shows its controls, up to a second before the hero lands.
    for (int i = 0; i < 60 * 40 && !engine::Input::keyTouches(); i++) engine.step(1 / 60.0);
    for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
    engine::Input::touch(0, engine::TouchPhase::Moved, left + engine::Vector2{0, 80});
    for (int i = 0; i < 30; i++) engine.step(1 / 60.0);
    const uint32_t word = loose.match().frame().Global().input[0].inputCode;
    CHECK((word >> 31 & 1) == 1);
    CHECK((word >> 29 & 1) == 1);
  }
}

TEST_CASE("a thumb's circle is the hero's circle, from both ends of a map") {
  for (const bool isFarEnd : {false, true}) {
    CAPTURE(isFarEnd);
    engine::Engine engine;
    engine.drawEach = 0;
    Gui::LooseMatch loose({.mode = "Teambattle",
                           .map = "Team_Map_1",
                           .seed = 3,
                           .change =
                               [&](RuntimeConfig& config) {
                                 for (BotPreset& bot : config.bots)
                                   bot.playerData.teamId = uint8_t(bot.playerData.teamId ^ uint8_t(isFarEnd));
                               }},
                          {});
    auto stick = [] { return engine::Input::keyTouches(); };
    for (int i = 0; i < 60 * 40 && !stick(); i++) engine.step(1 / 60.0);
    REQUIRE(stick());
    const auto& camera = *engine.scenes.find("GameScene1")->all<Game::PlayerCamera>().front();
    REQUIRE(camera.isRotated() == isFarEnd);
    const engine::Vector2 rest = stick()->rest;
    engine::Input::touch(0, engine::TouchPhase::Began, rest);
    engine.step(1 / 60.0);

    constexpr int STEPS = 16, PICTURES = 8;
    int alike = 0;
    for (int i = 0; i < STEPS; i++) {
      const float turn = 6.2832f * float(i) / STEPS;
      const engine::Vector2 way{std::cos(turn), std::sin(turn)};
      engine::Input::touch(0, engine::TouchPhase::Moved, rest + way * stick()->reach);
      for (int picture = 0; picture < PICTURES; picture++) engine.step(1 / 60.0);
      const engine::Vector3 before = camera.position();
      for (int picture = 0; picture < PICTURES; picture++) engine.step(1 / 60.0);
      const engine::Vector3 moved = (camera.position() - before) * (isFarEnd ? -1.f : 1.f);
      alike += moved.x * way.x + moved.z * way.y > 0.9f * moved.length() && moved.length() > 0.2f;
    }
    CHECK(alike >= STEPS * 3 / 4);  // something may stand in his way
  }
}

TEST_CASE("whoever steers a drone sees the button that blows it up, and a finger on it does") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose(
      {.mode = "Deathmatch",
       .seed = 3,
       .change =
           [](RuntimeConfig& config) { config.bots.at(0).playerData.playerAbility = PlayerAbility::WraithDrone; }},
      {});
  auto run = [&](int pictures) {
    for (int i = 0; i < pictures; i++) engine.step(1 / 60.0);
  };
  for (int i = 0; i < 60 * 40 && !engine::Input::keyTouches(); i++) run(1);
  run(60);
  Frame& frame = loose.match().frame();
  auto hero = [&] { return frame.get<PlayerAbilityManager>(frame.Global().playerHolders[0].character); };
  REQUIRE(hero());
  hero()->playerAbilityTimer = 0;
  run(30);

  const engine::Object& controls = *engine.scenes.find("GameScene1")->find("Controls");
  auto opacityOf = [&](std::string_view name) {
    float opacity = 1;
    for (const engine::Object* object = controls.find(name); object; object = object->parent())
      for (auto& part : object->components())
        if (const auto* veil = dynamic_cast<const engine::Veil*>(part.get())) opacity *= veil->opacity();
    return opacity;
  };
  auto tapAbility = [&] {
    const engine::Vector2 place = Gui::middleOf(*controls.find("Ability"));
    engine::Input::touch(0, engine::TouchPhase::Began, place);
    run(5);
    engine::Input::touch(0, engine::TouchPhase::Ended, place);
    run(5);
  };
  tapAbility();
  run(30);
  const auto* drone = frame.get<WraithDrone>(hero()->controlledEntity);
  REQUIRE(drone);
  CHECK(opacityOf("Dash") == doctest::Approx(0.33));
  CHECK(opacityOf("Ability") == 1);
  CHECK(drone->framesToExplode == 0);
  tapAbility();
  drone = frame.get<WraithDrone>(hero()->controlledEntity);
  CHECK((!drone || drone->framesToExplode > 0));
  controls.get<engine::Group>()->setAlpha(0);
  CHECK(opacityOf("Ability") == 0);
}

TEST_CASE_FIXTURE(PlayedFight,
                  "the shoot button lights up at once and goes out slowly, so that quick taps don't make it flash") {
  REQUIRE(run.until("Hud/Shoot", 40));
  run.wait(1);
  const engine::Object& button = *engine.scenes.find("GameScene1")->find("Hud/Shoot");
  const auto light = [&] { return button.find("Foreground")->get<engine::Image>()->color().a; };
  const float dark = light();
  const auto touch = [&](engine::TouchPhase phase, double seconds) {
    engine::Input::touch(0, phase, Gui::middleOf(button));
    run.wait(seconds);
    return light() - dark;
  };
  const float bright = touch(engine::TouchPhase::Began, 0.05);
  CHECK(bright > 0.2f);
  CHECK(touch(engine::TouchPhase::Ended, 0.1) > 0.6f * bright);
  CHECK(touch(engine::TouchPhase::Began, 0.05) == bright);
  engine::Time::setScale(0);  // as while the guide explains something
  CHECK(touch(engine::TouchPhase::Ended, 0.5) == 0);
  engine::Time::setScale(1);
}

TEST_CASE_FIXTURE(PlayedFight, "the button of a gadget gets its size back when the gadget is thrown away") {
  REQUIRE(run.until("Hud/Gadget1", 40));
  run.wait(1);
  Frame& frame = loose.match().frame();
  auto taken = [&]() -> auto& {
    return frame.need<PlayerAbilityManager>(frame.Global().playerHolders[0].character).takenGadgets[0];
  };
  taken() = {GadgetType::Mine, 1};
  run.wait(0.1);
  const engine::Object& button = *engine.scenes.find("GameScene1")->find("Hud/Gadget1");
  engine::Input::touch(0, engine::TouchPhase::Began, Gui::middleOf(button));
  run.wait(0.5);
  CHECK(button.find("Look")->localScale().x < 1);
  run.wait(1);  // a button that is held for so long throws its gadget away
  CHECK(taken().gadgetType == GadgetType::NOABILITY);
  CHECK(button.find("Look")->localScale().x == 1);
}

TEST_CASE_FIXTURE(PlayedFight, "whoever taps twice gets into a car, or out, and not back at once") {
  // keyTouches() is set once the HUD shows its controls, up to a second before the hero lands.
  for (int i = 0; i < 60 * 40 && !engine::Input::keyTouches(); i++) run.wait(1 / 60.0);
  run.wait(2);
  Frame& frame = loose.match().frame();
  const EntityRef who = frame.Global().playerHolders[0].character;
  REQUIRE(frame.exists(who));
  const Vec2 belowRoof{14, -22};  // a hero can use the hook here; its button lies exactly where EnterCar lies
  frame.need<Transform2D>(who).Position = belowRoof;
  VehicleSystem::SpawnVehicle(frame, belowRoof + Vec2{0, 3}, 0);
  run.wait(1.5);  // until the car is visible
  const engine::Vector2 button = Gui::middleOf(*engine.scenes.find("GameScene1")->find("Controls/EnterCar"));
  for (const bool isInside : {true, false, true}) {
    run.tap(button);
    run.wait(0.2);
    run.tap(button);
    CHECK(!frame.need<PlayerCharacter>(who).usedGrappingHook());
    run.wait(0.5);
    CHECK(bool(frame.need<PlayerCharacter>(who).mount) == isInside);
  }
}

TEST_CASE_FIXTURE(PlayedFight, "a double tap on a weapon's upgrade chooses one, also if several levels wait") {
  REQUIRE(run.until("Hud/Weapon", 40));
  run.wait(2);
  for (int gift = 0; gift < 3; gift++) {
    const DebugAddXpCommand command{.addXp = 100};
    loose.match().session().SendCommand(CommandFactories(loose.match().config()).write(command));
    run.wait(0.1);
  }
  REQUIRE(run.until("Upgrades/Slot1"));
  run.wait(0.5);
  const Frame& frame = loose.match().frame();
  const auto picked = [&] { return frame.need<WeaponLeveling>(frame.Global().playerHolders[0].character).pickedLevel; };
  const engine::Vector2 card = Gui::middleOf(*engine.scenes.find("GameScene1")->find("Upgrades/Slot1"));
  const int before = picked();
  for (int pick = 1; pick <= 2; pick++) {
    run.tap(card);
    run.wait(0.15);
    run.tap(card);
    run.wait(0.6);
    CHECK(picked() == before + pick);
  }
}

TEST_CASE_FIXTURE(PlayedFight, "the weapon's bar tells its level, until no upgrade is left to choose") {
  REQUIRE(run.until("Hud/Weapon", 40));
  run.wait(2);
  const Frame& frame = loose.match().frame();
  auto& texts = Corvane::Core::Project::current().container().get<Corvane::Core::LocalizationModule>();
  for (const auto& [level, offer, told] : {std::tuple{5, 1, texts.LocalizeFormat("ID_LevelX", 6)},
                                           {6, 0, texts.Localize("ID_WeaponFullyMaxedOut")},
                                           {0, 0, texts.LocalizeFormat("ID_LevelX", 1)}}) {  // a match without upgrades
    CAPTURE(level);
    auto& leveling = loose.match().frame().need<WeaponLeveling>(frame.Global().playerHolders[0].character);
    leveling.level = leveling.pickedLevel = uint8_t(level);
    leveling.toPick = {uint8_t(offer), 0};
    run.wait(0.1);
    CHECK(engine.scenes.find("GameScene1")->find("ProgressText")->get<engine::Label>()->text() == told);
  }
}

TEST_CASE("a key that is held while the hero lands walks, also in the next round") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Teambattle", .seed = 3, .difficulty = 20}, {});
  engine::KeyFingers keys;
  keys.hold(engine::KeyFingers::Way::Up, true);
  engine.at(engine::Stage::Input).add([&keys] { keys.touch(); });
  engine::ScriptedRun run(engine);
  for (int round = 1; round <= 2; round++) {
    CAPTURE(round);
    REQUIRE(run.until("PickSpawnScreen", 120));
    REQUIRE(run.until("Controls", 30));
    run.wait(3);
    CHECK((loose.match().frame().Global().input[0].inputCode >> 31) == 1);
  }
}

TEST_CASE_FIXTURE(PlayedFight,
                  "keys walk the hero where they point, whatever a mouse did before, and don't take him from it") {
  Frame& frame = loose.match().frame();
  const auto step = [&](int pictures) {
    for (int i = 0; i < pictures; i++) {
      engine.step(1 / 60.0);
      if (auto* live = frame.get<LiveData>(frame.Global().playerHolders[0].character)) live->hp = live->maxHP;
    }
  };
  while (!engine::Input::keyTouches()) step(1);  // keyTouches() is set once the HUD shows its controls
  engine::KeyFingers keys;
  engine.at(engine::Stage::Input).add([&keys] { keys.touch(); });
  const engine::Vector2 ground{200, 600};
  const std::map<char, std::function<void()>> DEEDS{
      {'W', [&] { keys.hold(engine::KeyFingers::Way::Up, true); }},
      {'w', [&] { keys.hold(engine::KeyFingers::Way::Up, false); }},
      {'A', [&] { keys.hold(engine::KeyFingers::Way::Left, true); }},
      {'a', [&] { keys.hold(engine::KeyFingers::Way::Left, false); }},
      {'M', [&] { engine::Input::touch(0, engine::TouchPhase::Began, ground); }},
      {'>',
       [&] {
         engine::Input::touch(0, engine::TouchPhase::Moved, ground + engine::Vector2{100, 0});
       }},
      {'m', [&] { engine::Input::touch(0, engine::TouchPhase::Ended, ground); }}};
  const auto way = [&]() -> std::string {  // the hero's direction on the screen
    const HeroControl control = HeroControl::fromInput(frame.Global().input[0].inputCode);
    const Vec2 to = control.moving ? rotate(Vec2::up(), control.moveAngle) : Vec2();
    return std::string(to.y > 0.5_fp ? "up" : "") + (to.x < -0.5_fp ? "left" : to.x > 0.5_fp ? "right" : "");
  };
  for (const auto& [deeds, goes] : std::vector<std::pair<std::string, std::string>>{{"W", "up"},
                                                                                    {"M>", "right"},
                                                                                    {"M>W", "right"},
                                                                                    {"M>Wm", "up"},
                                                                                    {"M>WmA", "upleft"},
                                                                                    {"M>WAmw", "left"},
                                                                                    {"M>Wwm", ""},
                                                                                    {"M>WwmA", "left"},
                                                                                    {"WM>", "up"},
                                                                                    {"WM>m", "up"},
                                                                                    {"WM>mA", "upleft"},
                                                                                    {"MW", "up"},
                                                                                    {"MWmA", "upleft"}})
    for (const int pictures : {1, 4, 15}) {  // frames between two inputs
      CAPTURE(deeds);
      CAPTURE(pictures);
      for (const char deed : deeds) {
        DEEDS.at(deed)();
        step(pictures);
      }
      step(10);
      CHECK(way() == goes);
      for (const char deed : {'w', 'a', 'm'}) DEEDS.at(deed)();
      step(20);
      CHECK(way() == "");
    }
}

TEST_CASE_FIXTURE(PlayedFight, "keys press the buttons that wait for a finger, and no place where none does") {
  const auto& places = engine::Input::keyTouches();
  for (int i = 0; i < 60 * 40 && !places; i++) engine.step(1 / 60.0);  // until the HUD shows its controls
  const auto step = [&](int pictures) {
    for (int i = 0; i < pictures; i++) engine.step(1 / 60.0);
  };
  step(120);
  engine::KeyFingers keys;
  const auto dashes = [&] {
    bool hasDashed = false;
    keys.tap(engine::TapKey::Shift);
    for (int i = 0; i < 20; i++) {
      engine.step(1 / 60.0);
      hasDashed |= loose.match().frame().Global().input[0].inputCode >> 30 & 1;
    }
    return hasDashed;
  };
  const engine::Vector2 ground{200, 600};
  engine::Input::touch(0, engine::TouchPhase::Began, ground);
  step(1);
  engine::Input::touch(0, engine::TouchPhase::Moved, ground + engine::Vector2{100, 0});
  step(10);
  engine::Input::touch(0, engine::TouchPhase::Ended, ground);
  step(1);
  CHECK(dashes());                                           // also just after the mouse (finger 0) has moved the hero
  CHECK_FALSE(places->taps[size_t(engine::TapKey::Shift)]);  // the dash cools down
  CHECK_FALSE(dashes());
}

TEST_CASE_FIXTURE(EarlyFight, "one's own shots are felt, unless the player has switched that off") {
  auto& services = Corvane::Core::Project::current().container();
  engine::Object& other = engine::Object::create("Settings");
  auto& settings = other.add<SettingsManager>();
  settings.Construct(services.get<Corvane::Core::PersistenceModule>(), other.add<Corvane::Core::SoundsManager>());
  const EntityRef hero = inMatch<Game::PlayerCamera>().showedFor;
  REQUIRE(hero);
  inMatch<Game::EventControledSpawning>().Construct(inMatch<Game::MatchRunner>(), inMatch<Game::GamePool>(),
                                                    inMatch<Game::PlayerCamera>(), inMatch<Game::ViewUpdater>(),
                                                    inMatch<Game::GameResourceManager>(),
                                                    services.get<Corvane::Core::LocalizationModule>(), &settings);
  int felt = 0;
  auto shoot = [&] {
    engine.step(1);
    felt = 0;
    EventQueue events;
    events.add(moment->now.Number, EventShoot{.shootSource = hero});
    moment->game.events.deliver(events.take(), moment->now.Number);
    return felt;
  };
  engine::Device::get().vibrate = [&](auto) { felt++; };
  for (const bool isWanted : {true, false}) {
    settings.setAllowedIngameVibrations(isWanted);
    CHECK(shoot() == isWanted);
  }
  engine::Device::get().vibrate = [](auto) {};
}
