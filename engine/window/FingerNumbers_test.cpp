#include "engine/window/FingerNumbers.h"

#include <doctest/doctest.h>

TEST_CASE("each finger on the glass has a number of its own, whatever the system calls it") {
  engine::FingerNumbers numbers;
  using enum engine::TouchPhase;
  const int64_t left = 0x7f30'0000'1000, right = left + 1000 * (int64_t(1) << 32);
  CHECK(numbers.of(left, Began) == 1);
  CHECK(numbers.of(right, Began) == 2);
  CHECK(numbers.of(left, Moved) == 1);
  CHECK(numbers.of(left, Ended) == 1);
  CHECK(numbers.of(right, Moved) == 2);
  CHECK(numbers.of(7, Began) == 1);
}
