// The teachers of both tutorial battles, on the screen of a real match. The tests publish the event of each step
// themselves, also for steps that the match's rules would skip.
#include <doctest/doctest.h>

#include "engine/core/Device.h"
#include "engine/core/ScriptedRun.h"
#include "engine/window/KeyFingers.h"
#include "engine/world/Camera.h"
#include "engine/world/Visible.h"
#include "framework/modules/Project.h"
#include "framework/modules/Scene.h"
#include "game/flow/player/SettingsManager.h"
#include "game/gui/hud/parts/DashButton.h"
#include "game/gui/hud/parts/IngameInfoWidget.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/gui/start/BaseTutorialManager.h"
#include "game/gui/start/BootcampOverlay.h"
#include "game/match/hub/Units.h"
#include "game/match/input/Sticks.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/rules/TutorialStage.h"

using namespace QV;
using namespace QV::FTUE;

namespace {

// A whole engine with one match and one teacher in it. The order of the members matters: the run
// refers to the engine, and being destroyed in reverse order, run and match go before it.
struct Lesson : engine::Referable {
  engine::Engine engine;
  std::optional<LooseMatch> match;
  engine::ScriptedRun run{engine};

  Lesson(std::string_view mode, std::string_view map, std::string_view teacher) {
    engine.drawEach = 0;
    // Must listen before the match is created below, or the scene could load without its teacher.
    // The name is copied into the lambda, as a string_view might not live that long.
    engine.scenes.loaded.add(this, [teacher = std::string(teacher)](engine::Scene& scene) {
      if (scene.name() != "GameScene1") return;
      auto* installer = scene.all<Corvane::Core::SceneInstaller>().front();
      // The teacher needs a SettingsManager, so it is bound before the teacher is created from the
      // same container.
      installer->GetContainer().bindNew<SettingsManager>(installer->object());
      engine::Template::create(teacher, &installer->object(), &installer->GetContainer());
    });
    match.emplace(MatchChoice{.mode = std::string(mode), .map = std::string(map)}, LooseMatch::Player{});
  }
  // The first of its kind in the match's scene. There must be one, so tests wait for the Hud
  // before they call this.
  template <class T> T& seen() { return *engine.scenes.find("GameScene1")->all<T>().front(); }
  // Delivers an event to the session's subscribers, which is where hear() puts a teacher's
  // handlers. The frame itself stays as it is: a test that needs the script's progress to change
  // must also write it there.
  template <class Event> void tell(const Event& event) {
    EventQueue queue;
    const int32_t tick = match->match().frame().Number;
    queue.add(tick, event);
    match->match().session().events.deliver(queue.take(), tick);
  }
  // The text stays readable after the panel has slid away, so this alone doesn't prove that a hint
  // is on the screen.
  std::string said() { return seen<PanelMessageGui>().object().find("Text")->get<engine::Label>()->text(); }
  // Reads the same Group that HeldControl switches.
  bool isAllowed(std::string_view control) {
    return engine.scenes.find("GameScene1")->find(control)->get<engine::Group>()->isInteractable();
  }
  // The character of the first player. Tests that depend on him check first that he has spawned.
  EntityRef hero() { return match->match().frame().Global().playerHolders[0].character; }
};

}  // namespace

TEST_CASE("whoever is to swipe can do nothing else, and only where he is shown to") {
  Lesson lesson("Tutorial", "FTUE_Map", "FirstLesson");
  REQUIRE(lesson.run.until("Hud", 20));
  // Gives the hero time to spawn, which the next line insists on.
  lesson.run.wait(4);
  REQUIRE(lesson.hero());
  auto& walk = lesson.seen<Game::PlayerMover>();
  auto& swipe = lesson.seen<Game::PlayerDashStarter>();
  CHECK(!walk.denyControl);
  CHECK(swipe.contolState == Game::ControlState::Deny);

  lesson.tell(EventTutorialProgress{TutorialProgress::MOVE_STEP, TutorialProgress::SWIPE_STEP, 1});
  lesson.run.wait(1);
  CHECK(lesson.said() == "Swipe to dash away");
  CHECK(walk.denyControl);
  CHECK(swipe.contolState == Game::ControlState::Limited);
  // The same diagonal in which ShowSwipeReminder() moves its hand, so the player copies what he
  // sees.
  CHECK(swipe.acceptDirection == engine::Vector2{1, 1});

  lesson.tell(EventTutorialProgress{TutorialProgress::SWIPE_STEP, TutorialProgress::SWIPE_DONE_FAKE_STEP, 1});
  lesson.run.wait(1);
  CHECK(!lesson.seen<BootcampOverlay>().haveHintShown());
  CHECK(!walk.denyControl);

  lesson.tell(
      EventTutorialProgress{TutorialProgress::WAIT_BEFORE_GRENADE_STEP, TutorialProgress::DASH_GRENADE_STEP, 1});
  lesson.run.wait(1);
  CHECK(lesson.said() == "A grenade! Swipe to dash away");
  CHECK(lesson.seen<DashButton>().get<engine::Group>()->isInteractable());  // the button can be used instead of a swipe
  // Begins and ends the touch by hand, unlike run.drag(), so that time can be checked while the
  // finger is down. From (200, 400) to (350, 550) it moves 150 on both axes, which is the accepted
  // diagonal.
  engine::Input::touch(1, engine::TouchPhase::Began, {200, 400});
  lesson.run.wait(0.8f);  // the finger swipes as slowly as the hand that shows it
  // A finger that merely rests on the screen doesn't end the pause; the lifted one does.
  CHECK(engine::Time::scale() == 0);
  engine::Input::touch(1, engine::TouchPhase::Ended, {350, 550});
  lesson.run.wait(0.1f);
  CHECK(engine::Time::scale() == 1);
  CHECK(!swipe.mayTakeTime);
}

