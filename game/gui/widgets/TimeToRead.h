#pragma once
#include "engine/core/Time.h"

namespace QV::Gui {

// Guards against hasty presses: a player who presses twice at once hasn't read what the second press would do, such as
// to pay the next price.
class TimeToRead {
 public:
  void begin() { m_Begun = engine::Time::unscaledNow(); }
  bool isOver() const { return engine::Time::unscaledNow() >= m_Begun + SECONDS; }

 private:
  static constexpr double SECONDS = 0.4;
  double m_Begun = -SECONDS;
};

}  // namespace QV::Gui
