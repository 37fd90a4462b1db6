#pragma once
#include <functional>

namespace QV::Events {

// The player wants to play while all his places for crates are full: what the battle brings would be lost.
struct CrateReminderNeeded {
  std::function<void()> play;  // starts the battle all the same
};

}  // namespace QV::Events
