#pragma once
#include <functional>

#include "engine/window/Window.h"
#include "tools/options/Options.h"

namespace engine {

// What one may ask of every program with a window, beside its own options.
struct ProgramOptions {
  ProgramOptions(int argc, char** argv, std::vector<Option> own = {});  // reads all of them

  Vector2 size;     // of the window, in pixels; 0: the program's own
  float notch = 0;  // pixels
  std::string record, script, watched, data;
  int drawEach = 0;  // frame; 0: every one that somebody sees
};

// "540x960"
std::function<void(const std::string&)> sizeInto(Vector2& size);

// Makes the engine and a window, calls start, and runs until the program quits. The result is its exit code: the number
// of commands that a script couldn't carry out.
int runProgram(const ProgramOptions& asked, Window::Options options, const std::function<void(Engine&)>& start);

}  // namespace engine
