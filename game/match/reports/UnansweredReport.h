#pragma once
// The report of a battle that the server hasn't answered yet, as it is kept on the device.

#include <map>
#include <string>

#include "tools/names/Fields.h"

namespace QV::Game {

struct UnansweredReport {
  std::string accountId;                    // whose battle it was
  std::map<std::string, std::string> form;  // empty: all reports were answered
  int refusals = 0;
  FIELDS(accountId, form, refusals)
};

}  // namespace QV::Game
