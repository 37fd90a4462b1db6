#pragma once
// Roots and angles that Fixed and the vectors share. They work on whole numbers, before anything is rounded.

#include "lockstep/numbers/Fixed.h"

namespace roots {
uint64_t whole(uint64_t square);  // the square root of a whole number, rounded down
Fixed arc(int64_t y, int64_t x);  // the angle of the vector x, y, as atan2 gives it; 0 for the zero vector
struct Heading {
  Fixed sine, cosine;
};
Heading heading(Fixed radians);  // the sine and the cosine of an angle
}  // namespace roots
