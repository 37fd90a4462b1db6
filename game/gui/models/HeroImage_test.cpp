#include "game/gui/models/HeroImage.h"

#include <doctest/doctest.h>

#include "engine/core/ScriptedRun.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "framework/core/HeardLog.h"
#include "framework/gui/Window.h"

using namespace QV::Gui;

// On the stage of the main screen, whose one place lies in its middle.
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
  auto held = [&] {
    Object* hand = hero.joint("HandR")->find("Held");
    return hand ? hand->get<Model>()->meshName() : "";
  };
  CHECK(hero.meshName() == "Leon");
  CHECK(held() == "Vanguard");
  run.wait(2);
  image.show({.skin = "Leon", .weapon = "Comet"});
  CHECK(held() == "Vanguard");
  run.wait(0.6);
  CHECK(held() == "Comet");

  image.show({.skin = "Zoe", .weapon = "Comet", .isDual = true});
  CHECK(hero.meshName() == "Zoe");
  CHECK(hero.joint("HandL")->find("Held"));

  auto isHappy = [&] { return image.world()->below<Animator>()->value("happy") > 0; };
  image.cheer();
  CHECK(isHappy());
  image.object().setActive(false);
  image.object().setActive(true);
  CHECK(!isHappy());
  CHECK(log.problems.empty());
}
