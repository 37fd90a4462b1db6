#include "lockstep/numbers/Vec2.h"

#include "lockstep/numbers/Roots.h"

// The squares aren't rounded before the root is taken, so that short vectors keep their length.
Fixed Vec2::length() const {
  return Fixed::fromRaw(int64_t(roots::whole(uint64_t(x.raw * x.raw) + uint64_t(y.raw * y.raw))));
}

Vec2 Vec2::normalized() const {
  Fixed size = length();
  return size == 0 ? Vec2() : Vec2{x / size, y / size};
}

Fixed distance(Vec2 a, Vec2 b) { return (a - b).length(); }

Vec2 rotate(Vec2 v, Fixed radians) {
  const auto [sine, cosine] = roots::heading(radians);
  return {v.x * cosine - v.y * sine, v.x * sine + v.y * cosine};
}

Fixed signedAngle(Vec2 from, Vec2 to) {
  auto part = [](Fixed a, Fixed b) { return (a.raw * b.raw) >> 1; };  // half, so that the sum of two can't wrap
  return roots::arc(part(from.x, to.y) - part(from.y, to.x), part(from.x, to.x) + part(from.y, to.y));
}

Vec2 moveTowards(Vec2 from, Vec2 to, Fixed step) {
  Fixed way = distance(from, to);
  return way <= step ? to : from + (to - from) * (step / way);
}

Vec2 lerp(Vec2 from, Vec2 to, Fixed t) { return {fixed::lerp(from.x, to.x, t), fixed::lerp(from.y, to.y, t)}; }
