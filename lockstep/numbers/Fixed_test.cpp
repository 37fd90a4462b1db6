/*
 * Compares fixed-point roots, angles, quotients, vectors and decimal text with floating-point
 * results or exact raw values. Tolerances are close to one raw step, 1/65536 or about 1.53e-5,
 * where a single rounding is expected, and wider where several add up.
 */
#include "lockstep/numbers/Fixed.h"

#include <doctest/doctest.h>

#include <cmath>

#include "lockstep/numbers/Vec2.h"

// Simulations never use floating point. Here it only checks their results.
static double real(Fixed a) { return double(a.raw) / 65536; }

TEST_CASE("roots, sines and arcs are right to the last bit or two") {
  // 2^46 is the highest power of two below the limit where fixed::sqrt changes to 8 fraction bits.
  for (int64_t raw : {int64_t(1), int64_t(655), int64_t(65536), int64_t(131072), int64_t(0x7fffffff), int64_t(1) << 46})
    CHECK(std::abs(real(fixed::sqrt(Fixed::fromRaw(raw))) - std::sqrt(raw / 65536.0)) < 2e-5);
  CHECK(fixed::sqrt(16) == 4);
  CHECK(fixed::sqrt(-1) == 0);

  double worstSine = 0, worstArc = 0;
  // About -15.3 to 15.3 radians, more than two turns each way, so that negative angles and the
  // reduction to quarter turns are covered.
  for (int64_t raw = -1'000'000; raw < 1'000'000; raw += 997) {
    Fixed angle = Fixed::fromRaw(raw);
    worstSine = std::max({worstSine, std::abs(real(fixed::sin(angle)) - std::sin(real(angle))),
                          std::abs(real(fixed::cos(angle)) - std::cos(real(angle)))});
    Fixed y = Fixed::fromRaw(raw * 7 % 400'000), x = Fixed::fromRaw(raw * 13 % 300'000);
    worstArc = std::max(worstArc, std::abs(real(fixed::atan2(y, x)) - std::atan2(real(y), real(x))));
  }
  CHECK(worstSine < 1.6e-5);
  CHECK(worstArc < 1.6e-5);
  CHECK(fixed::sin(0) == 0);
  CHECK(fixed::cos(0) == 1);
  // A y of 0 counts as positive, so the result is PI and not -PI.
  CHECK(fixed::atan2(0, -1) == fixed::PI);
  CHECK(fixed::acos(2) == 0);
}

TEST_CASE("products round down, quotients toward zero, and no division stops the processor") {
  Fixed smallest = Fixed::fromRaw(1), lowest = Fixed::fromRaw(INT64_MIN);
  CHECK((-smallest * 0.5_fp).raw == -1);
  CHECK((-smallest / 2).raw == 0);
  CHECK((Fixed(-7) / Fixed(2)).raw == -(7 << 15));
  CHECK(Fixed(5) / 0 == 0);
  CHECK(Fixed(5) / Fixed(0) == 0);
  CHECK(lowest / -1 == lowest);
  // The division first shifts -2^47 left by 16 bits, which gives INT64_MIN, and then divides by a
  // raw -1.
  CHECK((Fixed::fromRaw(INT64_MIN >> 16) / -smallest).raw == INT64_MIN);
}

TEST_CASE("angles take the shorter way round") {
  // From 3 to -3 the shorter way is about +0.28 across PI. The result, about 3.28, isn't wrapped
  // back.
  CHECK(fixed::lerpAngle(3, -3, 1) > 3);
  CHECK(std::abs(real(signedAngle(Vec2::up(), Vec2::right())) + std::acos(-1) / 2) < 2e-5);
  CHECK(signedAngle({0, 5}, {0, 0}) == 0);
  CHECK(std::abs(real(signedAngle(Vec2::up(), rotate(Vec2::up(), 1))) - 1) < 5e-5);
}

TEST_CASE("short vectors keep their length") {
  // The raw values are 196 and 262. Squared as Fixed they would round down to 0 and 1, giving a
  // length of about 0.0039 instead of 0.005.
  Vec2 v{0.003_fp, 0.004_fp};
  CHECK(std::abs(real(v.length()) - 0.005) < 4e-5);
  CHECK(std::abs(real(v.normalized().length()) - 1) < 1e-2);
  CHECK(moveTowards({0, 0}, {3, 4}, 10) == Vec2{3, 4});
}

TEST_CASE("decimal text is exact and comes back shortest") {
  struct Row {
    const char* text;
    int64_t raw;
  };
  // 0.1 is 6553.6 raw steps and is cut to 6553, yet text() must find "0.1" again.
  for (Row row : {Row{"0", 0}, Row{"12.5", 819200}, Row{"-0.25", -16384}, Row{"0.1", 6553}, Row{"0.00002", 1},
                  Row{"655.36", 42949672}}) {
    Fixed value;
    REQUIRE(Fixed::parse(row.text, value));
    CHECK(value.raw == row.raw);
    CHECK(value.text() == row.text);
  }
  for (int64_t raw = -70'000; raw < 70'000; raw += 13) {
    Fixed value;
    CHECK((Fixed::parse(Fixed::fromRaw(raw).text(), value) && value.raw == raw));
  }
  Fixed value;
  // The last text must be refused while its digits are read, before the whole part overflows.
  for (const char* bad : {"", "-", ".", "1.2.3", "1e5", " 1", "99999999999999999999"})
    CHECK_FALSE(Fixed::parse(bad, value));
}
