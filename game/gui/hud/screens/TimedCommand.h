#pragma once
#include <string>

#include "simulation/model/Commands.h"

namespace QV::Gui {

// What a developer does to a match: "DebugAddXpCommand=50@3.5" three and a half seconds after its start.
struct TimedCommand {
  Command command;
  double at = 0;  // seconds

  // Values stand in the order of the command's fields, with a comma between them; those that are missing stay 0. Throws
  // the sentence that says what is wrong.
  static TimedCommand of(const std::string& text);
};

}  // namespace QV::Gui
