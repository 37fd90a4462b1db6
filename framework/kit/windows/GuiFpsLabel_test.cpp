/*
 * Builds a project with a frame counter, lets it run at a steady rate and then displays it, to
 * check the place and the text of its label.
 */
#include "framework/kit/windows/GuiFpsLabel.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "engine/core/Rect.h"
#include "engine/interface/Label.h"
#include "framework/basics/TestFolder.h"
#include "framework/modules/Project.h"

using namespace Corvane::Core;

TEST_CASE("the text of a counter stands in its corner of the screen, and follows it") {
  TestFolder folder;
  engine::Engine engine;
  folder.write("Project.template",
               "Project off + CoreManager + ModuleManager\n  Modules\n    Counters FPSModule\n      Data\n        "
               "Frames FPSCounter\n");
  auto& container = Project::start().container();
  FPSCounter& frames = *container.get<FPSModule>().GetCounter<FPSCounter>();
  // Steps of 0.1 seconds give the average of 10 frames a second that is expected below.
  for (int i = 0; i < 100; i++) engine.step(0.1);

  engine::Object& screen = engine::Object::create("Screen");
  screen.add<engine::Rect>().setSize({400, 800});
  engine::Object& display = engine::Object::create("Counters", &screen);
  display.add<engine::Rect>().setSize({400, 800});
  // This must come before the display is added, which reads the corner when it creates the label.
  frames.alignment = FPSAnchor::BottomRight;
  container.bindNew<GuiFpsDisplay>(display);
  engine::Label& shown = *display.find("Frames")->get<engine::Label>();
  // Positions count from the middle of the 400 by 800 screen: its lower right corner is {200,
  // -400}, and the default offset of 20 leads inwards.
  CHECK(shown.object().position() == engine::Vector3{180, -380, 0});
  CHECK(shown.text().find("AVG: 10") != std::string::npos);
  // Activating the counter again discards its average, and one short frame isn't enough for a new
  // one.
  frames.SetActive(true);
  engine.step(0.02);
  CHECK(shown.text().find("AVG") == std::string::npos);
}
