#pragma once
// Who touches a thing, such as a trap. As long as the touch lasts, the thing hurts only once.

#include <algorithm>

#include "lockstep/state/Record.h"

struct Contacts {
  struct Touch {
    int32_t onFrame = 0;  // of the latest touch
    EntityRef who;
    FIELDS(onFrame, who)
  };
  std::array<Touch, 8> latest{};  // a crowd of zombies needs more than four
  FIELDS(latest)

  // Whether `who` touched the thing at most `gap` frames ago. Then this is still the same touch.
  bool goesOn(int32_t frame, EntityRef who, int32_t gap) {
    for (Touch& touch : latest)
      if (touch.who == who && frame - touch.onFrame <= gap) {
        touch.onFrame = frame;
        return true;
      }
    return false;
  }
  // Replaces the oldest touch.
  void begin(int32_t frame, EntityRef who) { *std::ranges::min_element(latest, {}, &Touch::onFrame) = {frame, who}; }
};
