#pragma once
#include <functional>

#include "engine/window/Window.h"

namespace engine {

// A program with a window: makes the engine, calls start, and runs until the program quits. Every such program takes
//
//   --size 1170x540       another window
//   --notch 60            as if a camera covered so many pixels at the upper edge, and a bar half as many at the lower
//   --record FILE         writes down touches, keys and time
//   --script FILE         plays such a recording, or what somebody wrote (ScriptedRun.h), without a visible window
//   --watch FILE          the same, to be seen
//   --draw N              draws each N-th frame; without a visible window none is drawn but those of pictures
//   --data FOLDER         where the program keeps its files
//
// The result is the program's exit code: the number of commands that a script couldn't carry out.
int runProgram(int argc, char** argv, Window::Options options, const std::function<void(Engine&)>& start);

}  // namespace engine
