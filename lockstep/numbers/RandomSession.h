#pragma once
// A random generator that is plain data: it lives in the state, is copied and rolled back with it, and every
// participant draws the same numbers in the same order. An empty range gives its lower end, and draws a number as well.
// Algorithm: PCG32 (64-bit linear congruential state, permuted 32-bit output).

#include "lockstep/numbers/Fixed.h"

struct RandomSession {
  uint64_t state = 0;
  uint64_t increment = 0;

  RandomSession() = default;
  explicit RandomSession(int32_t seed);

  uint32_t nextRaw();
  int32_t nextInt(int32_t low, int32_t high);  // low <= result < high
  Fixed nextFixed(Fixed low, Fixed high);      // low <= result < high
  Fixed nextFraction();                        // 0 <= result < 1
  friend constexpr bool operator==(const RandomSession&, const RandomSession&) = default;
};
