// Square roots by Newton's method, sines and arcs by short series: whole numbers only, with 30 and more fraction bits
// inside, so that results are exact to the last of the 16 bits that remain.

#include "lockstep/numbers/Fixed.h"

#include <array>
#include <bit>

#include "lockstep/numbers/Roots.h"

namespace {
constexpr int64_t ONE = 1 << 30;
constexpr int64_t HALF_PI_32 = 6746518852;  // with 32 fraction bits

constexpr int64_t times(int64_t a, int64_t b) { return (a * b) >> 30; }

// The sine of an angle from 0 to a quarter turn. Angle and result have 30 fraction bits.
int64_t sineOfQuarter(int64_t x) {
  int64_t square = times(x, x);
  // All values fit into 32 bits without a sign, where dividing by a constant is fast.
  auto term = [square](uint32_t divisor, int64_t rest) { return ONE - uint32_t(times(square, rest)) / divisor; };
  return times(x, term(2 * 3, term(4 * 5, term(6 * 7, term(8 * 9, term(10 * 11, ONE))))));
}

// An angle as a number of whole quarter turns, and the rest of it with 32 fraction bits.
struct Quarters {
  int64_t count, rest;

  explicit Quarters(Fixed radians) : count((radians.raw << 16) / HALF_PI_32), rest((radians.raw << 16) % HALF_PI_32) {
    if (rest >= 0) return;
    rest += HALF_PI_32;
    count--;
  }
  Fixed sine(int more = 0) const {
    int64_t quarter = count + more;
    int64_t value = (sineOfQuarter((quarter & 1 ? HALF_PI_32 - rest : rest) >> 2) + (1 << 13)) >> 14;
    return Fixed::fromRaw(quarter & 2 ? -value : value);
  }
  Fixed cosine() const { return sine(1); }
};

// The angle whose tangent is `slope`, from 0 to 1. Slope and result have 30 fraction bits.
int64_t arcOfSlope(int64_t slope) {
  constexpr int64_t EIGHTH_TURN = HALF_PI_32 >> 3, TAN_OF_SIXTEENTH = 444758425;
  int64_t base = 0;
  if (slope > TAN_OF_SIXTEENTH) {
    base = EIGHTH_TURN;
    slope = ((slope - ONE) << 30) / (slope + ONE);
  }
  int64_t square = times(slope, slope), sum = ONE / 17;
  for (int64_t part : {ONE / 15, ONE / 13, ONE / 11, ONE / 9, ONE / 7, ONE / 5, ONE / 3, ONE})
    sum = part - times(square, sum);
  return base + times(slope, sum);
}

// The first eight bits of a number's square root, looked up by the first eight bits of the number.
constexpr std::array<uint8_t, 192> FIRST_BITS = [] {
  std::array<uint8_t, 192> roots{};
  for (uint32_t i = 0, root = 128; i < roots.size(); i++) {
    while (root < 255 && (root + 1) * (root + 1) <= (i + 64) * 256 + 128) root++;
    roots[i] = uint8_t(root);
  }
  return roots;
}();
}  // namespace

uint64_t roots::whole(uint64_t square) {
  if (square == 0) return 0;
  int shift = std::countl_zero(square) & ~1;
  uint64_t full = square << shift, root = FIRST_BITS[(full >> 56) - 64];
  root = (root << 7) + uint32_t(full >> 41) / uint32_t(root);
  root = (root << 15) + (full >> 17) / root;
  root >>= shift / 2;
  while (root * root - 1 >= square) root--;  // Newton's method ends at the root or above it
  return root;
}

Fixed fixed::sqrt(Fixed a) {
  if (a.raw <= 0) return 0;
  bool large = a.raw >> 47;  // a.raw << 16 could overflow; without it, the root has only 8 bits of fraction
  return Fixed::fromRaw(int64_t(large ? roots::whole(uint64_t(a.raw)) << 8 : roots::whole(uint64_t(a.raw) << 16)));
}

Fixed fixed::sin(Fixed radians) { return Quarters(radians).sine(); }
Fixed fixed::cos(Fixed radians) { return Quarters(radians).cosine(); }

roots::Heading roots::heading(Fixed radians) {
  const Quarters quarters(radians);
  return {quarters.sine(), quarters.cosine()};
}

Fixed roots::arc(int64_t y, int64_t x) {
  uint64_t width = y < 0 ? -uint64_t(y) : uint64_t(y), length = x < 0 ? -uint64_t(x) : uint64_t(x);
  if (width == 0 && length == 0) return 0;
  bool steep = width > length;
  if (steep) std::swap(width, length);
  if (int excess = std::bit_width(length) - 33; excess > 0) {
    width >>= excess;
    length >>= excess;
  }
  int64_t angle = arcOfSlope(int64_t((width << 30) / length));
  if (steep) angle = (HALF_PI_32 >> 2) - angle;
  if (x < 0) angle = (HALF_PI_32 >> 1) - angle;
  angle = (angle + (1 << 13)) >> 14;
  return Fixed::fromRaw(y < 0 ? -angle : angle);
}

Fixed fixed::atan2(Fixed y, Fixed x) { return roots::arc(y.raw, x.raw); }

Fixed fixed::acos(Fixed a) {
  a = clamp(a, -1, 1);
  int64_t one = int64_t(1) << 32;
  return roots::arc(int64_t(roots::whole(uint64_t(one - a.raw * a.raw))), a.raw);
}

Fixed fixed::turn(Fixed from, Fixed to) {
  Fixed way = Fixed::fromRaw((to - from).raw % TWO_PI.raw);
  if (way > PI) way -= TWO_PI;
  if (way < -PI) way += TWO_PI;
  return way;
}

Fixed fixed::lerpAngle(Fixed from, Fixed to, Fixed t) { return from + turn(from, to) * clamp01(t); }

bool Fixed::parse(std::string_view text, Fixed& value) {
  bool negative = text.starts_with('-');
  if (negative) text.remove_prefix(1);
  int64_t whole = 0, fraction = 0, scale = 1;
  bool point = false, digits = false;
  for (char c : text) {
    if (c == '.' && !point) {
      point = true;
      continue;
    }
    if (c < '0' || c > '9') return false;
    digits = true;
    if (!point) whole = whole * 10 + (c - '0');
    else if (scale < 1'000'000'000'000) {
      fraction = fraction * 10 + (c - '0');
      scale *= 10;
    }
    if (whole >> 46) return false;
  }
  if (!digits) return false;
  value.raw = (whole << FRACTION_BITS) + (fraction << FRACTION_BITS) / scale;
  if (negative) value.raw = -value.raw;
  return true;
}

std::string Fixed::text() const {
  uint64_t magnitude = raw < 0 ? -uint64_t(raw) : uint64_t(raw), fraction = magnitude & 0xffff;
  std::string text = (raw < 0 ? "-" : "") + std::to_string(magnitude >> FRACTION_BITS);
  if (fraction == 0) return text;
  // Five decimal digits are always enough to tell all fractions apart.
  for (uint64_t digits = 1, scale = 10;; digits++, scale *= 10) {
    uint64_t decimal = (fraction * scale + 0xffff) >> FRACTION_BITS;
    if ((decimal << FRACTION_BITS) / scale != fraction) continue;
    std::string tail = std::to_string(decimal);
    return text + "." + std::string(digits - tail.size(), '0') + tail;
  }
}
