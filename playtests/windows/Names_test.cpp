/*
 * Types a series of names into the name-picking screen and checks both the problem label and
 * whether the screen finishes. The cases share one screen and one isDone flag that is never reset,
 * so refused names have to come before accepted ones. The last accepted name is the one the player
 * must end up with.
 */
#include <doctest/doctest.h>

#include "engine/interface/TextField.h"
#include "game/gui/start/PickNameScreen.h"
#include "playtests/windows/HomeRun.h"

TEST_CASE_FIXTURE(HomeRun, "a new player picks a name, and reads at once what is wrong with it") {
  auto* screen = menu->Get<QV::Gui::PickNameScreen>();
  bool isDone = false;
  screen->ShowScreen([&] { isDone = true; });
  REQUIRE(waitToSee("PickNameScreen"));
  run.wait(0.5);
  auto& field = *screen->object().below<engine::TextField>();
  auto& problem = *screen->object().find("NameInfoText")->get<engine::Label>();
  // Kept so that the end of the test can prove a change: had the player been called "Ada" from the
  // start, the name check alone would pass for nothing.
  const std::string before = player->data.playerName();

  struct Case {
    const char *name, *problem;
    bool isByEnter = false;
  };
  for (const Case& example : std::initializer_list<Case>{{"Al", "ID_NameNotEnoughCharacters"},
                                                         {"Al", "ID_NameNotEnoughCharacters", true},
                                                         {" Ada", "ID_NameCantBeginWithSpace"},
                                                         {"A  da", "ID_NameWrongSpaces"},
                                                         {"A_ da", "ID_NameWrongSpaces"},
                                                         {"<b>Ada", "ID_YouHaveUsedUnsupportedCharacters"},
                                                         {"A_da B", ""},
                                                         {"Ada   ", "", true}}) {
    CAPTURE(example.name);
    field.setText("");
    field.select();
    run.type(example.name);
    // Read before Enter or the button is pressed, since the problem must show while typing. An
    // empty problem stands for a good name and an empty label.
    CHECK(problem.text() == (*example.problem ? screen->localization()->LocalizeFormat(example.problem, 3) : ""));
    if (example.isByEnter) run.key(engine::Key::Enter);
    else run.tap("PickNameScreen/Page/NameChangeCoreGui/ChangeButton/Continue");
    // "A_da B" already sets isDone, so for "Ada   " it is the name check after the loop that shows
    // Enter was taken and the trailing spaces dropped.
    CHECK(isDone == (*example.problem == '\0'));
  }
  CHECK(player->data.playerName() == "Ada");
  CHECK(before != "Ada");
}
