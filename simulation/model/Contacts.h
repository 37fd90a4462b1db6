#pragma once
// Who touches something that hurts each of them once, for as long as he touches it.

#include <algorithm>

#include "lockstep/state/Record.h"

struct Contacts {
  struct Touch {
    int32_t onFrame = 0;  // of the last one
    EntityRef who;
    FIELDS(onFrame, who)
  };
  std::array<Touch, 8> latest{};  // four were too few for a crowd of zombies
  FIELDS(latest)

  // Whether he touched it at most `gap` frames ago. Then he still does.
  bool goesOn(int32_t frame, EntityRef who, int32_t gap) {
    for (Touch& touch : latest)
      if (touch.who == who && frame - touch.onFrame <= gap) {
        touch.onFrame = frame;
        return true;
      }
    return false;
  }
  // In the place of the oldest one.
  void begin(int32_t frame, EntityRef who) { *std::ranges::min_element(latest, {}, &Touch::onFrame) = {frame, who}; }
};
