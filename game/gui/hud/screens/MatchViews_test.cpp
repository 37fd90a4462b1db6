// What a match shows comes from pools: nothing may be left in the air when it is over.
#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "engine/core/Input.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/ViewUpdater.h"

using namespace QV;

TEST_CASE("when a match ends, all views, signs and effects go back to their pools") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Plunder", .seed = 7}, {.isPerson = false, .from = 20});
  auto run = [&](double seconds) {
    for (int i = 0; i < int(seconds * 60); i++) engine.step(1 / 60.0);
  };
  run(30);
  engine::Scene* scene = engine.scenes.find("GameScene1");
  REQUIRE(scene);
  auto* views = scene->all<Game::ViewUpdater>().front();
  auto* pool = scene->all<Game::GamePool>().front();
  CHECK(views->viewCount() > 20);
  CHECK(pool->rented() > views->viewCount());

  loose.match().session().Shutdown();
  run(6);  // the last smoke clears away
  CHECK(views->viewCount() == 0);
  CHECK(pool->rented() == 0);
}

TEST_CASE("a finger moves the hero within two pictures") {
  engine::Engine engine;
  engine.drawEach = 0;
  Gui::LooseMatch loose({.mode = "Deathmatch", .seed = 3}, {});
  auto step = [&] { engine.step(1 / 60.0); };
  auto stick = [] { return engine::Input::keyTouches(); };
  for (int i = 0; i < 60 * 40 && !stick(); i++) step();  // until the match has landed him
  REQUIRE(stick());
  for (int i = 0; i < 120; i++) step();
  const auto& camera = *engine.scenes.find("GameScene1")->all<Game::PlayerCamera>().front();  // it hangs on him
  const engine::Vector3 place = camera.position();
  const engine::Vector2 rest = stick()->rest;
  engine::Input::touch(0, engine::TouchPhase::Began, rest);
  step();
  CHECK(camera.position() == place);
  engine::Input::touch(0, engine::TouchPhase::Moved, rest + engine::Vector2{stick()->reach, 0});
  int pictures = 0;
  while (camera.position() == place && pictures < 10) {
    step();
    pictures++;
  }
  MESSAGE("the first step is seen in picture " << pictures);
  CHECK(pictures <= 2);
}
