/*
 * Checks what a viewer would see of a HeroImage (meshes, weapons in hand, animator states, the
 * camera's field of view) while scripted time and touches pass. Each case has its own engine.
 * Where the look is given before anyone sees it, the image is switched off, gets its world and
 * heroes, and is switched on, which brings up the stage; figures found through world() belong to
 * that stage and go with it. HeroPage builds the image from a template instead, for the cases that
 * depend on `way` and `apart`. The last case does without an image and drives an Animator by hand.
 */
#include "game/gui/models/HeroImage.h"

#include <doctest/doctest.h>

#include "engine/core/ScriptedRun.h"
#include "engine/core/Template.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/gui/WindowKit.h"
#include "game/heroes/roster/WeaponCatalogue.h"

using namespace QV::Gui;

namespace {
// A page with heroes who run in; `fields` is what a window's template says of their HeroImage.
struct HeroPage {
  // The order of these members matters: create() writes into folder and builds objects, so folder
  // and engine must be there before image is initialised.
  TestFolder folder;
  Engine engine;
  ScriptedRun run{engine};
  HeroImage& image;

  explicit HeroPage(const std::string& fields) : image(create(fields)) {}

 private:
  // Puts `fields` unchanged behind HeroImage in a template of its own. The test's folder is added
  // to the normal content, because Page.template lies in the one and the stages in the other.
  HeroImage& create(const std::string& fields) const {
    folder.write("Page.template", "Page 900x900 Canvas\n  Heroes fill HeroImage " + fields + "\n");
    Content::setFolder("content");
    Content::addFolder(folder.path);
    return *Template::create("Page", nullptr)->below<HeroImage>();
  }
};
}  // namespace

// This test uses the stage of the main screen, on which a single hero stands in the middle.
TEST_CASE("a hero puts one weapon away before he takes another, and cheers as long as he is seen") {
  HeardLog log;
  Engine engine;
  ScriptedRun run(engine);
  Screen::get().resize(540, 960);
  Object& page = Object::create("Page");
  page.add<Canvas>();
  auto& image = Object::create("Hero", &page).add<HeroImage>();
  image.object().setActive(false);
  image.setWorld("HomeStage");
  image.show({.skin = "Leon", .weapon = "Vanguard"});  // nobody sees it yet
  image.object().setActive(true);

  auto& hero = *image.world()->below<Figure>();
  // Looks for the weapon anew at each call, as a change of weapons may replace the object. An
  // empty hand gives an empty name.
  auto held = [&] {
    Object* hand = hero.joint("HandR")->find("Held");
    return hand ? hand->get<Model>()->meshName() : "";
  };
  CHECK(hero.meshName() == "Leon");
  CHECK(held() == "Vanguard");
  run.wait(2);
  image.show({.skin = "Leon", .weapon = "Comet"});
  // With the same skin only the weapon changes, and that takes time: the old one is still in his
  // hand right after show(), and the new one is there 0.6 seconds later.
  CHECK(held() == "Vanguard");
  run.wait(0.6);
  CHECK(held() == "Comet");

  // Another skin is another hero, so there is nothing to put away: mesh and second weapon must be
  // there without any wait.
  image.show({.skin = "Zoe", .weapon = "Comet", .isDual = true});
  CHECK(hero.meshName() == "Zoe");
  CHECK(hero.joint("HandL")->find("Held"));

  // Goes through world() each time, because hiding the image ends the stage and its animator. For
  // the same reason `hero` and held() must not be used after the image is first hidden below.
  auto isHappy = [&] { return image.world()->below<Animator>()->value("happy") > 0; };
  image.cheer();
  CHECK(isHappy());
  image.object().setActive(false);
  image.object().setActive(true);
  CHECK(!isHappy());

  const auto former = image.texture();
  image.object().setActive(false);
  image.setWorld("bg-menu-christmas");  // as a new season may want it
  image.object().setActive(true);
  CHECK(image.texture() != former);  // nothing draws into the former texture any more
  // Nobody called show() again: the image itself has to remember the look and dress the figure of
  // the new stage.
  CHECK(image.world()->below<Figure>()->meshName() == "Zoe");
  CHECK(log.problems.empty());
}

