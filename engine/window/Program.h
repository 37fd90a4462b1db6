#pragma once
#include <functional>

#include "engine/window/Window.h"
#include "tools/options/Options.h"

namespace engine {

// The options that every program with a window has, beside its own.
struct ProgramOptions {
  ProgramOptions(int argc, char** argv, std::vector<Option> own = {});  // reads all of them

  Vector2 size;     // of the window, in pixels; 0: the program's usual size
  float notch = 0;  // pixels at the upper edge that a camera would cover
  std::string record, script, watched, data;
  int drawEach = 0;  // draws one frame of so many; 0: all of a visible window, none of a hidden one
};

// For an option: reads a text such as "540x960" into `size`.
std::function<void(const std::string&)> sizeInto(Vector2& size);

// Makes the engine and a window, calls start, and runs until the program quits. The result is its exit code: the number
// of commands that a script couldn't carry out.
int runProgram(const ProgramOptions& asked, Window::Options options, const std::function<void(Engine&)>& start);

}  // namespace engine
