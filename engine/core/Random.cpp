/*
 * Draws random numbers from one state that the whole program shares, so the same seed and the same
 * order of calls give the same numbers.
 */
#include "engine/core/Random.h"

#include <random>

namespace engine {

uint64_t Random::s_State = uint64_t(std::random_device()()) << 32 | std::random_device()();

uint64_t Random::next() {  // SplitMix64
  uint64_t x = s_State += 0x9e3779b97f4a7c15;
  x = (x ^ x >> 30) * 0xbf58476d1ce4e5b9;
  x = (x ^ x >> 27) * 0x94d049bb133111eb;
  return x ^ x >> 31;
}

// A float holds 24 bits exactly, so the largest result is 16777215 / 16777216 and never rounds up
// to 1.
float Random::unit() { return float(next() >> 40) / float(1 << 24); }

int Random::between(int from, int below) {
  if (below <= from) return from;
  // Counted in 64 bits, as the distance between two ints can exceed an int.
  uint64_t count = uint64_t(int64_t(below) - from);
  // Scales 32 random bits to the count: with 6 numbers, a draw of half the range gives 3.
  return int(int64_t(from) + int64_t((next() >> 32) * count >> 32));
}

}  // namespace engine