TEST_CASE("the first lesson names keys as they are labelled, if all of them have Latin letters") {
  using enum TutorialProgress;
  Lesson lesson("Tutorial", "FTUE_Map", "FirstLesson");
  engine::Device::get().hasKeyboard = true;
  REQUIRE(lesson.run.until("Hud", 20));
  const engine::Label& hint = *lesson.seen<BootcampOverlay>().object().find("Middle")->below<engine::Label>();
  struct Keyboard {
    // Has one element for each letter, so it can be indexed by key. In UTF-8, É would take two.
    std::u32string_view typed;  // by the keys that have W A S D Q E on a US keyboard
    std::string walk, gadgets;
  };
  // On the French keyboard, the first four keys type Z Q S D, and the last two A and E. The Dvorak
  // row shows that the choice is made for all keys at once: A, O and E are Latin, but the comma,
  // apostrophe and full stop aren't letters, so even the walking keys get their US names.
  for (const auto& [typed, walk, gadgets] : {Keyboard{U"wasdqe", "W A S D", "Q; E"},
                                             {U"zqsdae", "Z Q S D", "A; E"},     // French
                                             {U"éauibp", "É A U I", "B; P"},     // French, Bépo
                                             {U"цфывйу", "W A S D", "Q; E"},     // Russian
                                             {U",aoe'.", "W A S D", "Q; E"}}) {  // Dvorak
    CAPTURE(walk);
    // Stands in for the system's layout. For Q, find() gives 4, and the French row has an "a"
    // there.
    engine::Device::get().typedAt = [typed](char letter) { return typed[std::string_view("WASDQE").find(letter)]; };
    lesson.tell(EventTutorialProgress{SPAWN_STEP, MOVE_STEP, 1});
    lesson.run.wait(1.5);
    CHECK(hint.text() == "Walk with " + walk + " or the arrow keys");
    lesson.tell(EventTutorialProgress{GADGET_TAKE_STEP, GADGET_USE_STEP, 1});
    // No wait is needed: SetMiddleText() sets the label at once, even where its plate appears
    // later.
    CHECK(hint.text() == "Or press " + gadgets + " is for a second gadget");
  }
  // The device is shared by all tests in the process, and others expect no keyboard.
  engine::Device::get().hasKeyboard = false;
}

TEST_CASE("the guide says what is to be done now, however soon it follows on the last order") {
  using enum TutorialProgress;
  Lesson lesson("Tutorial", "FTUE_Map", "FirstLesson");
  REQUIRE(lesson.run.until("Hud", 20));
  lesson.run.wait(4);
  // So 0.1 falls into the pause before the slide, 0.55 and 0.6 into the slide itself, when the
  // panel holds the text that is to follow, and 0.8 comes after the new text is in.
  for (const float between : {0.1f, 0.55f, 0.6f, 0.8f}) {  // seconds; from 0.5 to 0.67 the previous text slides away
    CAPTURE(between);
    lesson.tell(EventTutorialProgress{COLLECT_COINS_STEP, MOVE_TOWARDS_1ST_ZOMBIE_STEP, 1});
    lesson.run.wait(2);
    lesson.tell(EventTutorialProgress{MOVE_TOWARDS_1ST_ZOMBIE_STEP, KILL_1ST_ZOMBIE_STEP, 1});
    lesson.run.wait(between);
    lesson.tell(EventTutorialProgress{GADGET_TAKE_STEP, GADGET_USE_STEP, 1});
    // Long enough for a text that should have been dropped to turn up and overwrite the right one.
    lesson.run.wait(2);
    CHECK(lesson.said() == "Tap to set up your turret");
  }
}