TEST_CASE("a hero holds each kind of weapon in its own way, blinks, and is no higher than his stage") {
  HeardLog log;
  Engine engine;
  ScriptedRun run(engine);
  Object& page = Object::create("Page");
  page.add<Canvas>();
  auto& image = Object::create("Hero", &page).add<HeroImage>();
  image.object().setActive(false);
  image.setWorld("HomeStage");
  image.object().setActive(true);
  auto& hero = *image.world()->below<Figure>();
  // One look and what is expected of it; an empty stance means that the layer of the arms plays
  // nothing.
  struct Row {
    const char* skin;
    const char* weapon;
    WeaponType type;
    const char* stance;
    bool isInBothHands;
  };
  constexpr int ARMS = 1;  // a layer of Menu.moves
  // All rows go through the same image, so each stance must also give way to the next. The first
  // and last row share the type Punch, yet only the first has a weapon: without one, the type
  // alone must not raise the fists.
  for (const Row& row : {Row{"Leon", "Haymaker", WeaponType::Punch, "HoldFists", true},
                         Row{"Lily", "Punk", WeaponType::DualWield, "ShowBoth", true},
                         Row{"Goro.2", "Comet", WeaponType::RocketLauncher, "HoldShoulder", false},
                         Row{"BigBob", "Lobber", WeaponType::GrenadeLauncher, "Cradle", false},
                         Row{"Zoe", "", WeaponType::Punch, "", false}}) {
    CAPTURE(row.skin);
    WeaponConcreteTier gun{.skinName = row.weapon};
    gun.type.weaponType = row.type;
    HeroLook look{.skin = row.skin};
    look.take(gun);
    image.show(look);
    run.wait(0.1);
    CHECK(hero.get<Animator>()->state(ARMS) == row.stance);
    CHECK(bool(hero.held("HandL")) == row.isInBothHands);
    // The mesh's height is in its own units, and the scale turns it into the stage's. A mesh 2.6
    // high, for example, would need a scale below 0.85.
    CHECK(hero.mesh()->high().y * hero.object().localScale().y < 2.21f);
  }
  constexpr int PICTURES = 700;  // frames: seven seconds
  float least = 1;
  int open = 0;
  for (int i = 0; i < PICTURES; i++) {
    run.wait(0.01);
    const float lids = hero.joint("Eyes")->localScale().y;
    least = std::min(least, lids);
    open += lids == 1;
  }
  // The lids must close to less than 0.4 at least once, but be fully open in more than 525 of the
  // 700 pictures, so a blink has to be short.
  CHECK(least < 0.4f);
  CHECK(open > PICTURES * 3 / 4);
  CHECK(log.problems.empty());
}

TEST_CASE("on a narrow screen three broad heroes are seen from elbow to elbow") {
  Engine engine;
  ScriptedRun run(engine);
  Screen::get().resize(540, 1170);
  Object& page = Object::create("Page");
  page.add<Canvas>();
  auto& image = Object::create("Heroes", &page).add<HeroImage>();
  image.object().setActive(false);
  image.setWorld("PickStage");
  for (int place : {0, 1, 2}) image.show({.skin = "BigBob", .weapon = "Anvil", .weaponType = 1}, place);
  image.object().setActive(true);
  const auto& eye = *image.world()->below<Camera>();
  const float before = eye.fieldOfView();
  image.object().rect()->setSize({1080, 2340});
  run.wait(0.5);
  const float widest = eye.fieldOfView();
  CHECK(widest > before);
  for (const Figure* hero : image.world()->all<Figure>())
    for (const char* elbow : {"ElbowL", "ElbowR"}) {
      // A joint lies inside the arm, so it must keep this distance from the edges: x has to be
      // between 0.02 and 0.98 of the view's width.
      constexpr float SLEEVE = 0.02f;
      const float x = eye.toView(hero->joint(elbow)->position()).x;
      CHECK(x > SLEEVE);
      CHECK(x < 1 - SLEEVE);
    }
  // With one hero left the view may narrow again. No time passes before the checks, so the camera
  // must follow clear() and setSize() at once.
  image.clear(0);
  image.clear(2);
  const float alone = eye.fieldOfView();
  CHECK(alone < widest);
  image.object().rect()->setSize({1080, 1080});
  CHECK(eye.fieldOfView() == before);
}

