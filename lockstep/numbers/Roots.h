#pragma once
// Square roots and angles, for Fixed and the vectors. whole() and arc() take integers, so that sums of products needn't
// be rounded to Fixed first.

#include "lockstep/numbers/Fixed.h"

namespace roots {
uint64_t whole(uint64_t square);  // the square root of a whole number, rounded down
Fixed arc(int64_t y, int64_t x);  // the angle of the vector x, y, as atan2 gives it; 0 for the zero vector
struct Heading {
  Fixed sine, cosine;
};
Heading heading(Fixed radians);  // the sine and the cosine of an angle
}  // namespace roots
