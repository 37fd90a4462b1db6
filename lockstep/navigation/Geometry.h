#pragma once
// Geometry on raw values. turn() and along() are exact: a map is far smaller than 2^15 units, so their products fit
// into 64 bits.

#include "lockstep/numbers/Roots.h"
#include "lockstep/numbers/Vec2.h"

inline int64_t turn(Vec2 a, Vec2 b, Vec2 c) {  // > 0: c lies to the left of the way from a to b
  return (b.x.raw - a.x.raw) * (c.y.raw - a.y.raw) - (b.y.raw - a.y.raw) * (c.x.raw - a.x.raw);
}
// How far turn(a, b, c) may be from 0 for a point c on the line from a to b, as the coordinates of c are rounded.
inline int64_t rounding(Vec2 a, Vec2 b) { return 2 * (std::abs(b.x.raw - a.x.raw) + std::abs(b.y.raw - a.y.raw)); }
inline int64_t along(Vec2 a, Vec2 b, Vec2 c) {
  return (b.x.raw - a.x.raw) * (c.x.raw - a.x.raw) + (b.y.raw - a.y.raw) * (c.y.raw - a.y.raw);
}

inline Vec2 between(Vec2 a, Vec2 b, int64_t part, int64_t whole) {
  auto mix = [=](Fixed from, Fixed to) {
    return Fixed::fromRaw(from.raw + int64_t(__int128(to.raw - from.raw) * part / whole));
  };
  return {mix(a.x, b.x), mix(a.y, b.y)};
}

inline Vec2 closestOnSegment(Vec2 a, Vec2 b, Vec2 point) {
  int64_t part = along(a, b, point), whole = along(a, b, b);
  return part <= 0 ? a : part >= whole ? b : between(a, b, part, whole);
}

// The distance in raw units. Never 0 for two different points.
inline int64_t length(Vec2 a, Vec2 b) { return int64_t(roots::whole(uint64_t(along(a, b, b)))); }
