#pragma once
#include <string>

#include "simulation/model/Commands.h"

namespace QV::Gui {

// A command that a developer sends to a match, and when: "DebugAddXpCommand=50@3.5" is sent 3.5 seconds after the
// start.
struct TimedCommand {
  Command command;
  double at = 0;  // seconds

  // The text has the values in the order of the command's fields, with commas between them; missing ones are 0. If the
  // text is wrong, an exception says why.
  static TimedCommand of(const std::string& text);
};

}  // namespace QV::Gui
