#pragma once
// Fixed point: 16 fraction bits in a signed 64-bit raw value. The only kind of fraction in the simulation.
//
// A product is (a * b) >> 16: it wraps on overflow and rounds down. Quotients truncate toward zero; x / 0 is 0. Each
// operation rounds its result. So all participants must compute a formula in the same order.

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

struct Fixed {
  int64_t raw = 0;

  static constexpr int FRACTION_BITS = 16;

  constexpr Fixed() = default;
  constexpr Fixed(int whole) : raw(int64_t(whole) << FRACTION_BITS) {}
  constexpr Fixed(double) = delete;  // floating point has no place here; write "0.5_fp" or ratio(1, 2)

  static constexpr Fixed fromRaw(int64_t raw) {
    Fixed f;
    f.raw = raw;
    return f;
  }
  static constexpr Fixed ratio(int64_t numerator, int64_t denominator) {
    return fromRaw(quotient(numerator << FRACTION_BITS, denominator));
  }
  // Reads exact decimal text such as "-12.5". Digits beyond the precision are cut off. False if the text is no number.
  static bool parse(std::string_view text, Fixed& value);
  std::string text() const;  // shortest decimal text that parses to this value

  constexpr int floor() const { return int(raw >> FRACTION_BITS); }
  constexpr int round() const { return int((raw + (1 << (FRACTION_BITS - 1))) >> FRACTION_BITS); }  // halves go up
  constexpr int ceil() const { return int((raw + (1 << FRACTION_BITS) - 1) >> FRACTION_BITS); }

  friend constexpr auto operator<=>(Fixed a, Fixed b) = default;

  constexpr Fixed operator-() const { return fromRaw(-raw); }
  constexpr Fixed& operator+=(Fixed b) {
    raw += b.raw;
    return *this;
  }
  constexpr Fixed& operator-=(Fixed b) {
    raw -= b.raw;
    return *this;
  }
  constexpr Fixed& operator*=(Fixed b) {
    raw = (raw * b.raw) >> FRACTION_BITS;
    return *this;
  }
  constexpr Fixed& operator/=(Fixed b) {
    raw = quotient(raw << FRACTION_BITS, b.raw);
    return *this;
  }
  friend constexpr Fixed operator+(Fixed a, Fixed b) { return a += b; }
  friend constexpr Fixed operator-(Fixed a, Fixed b) { return a -= b; }
  friend constexpr Fixed operator*(Fixed a, Fixed b) { return a *= b; }
  friend constexpr Fixed operator/(Fixed a, Fixed b) { return a /= b; }
  // Whole numbers multiply and divide the raw value directly, without a shift: so the product isn't rounded, and also a
  // large value can be divided without overflow.
  friend constexpr Fixed operator*(Fixed a, int n) { return fromRaw(a.raw * n); }
  friend constexpr Fixed operator*(int n, Fixed a) { return fromRaw(a.raw * n); }
  friend constexpr Fixed operator/(Fixed a, int n) { return fromRaw(quotient(a.raw, n)); }

 private:
  // Dividing by 0 gives 0. For -1 it multiplies instead: dividing the lowest number by -1 crashes on some processors.
  static constexpr int64_t quotient(int64_t a, int64_t b) { return uint64_t(b) + 1 < 2 ? a * b : a / b; }
};

// 0.5_fp: read digit by digit at compile time, never through a floating-point number.
consteval Fixed operator""_fp(const char* text) {
  int64_t whole = 0, fraction = 0, scale = 1;
  bool point = false;
  for (; *text; text++) {
    if (*text == '.') {
      point = true;
      continue;
    }
    if (*text == '\'') continue;
    if (*text < '0' || *text > '9') throw "a fixed-point literal has digits and one point";
    if (!point) whole = whole * 10 + (*text - '0');
    else if (scale < 1'000'000'000'000) {
      fraction = fraction * 10 + (*text - '0');
      scale *= 10;
    }
  }
  return Fixed::fromRaw((whole << Fixed::FRACTION_BITS) + (fraction << Fixed::FRACTION_BITS) / scale);
}

namespace fixed {
inline constexpr Fixed SMALLEST = Fixed::fromRaw(1);
// Stands for infinity, for example as the first distance in a search for the nearest thing. It is just below 32768, so
// a search that compares squared distances finds nothing that is more than 181 units away.
inline constexpr Fixed LARGEST = Fixed::fromRaw(0x7fffffff);
inline constexpr Fixed PI = Fixed::fromRaw(205887);
inline constexpr Fixed TWO_PI = Fixed::fromRaw(411774);
inline constexpr Fixed HALF_PI = Fixed::fromRaw(102943);
inline constexpr Fixed QUARTER_PI = Fixed::fromRaw(51471);

constexpr Fixed abs(Fixed a) { return a.raw < 0 ? -a : a; }
constexpr Fixed min(Fixed a, Fixed b) { return b < a ? b : a; }
constexpr Fixed max(Fixed a, Fixed b) { return a < b ? b : a; }
constexpr Fixed clamp(Fixed a, Fixed low, Fixed high) { return a < low ? low : high < a ? high : a; }
constexpr Fixed clamp01(Fixed a) { return clamp(a, 0, 1); }
constexpr Fixed lerp(Fixed from, Fixed to, Fixed t) { return from + (to - from) * clamp01(t); }
constexpr Fixed moveTowards(Fixed from, Fixed to, Fixed step) {
  return abs(to - from) <= step ? to : from < to ? from + step : from - step;
}

Fixed sqrt(Fixed a);  // rounds down; 0 for negative values
Fixed sin(Fixed radians);
Fixed cos(Fixed radians);
Fixed atan2(Fixed y, Fixed x);
Fixed acos(Fixed a);                             // the argument is limited to -1..1
Fixed turn(Fixed from, Fixed to);                // the shorter way round: -PI to PI
Fixed lerpAngle(Fixed from, Fixed to, Fixed t);  // along the shorter arc
}  // namespace fixed
