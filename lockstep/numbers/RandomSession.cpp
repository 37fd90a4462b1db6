/*
 * Each draw moves the state on by one step and makes its result from the state before it, so the
 * number of draws, not their kind or range, decides what comes next.
 */
#include "lockstep/numbers/RandomSession.h"

namespace {
constexpr uint64_t MULTIPLIER = 6364136223846793005u;
}

RandomSession::RandomSession(int32_t seed) : increment(2 * uint64_t(uint32_t(seed)) + 1) {
  nextRaw();
  state += uint32_t(seed);
  nextRaw();
}

uint32_t RandomSession::nextRaw() {
  uint64_t old = state;
  state = old * MULTIPLIER + increment;
  return std::rotr(uint32_t(((old >> 18) ^ old) >> 27), int(old >> 59));
}

int32_t RandomSession::nextInt(int32_t low, int32_t high) {
  uint32_t draw = nextRaw();
  if (high <= low) return low;
  uint64_t range = uint64_t(int64_t(high) - low);
  // Scales the draw instead of taking a remainder: from -3 to 4 the range is 7, a draw of 2^31
  // gives 7 * 2^31 >> 32 = 3, and the result is 0.
  return int32_t(low + int64_t((draw * range) >> 32));
}

Fixed RandomSession::nextFixed(Fixed low, Fixed high) {
  uint32_t draw = nextRaw();
  if (high <= low) return low;
  return Fixed::fromRaw(low.raw + int64_t(((unsigned __int128)(draw)*uint64_t(high.raw - low.raw)) >> 32));
}

Fixed RandomSession::nextFraction() { return nextFixed(0, 1); }
