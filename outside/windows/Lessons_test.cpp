// Lessons in the menu, with players who don't do as they are told.
#include <doctest/doctest.h>

#include "game/flow/events/FlowEvents.h"
#include "game/gui/lessons/HighlightElementsOverlay.h"
#include "game/gui/lessons/MenuTutorialsManager.h"
#include "game/heroes/LegendsManager.h"
#include "outside/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;

namespace {
struct Lessons : HomeRun {
  Lessons() {
    // The first hero is picked before the lessons are switched on, and the menu is announced only
    // once MainScreen is open.
    auto& heroes = service<Meta::LegendsManager>();
    REQUIRE(await(heroes.PickStartHero(*heroes.GetPlayerLegend("Sarah"))));
    service<Meta::MenuTutorialsManager>().object().setActive(true);
    menu->Open("MainScreen");
    run.wait(0.5);
    publish(Events::GameFlowEnterMenu{});
    run.wait(2);
  }
  // What he is to press now.
  std::string led() const {
    // Empty while he isn't led to anything.
    const auto& elements = menu->Get<Gui::HighlightElementsOverlay>()->elements();
    return elements.empty() ? "" : elements.front()->name();
  }
  bool isTaught() const { return menu->container().get<Meta::MenuTutorialsManager>().tutorialInProgress(); }
};
}  // namespace

TEST_CASE_FIXTURE(Lessons, "who is led can press only what he is led to, and all of any other window that opens") {
  CHECK(led() == "Play");
  // Neither of these two buttons nor Back is what he is led to, so none of them may open a dialog
  // or take him off MainScreen.
  run.tap("MainScreen/Mode");
  run.tap("BottomWidget/Heroes");
  run.key(engine::Key::Back);
  run.wait(1);
  CHECK(container().get<GUIModule>().visibleDialogs.empty());
  CHECK(isSeen("MainScreen"));

  // Another window suspends the leading: nothing is highlighted while it is open, its own Close
  // works, and Play is led to again afterwards.
  menu->Open("SettingsDialog");
  run.wait(1);
  CHECK(led() == "");
  run.tap("SettingsDialog/Window/Close");
  run.wait(1);
  CHECK(!isSeen("SettingsDialog"));
  CHECK(led() == "Play");

  // Loading a battle ends the lesson and counts it as completed, although he never pressed Play.
  publish(Events::StartLoading{Events::StartLoading::LoadingType::StartGame});
  run.wait(1);
  CHECK(!isTaught());
  CHECK(!isSeen("HighlightElementsOverlay"));
  CHECK(player->data.IsTutorialCompleted(Meta::TutorialId::ForceToBattle));
  run.wait(2);
  CHECK(!isTaught());  // nothing begins while a battle is loaded
}
