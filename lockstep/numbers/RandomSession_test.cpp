#include "lockstep/numbers/RandomSession.h"

#include <doctest/doctest.h>

TEST_CASE("a random session repeats, stays in range and draws for an empty range too") {
  RandomSession a(150), b(150);
  for (int i = 0; i < 1000; i++) {
    int n = a.next(-3, 4);
    CHECK(n == b.next(-3, 4));
    CHECK((n >= -3 && n < 4));
    Fixed f = a.next(0.25_fp, 0.5_fp);
    CHECK(f == b.next(0.25_fp, 0.5_fp));
    CHECK((f >= 0.25_fp && f < 0.5_fp));
  }
  CHECK(a.next(7, 7) == 7);
  CHECK(a != b);
  b.next();
  CHECK(a == b);
}
