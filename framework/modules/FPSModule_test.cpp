/*
 * Runs the counters in a real engine with time steps of a chosen length, and compares their values
 * and coloured text with figures that can be worked out by hand.
 */
#include "framework/modules/FPSModule.h"

#include <doctest/doctest.h>

#include "engine/core/Engine.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/modules/Project.h"

using namespace Corvane::Core;

TEST_CASE("the frame counter knows the slow tenth and the average") {
  HeardLog log;
  TestFolder folder;
  engine::Engine engine;
  folder.write("Project.template",
               "Project off + CoreManager + ModuleManager\n  Modules\n    Counters FPSModule\n      Data\n        "
               "Frames FPSCounter\n"
               "        Memory MemoryCounter\n        Device DeviceCounter counterEnabled=no\n");
  FPSModule& module = Project::start().container().get<FPSModule>();
  engine.step(0.02);
  FPSCounter& frames = *module.GetCounter<FPSCounter>();
  CHECK(frames.minimumFPS() == -1);
  // 0 lies below the critical level of 10, hence the critical colour, whose red 0.976 * 255 rounds
  // to 249, F9.
  CHECK(frames.getUpdatedText() == "<color=#F95B5B><b>FPS: 0</b></color>");
  CHECK(module.GetCounter<DeviceCounter>() == nullptr);
  CHECK(module.GetCounter<MemoryCounter>()->getUpdatedText().starts_with("<color=#EAEE65><b>MEM (total): "));
  // Both rates last five seconds, so they weigh the same: (8 + 16) / 2 = 12. Counted per frame, 40
  // and 80 frames would give 13.3.
  for (double length : {0.125, 0.0625})  // 8 and 16 frames in a second
    for (double time = 0; time < 5; time += length) engine.step(length);
  CHECK(frames.minimumFPS() == 8);
  CHECK(frames.maximumFPS() == 16);
  CHECK(frames.averageFPS() == 12);
  frames.SetActive(true);
  CHECK(frames.fpsSamples().empty());
}