TEST_CASE("whoever is to get into a car is shown the button while he stands beside it, and else the way there") {
  using enum TutorialProgress;
  Lesson lesson("Tutorial", "FTUE_Map", "FirstLesson");
  REQUIRE(lesson.run.until("Hud", 20));
  lesson.run.wait(4);
  lesson.tell(EventTutorialProgress{CRAFT_CAR, ENTER_CAR, 1});
  lesson.run.wait(2);
  // Frames are faded rather than switched off, so the alpha of their group tells whether they
  // show.
  const auto isPointedAt = [&] {
    return lesson.seen<BootcampOverlay>().object().find("Highlighters")->get<engine::Group>()->alpha() > 0.5f;
  };
  CHECK(lesson.said() == "Get in!");
  // There is no car yet, so there is no button to point at.
  CHECK_FALSE(isPointedAt());
  Frame& f = lesson.match->match().frame();
  // The event above reached only the teacher. TutorialStage::goal() reads the frame, so the step
  // is written there too.
  f.Global().modeSpecific.tutorialData().progress = ENTER_CAR;
  // A reference into the frame: assigning to it moves the hero. The two places below are copies
  // and stay put.
  Vec2& place = f.need<Transform2D>(lesson.hero()).Position;
  const Vec2 beside = place, car = place + Vec2{0, 3};
  VehicleSystem::SpawnVehicle(f, car, 0);
  CHECK(TutorialStage::goal(f) == car);
  lesson.run.wait(1);  // in its first second, a car can't be seen or entered
  // The car is 3 units from `beside`, and 9 from the place 6 units further back. The second `true`
  // shows that the frame returns as well.
  for (const bool isBeside : {true, false, true}) {
    CAPTURE(isBeside);
    place = isBeside ? beside : beside - Vec2{0, 6};
    lesson.run.wait(1);
    CHECK(isPointedAt() == isBeside);
  }
  // A new window size moves the button, and the hand has to move with it.
  engine::Screen::get().resize(1000, 700);
  lesson.run.wait(0.1);
  const auto corners = engine::Engine::current().scenes.find("GameScene1")->find("EnterCar")->rect()->worldCorners();
  const engine::Vector3 finger = lesson.seen<BootcampInputHelperGui>().object().find("Hand")->position();
  // The mean of two opposite corners is the button's centre.
  CHECK((finger - (corners[0] + corners[2]) / 2).length() < 1);
}

TEST_CASE("arrows lead to mercenaries out of sight as soon as they fight") {
  using enum TutorialProgress;
  Lesson lesson("Tutorial", "FTUE_Map", "FirstLesson");
  REQUIRE(lesson.run.until("Hud", 20));
  lesson.run.wait(4);
  Frame& f = lesson.match->match().frame();
  f.Global().NavMeshRegions = ~uint64_t(0);  // all gates are open
  // Puts the hero 20 units away from the place of the grenadier, so that the mercenaries are off
  // the screen.
  f.need<Transform2D>(lesson.hero()).Position = TutorialStage::at(f, TutorialStage::GRENADIER) - Vec2{0, 20};
  auto& arrows = *lesson.seen<BaseTutorialManager>().get<engine::Visible>();
  // Here only the frame's progress changes and no event is told, so the arrows must follow the
  // state of the script. CRAFT_CAR is the counter-check: the same distance, but no arrows.
  for (const auto& [step, isLed] : {std::pair(WAIT_BEFORE_GRENADE_STEP, true),
                                    {DASH_GRENADE_STEP, true},
                                    {KILL_NPC_STEP, true},
                                    {CRAFT_CAR, false}}) {
    CAPTURE(std::string(nameOf(step)));
    f.Global().modeSpecific.tutorialData().progress = step;
    lesson.run.wait(2);
    // A fresh Sight for each step, so that nothing collected for an earlier step is counted.
    engine::Sight sight;
    arrows.show(sight, lesson.seen<Game::PlayerCamera>().gameCamera());
    CHECK((sight.flats.count() > 0) == isLed);
  }
}

