// Two thumbs play a match through the glass, from the first step to the last screen.
#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "framework/core/Project.h"
#include "framework/gui/GUIModule.h"
#include "game/gui/hud/screens/LooseMatch.h"

using namespace QV::Gui;

TEST_CASE("thumbs fight, die, return and see who won") {
  engine::Engine engine;
  engine.drawEach = 0;
  LooseMatch loose({.mode = "HeadHunter", .seed = 3}, {.thumbs = 2});
  std::string screens;
  const std::string* last = nullptr;
  bool hasMoved = false, hasShot = false, hasDashed = false, hasUsedAbility = false;
  for (int i = 0; i < 60 * 240 && !engine.isQuitting(); i++) {
    engine.step(1 / 60.0);
    const uint32_t word = loose.match().frame().Global().input[0].inputCode;
    hasMoved |= word >> 31 & 1, hasDashed |= word >> 30 & 1, hasShot |= word >> 29 & 1;
    hasUsedAbility |= bool(loose.match().frame().GetPlayerCommand<DoAbilityCommand>(0));
    auto* gui = Corvane::Core::Project::current().container().find<Corvane::Core::GUIModule>();
    const auto* screen = gui ? gui->currentScreen.get() : nullptr;
    const std::string* name = screen ? &screen->object().name() : nullptr;
    if (name && name != last) screens += *name + " ";
    if (name) last = name;
  }
  CHECK(hasMoved);
  CHECK(hasShot);
  CHECK(hasDashed);
  CHECK(hasUsedAbility);
  CHECK(screens.starts_with("PickSpawnScreen TapToLandScreen Hud TDMEndGameScreen "));
  CHECK(screens.ends_with("TDMEndGameScreen "));
  CHECK(engine.isQuitting());  // by the last Continue
}