TEST_CASE("whoever steps from hero to hero in haste sees each of them come running, and stop") {
  HeroPage page("world=HomeStage way=16");
  const auto& hero = *page.image.world()->below<Figure>();
  const auto isRunning = [&] { return hero.get<Animator>()->value("running") > 0; };
  // Each hero has only 0.65 seconds before the next one takes his place, and is still running
  // then. The next must start from behind again, more than 8 of the 16 units away, and not go on
  // from where the last one was. Lily alone gets 1.25 seconds, enough to arrive at z = 0.
  for (const char* skin : {"Leon", "Zoe", "Lily"}) {
    CAPTURE(skin);
    page.image.show({.skin = skin});
    page.run.wait(0.05);
    CHECK(hero.object().localPosition().z > 8);
    page.run.wait(0.6);
    CHECK(isRunning());
  }
  page.run.wait(0.6);
  CHECK(!isRunning());
  CHECK(hero.object().localPosition().z == doctest::Approx(0));
}

TEST_CASE("a hero who comes after another is running as soon as he is seen") {
  HeroPage page("world=EndStage way=9 apart=0.4");
  for (int place : {0, 1}) page.image.show({.skin = "Leon", .weapon = "Doorman", .weaponType = 4}, place);
  const Figure& second = *page.image.world()->all<Figure>()[1];
  CHECK_FALSE(second.isActive());
  // Goes frame by frame, for at most a second, to stop at the very frame in which the second hero
  // appears. If he started in another pose and only then began to run, his hand would move by more
  // than the 0.1 allowed below.
  for (int i = 0; i < 60 && !second.isActive(); i++) page.engine.step(1 / 60.0);
  const auto height = [&] { return second.joint("HandR")->position().y; };
  const float first = height();
  page.run.wait(0.3);
  CHECK(std::abs(height() - first) < 0.1f);
}

TEST_CASE("a finger turns a hero, a quick one flings him away, and a tap is a click") {
  Engine engine;
  ScriptedRun run(engine);
  Screen::get().resize(540, 960);
  Object& page = Object::create("Page");
  page.add<Canvas>();
  auto& image = Object::create("Hero", &page).add<HeroImage>();
  image.setWorld("HomeStage");
  image.object().rect()->setSize({1080, 1920});
  // The stage comes up when the image is shown, so this brings it up with the world and size set
  // above.
  image.object().setActive(false);
  image.object().setActive(true);
  run.wait(0.1);
  std::string heard;
  image.clicked.add([&] { heard += "click "; });
  image.flung.add([&](int way) { heard += "flung " + std::to_string(way) + " "; });
  auto& hero = image.world()->below<Figure>()->object();
  const Quaternion before = hero.localRotation();
  run.tap({270, 480});
  // std::exchange empties `heard`, so that each check sees only the events of its own gesture.
  CHECK(std::exchange(heard, "") == "click ");
  run.drag({170, 480}, {370, 480}, 0.1);
  CHECK(std::exchange(heard, "") == "flung -1 ");
  // The same 200 pixels as before, but at 200 a second instead of 2000: that only turns the hero
  // and must raise no event.
  run.drag({170, 480}, {370, 480}, 1);
  CHECK(heard.empty());
  CHECK(std::abs(hero.localRotation().y - before.y) > 0.01f);
}

TEST_CASE("whoever stands about fidgets in three ways, and stands again") {
  constexpr size_t BODY = 2;  // a layer of Menu.moves
  Engine engine;
  auto& hero = Object::create("Hero").add<Figure>();
  hero.setMesh("Leon");
  auto& animator = hero.object().add<Animator>();
  animator.setMoves("Menu");
  for (const char* fidget : {"fidget1", "fidget2", "fidget3"}) {
    CAPTURE(fidget);
    animator.trigger(fidget);
    // Nothing steps the engine here, so the animator's time moves only by these calls. A fidget
    // must have begun after 0.1 seconds and be over after 3.1.
    animator.update(0.1f);
    CHECK(animator.state(BODY) != "");
    for (int i = 0; i < 30; i++) animator.update(0.1f);
    CHECK(animator.state(BODY) == "");
  }
}
