// Two thumbs play a match through the glass, from the first step to the last screen.
#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "engine/interface/Label.h"
#include "framework/core/LocalizationModule.h"
#include "framework/core/Project.h"
#include "framework/gui/GUIModule.h"
#include "game/gui/hud/screens/LooseMatch.h"

using namespace QV::Gui;

namespace {

struct Played {
  engine::Engine engine;
  LooseMatch loose;
  std::string screens;                                 // in the order in which they came
  bool isOver() const { return engine.isQuitting(); }  // by the last Continue

  explicit Played(std::string_view mode, int seconds = 0)
      : loose({.mode = std::string(mode), .seed = 3, .seconds = seconds}, {.thumbs = 2}) {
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

 private:
  const void* m_Last = nullptr;
};

}  // namespace

TEST_CASE("thumbs fight, die, return and see who won") {
  Played played("HeadHunter");
  const Frame& frame = played.loose.match().frame();
  bool hasMoved = false, hasShot = false, hasDashed = false, hasUsedAbility = false;
  for (int i = 0; i < 60 * 240 && played.step(); i++) {
    const uint32_t word = frame.Global().input[0].inputCode;
    hasMoved |= word >> 31 & 1;
    hasDashed |= word >> 30 & 1;
    hasShot |= word >> 29 & 1;
    hasUsedAbility |= bool(frame.GetPlayerCommand<DoAbilityCommand>(0));
  }
  CHECK(hasMoved);
  CHECK(hasShot);
  CHECK(hasDashed);
  CHECK(hasUsedAbility);
  CHECK(played.screens.starts_with("PickSpawnScreen TapToLandScreen Hud TDMEndGameScreen "));
  CHECK(played.screens.ends_with("GameWinScreen TDMEndGameScreen "));
  CHECK(played.isOver());
}

TEST_CASE("every mode leads to its last screen, and out") {
  for (const auto& [mode, last] : {std::pair{"TeamDeathmatch", "EndGameScreen "},
                                   {"Teambattle", "TDMEndGameScreen "},
                                   {"Tournament", "EndGameScreen "},
                                   {"Plunder", "PlunderEndGameScreen "},
                                   {"Payload", "TDMEndGameScreen "}}) {
    CAPTURE(mode);
    Played played(mode);
    for (int i = 0; i < 60 * 600 && played.step(); i++) {
    }
    CAPTURE(played.screens);
    CHECK(played.screens.ends_with(last));
    CHECK(played.isOver());
  }
}

TEST_CASE("when nobody is ahead at the end, the last screen calls it a draw") {
  for (const char* mode : {"HeadHunter", "Payload"}) {
    CAPTURE(mode);
    constexpr int TOO_SHORT = 6;  // seconds, to hit anybody
    Played played(mode, TOO_SHORT);
    for (int i = 0; i < 60 * 60 && !played.screens.ends_with("TDMEndGameScreen ") && played.step(); i++) {
    }
    CAPTURE(played.screens);
    auto& services = Corvane::Core::Project::current().container();
    const auto* screen = services.get<Corvane::Core::GUIModule>().currentScreen.get();
    CHECK(screen->object().find("Title")->get<engine::Label>()->text() ==
          services.get<Corvane::Core::LocalizationModule>().Localize("ID_Draw"));
  }
}
