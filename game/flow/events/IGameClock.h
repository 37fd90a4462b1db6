#pragma once
#include <cstdint>

namespace QV {

// Knows how long the player has played, for features that count playing time instead of days.
class IGameClock {
 public:
  virtual ~IGameClock() = default;
  virtual int64_t GetTotalGameTime() const = 0;  // seconds, in menus and battles
};

}  // namespace QV
