#pragma once
// Roots and angles that Fixed and the vectors share. They work on whole numbers, before anything is rounded.

#include "lockstep/numbers/Fixed.h"

namespace roots {
uint64_t whole(uint64_t square);  // rounds down
Fixed arc(int64_t y, int64_t x);  // the angle of a vector of any length, as by atan2; 0 for 0, 0
struct Heading {
  Fixed sine, cosine;
};
Heading heading(Fixed radians);  // both at once
}  // namespace roots