TEST_CASE("arrows lead from each piece of scrap straight on to the next one") {
  Lesson lesson("Tutorial", "FTUE_Map", "FirstLesson");
  REQUIRE(lesson.run.until("Hud", 20));
  auto& arrows = *lesson.seen<BaseTutorialManager>().get<engine::Visible>();
  const auto isLed = [&] {
    engine::Sight sight;
    arrows.show(sight, lesson.seen<Game::PlayerCamera>().gameCamera());
    return sight.flats.count() > 0;
  };
  Frame& f = lesson.match->match().frame();
  const auto& script = f.Global().modeSpecific.tutorialData();
  // Here the match's own rules lead to the step, within 10 s at most. `script` refers into the
  // frame, so each pass reads the present progress.
  for (int i = 0; i < 100 && script.progress != TutorialProgress::MOVE_STEP; i++) lesson.run.wait(0.1);
  lesson.run.wait(2);
  // After 2 s there are no arrows yet, and after 3 s there are.
  CHECK_FALSE(isLed());  // he first looks for the way by himself
  lesson.run.wait(1);
  CHECK(isLed());
  // A copy, as the script puts the next piece into interestEntity once this one is taken.
  const EntityRef scrap = script.interestEntity;
  // Standing on the scrap is enough to collect it, which saves the test the walk.
  f.need<Transform2D>(lesson.hero()).Position = f.need<Transform2D>(scrap).Position;
  for (int i = 0; i < 100 && script.interestEntity == scrap; i++) lesson.run.wait(0.1);
  REQUIRE(script.interestEntity != scrap);
  // Far shorter than the 2 s for which the first arrows held back, so this would fail if the wait
  // began anew for each piece.
  lesson.run.wait(0.1);
  CHECK(isLed());
}

TEST_CASE("whoever is to build his car, get in and drive has no ability, and has it again once he walks") {
  using enum TutorialProgress;
  Lesson lesson("Tutorial", "FTUE_Map", "FirstLesson");
  REQUIRE(lesson.run.until("Hud", 20));
  lesson.run.wait(4);
  for (const auto& [step, isAllowed] :
       {std::pair(TAKE_LAST_SCRAP, true), {CRAFT_CAR, false}, {KILL_BOSS, false}, {REVIVE_ALLY, true}}) {
    CAPTURE(std::string(nameOf(step)));
    // The step before is taken from the enum's order. The check follows without a wait, so the
    // teacher has to switch the button while it handles the event.
    lesson.tell(EventTutorialProgress{TutorialProgress(int(step) - 1), step, 1});
    CHECK(lesson.isAllowed("Ability") == isAllowed);
  }
}

TEST_CASE("a grenade is thrown once somebody is near, and the match waits for it") {
  using enum Tutorial2Progress;
  Lesson lesson("Tutorial2", "Plunder_Map_1", "SecondLesson");
  REQUIRE(lesson.run.until("Hud", 30));
  lesson.run.wait(2);
  REQUIRE(lesson.hero());
  auto& walk = lesson.seen<Game::PlayerMover>();

  lesson.tell(EventTutorial2Progress{WaitForSpawn, GoForGrenade});
  lesson.run.wait(1);
  CHECK(lesson.said() == "Take the grenade");
  Frame& f = lesson.match->match().frame();
  // The event alone puts nothing into the hero's hands, so the test gives him the grenade.
  f.need<PlayerAbilityManager>(lesson.hero()).AddGadget(f, lesson.hero(), GadgetType::Grenade, 1);

  lesson.tell(EventTutorial2Progress{GoForGrenade, ThrowGrenade});
  lesson.run.wait(1.5);
  CHECK(lesson.said() == "Throw the grenade at them");
  // With nobody near, both walking and throwing are held back for now, yet time runs on: the pause
  // begins only when there is a target.
  CHECK(walk.denyControl);
  CHECK(!lesson.isAllowed("Gadget2"));
  CHECK(engine::Time::scale() == 1);

  // The hand over the stick comes only after the player has left the stick alone for a while.
  lesson.run.wait(5);
  const auto& stickHand = *lesson.seen<MovingHandPartGui>().object().find("CanvasGroup")->get<engine::Group>();
  CHECK(stickHand.alpha() == 1);
  auto& menu = *Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().menu();
  menu.open("MinimapScreen");
  lesson.run.wait(1);
  CHECK(stickHand.alpha() == 0);  // it would lie over the map
  menu.open("Hud");
  lesson.run.wait(6);
  CHECK(stickHand.alpha() == 1);
  const Vec2 near = f.need<Transform2D>(lesson.hero()).Position + Vec2{3, 0};
  // Finishes the spawning at once, so the zombie, 3 units away, counts as near without a delay.
  ZombieDefinition::FinishSpawn(f, assetOf<NpcDefinitions>(f).zombies.at(0).SpawnZombie(f, near, 0));
  lesson.run.wait(1);
  CHECK(engine::Time::scale() == 0);
  CHECK(stickHand.alpha() == 0);  // the hand over the stick is hidden while another one points
  CHECK(lesson.isAllowed("Gadget2"));
  CHECK(!lesson.isAllowed("Gadget1"));  // Gadget1 is a medkit
  // A quick diagonal swipe, the gesture that would end the pause of a dash lesson.
  lesson.run.drag({200, 400}, {350, 550}, 0.1);
  lesson.run.wait(0.1);
  CHECK(engine::Time::scale() == 0);  // the player has dashed, but not thrown: the match still waits

  lesson.run.tap("Gadget2");
  lesson.run.wait(0.5);
  CHECK(engine::Time::scale() == 1);
  CHECK(!walk.denyControl);
}

