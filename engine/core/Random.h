#pragma once
// Random numbers for everything outside a match; matches have their own. A script sets the seed, so that its runs are
// the same.

#include <cstdint>

namespace engine {

class Random {
 public:
  static float unit();                      // 0 <= x < 1
  static int between(int from, int below);  // from <= n < below; from, if there is no such number
  static float between(float from, float to) { return from + (to - from) * unit(); }
  static void setSeed(uint64_t seed) { s_State = seed; }

 private:
  static uint64_t next();
  static uint64_t s_State;
};

}  // namespace engine