TEST_CASE("whoever is to dash out of danger is told its key, if he has keys, until he has pressed it") {
  // A new match for each case. The run without a keyboard comes last, which also leaves the shared
  // device as other tests expect it.
  for (const bool hasKeyboard : {true, false}) {
    CAPTURE(hasKeyboard);
    Lesson lesson("Tutorial2", "Plunder_Map_1", "SecondLesson");
    engine::Device::get().hasKeyboard = hasKeyboard;
    REQUIRE(lesson.run.until("Hud", 30));
    lesson.run.wait(2);
    lesson.tell(EventAmbushStart{});
    lesson.run.wait(3);
    CHECK(lesson.said() == "Dash out of danger!");
    CHECK(engine::Time::scale() == 0);
    const engine::Object& hint = *lesson.seen<BootcampOverlay>().object().find("Middle");
    CHECK(hint.isActive() == hasKeyboard);
    if (hasKeyboard) CHECK(hint.below<engine::Label>()->text() == "Or press the shift key");
    const auto& announcements = *lesson.seen<Gui::IngameInfoWidget>().get<engine::Group>();
    CHECK(announcements.alpha() == 0);  // they would lie below the hint

    // Pressed in both cases: the key ends the pause even where no hint has named it.
    engine::KeyFingers().tap(engine::TapKey::Shift);
    lesson.run.wait(0.5);
    CHECK(engine::Time::scale() == 1);
    CHECK_FALSE(hint.isActive());
    // What the pause has hidden must come back with it, or later announcements would go unseen.
    CHECK(announcements.alpha() == 1);
  }
}

TEST_CASE("while the guide explains who has most coins, the list hides whom it may, and then gives way again") {
  using enum Tutorial2Progress;
  Lesson lesson("Tutorial2", "Plunder_Map_1", "SecondLesson");
  REQUIRE(lesson.run.until("Hud", 30));
  lesson.run.wait(2);
  lesson.tell(EventTutorial2Progress{PlayAlone, PlayWithEnemies});
  lesson.run.wait(2);
  lesson.run.tap({200, 400});
  lesson.run.wait(1);
  const engine::Object& list = *engine::Engine::current().scenes.find("GameScene1")->find("Coins");
  const auto& camera = lesson.seen<Game::PlayerCamera>();
  // Keeps everyone but the hero beneath the list for the given seconds, then returns how opaque
  // the list is. They are put back for every frame, as they move and the camera does too.
  const auto opacityAfter = [&](double seconds) {
    for (const double end = engine::Time::now() + seconds; engine::Time::now() < end; lesson.run.wait(1 / 60.0)) {
      const engine::Vector2 beneath = list.world().point({100, -50, 0}).xy();
      // Follows the camera's ray through that point of the screen down to a fixed height, and so
      // finds the place in the world that the list covers.
      const auto place = camera.gameCamera().rayAt(beneath).atHeight(camera.position().y + 0.9f);
      for (auto [entity, live, transform] : lesson.match->match().frame().each<LiveData, Transform2D>())
        if (entity != lesson.hero()) transform.Position = Game::toGround(*place);
    }
    // Several veils may lie on the list, and their effects multiply: two at 0.5 leave 0.25.
    float opacity = 1;
    for (auto& part : list.components())
      if (const auto* veil = dynamic_cast<const engine::Veil*>(part.get())) opacity *= veil->opacity();
    return opacity;
  };
  // Counted from the tap, this check comes after 1 + 3 = 4 s, within the 5 s of RAID_INFO_LENGTH,
  // and the next one after 6 s, when the tooltip is gone and the list may fade.
  CHECK(opacityAfter(3) == 1);
  CHECK(opacityAfter(2) < 0.3f);
}
