/*
 * Two sessions with one seed must agree draw by draw, and a thousand fractions must fill ten equal
 * bins about evenly.
 */
#include "lockstep/numbers/RandomSession.h"

#include <doctest/doctest.h>

TEST_CASE("a random session repeats, stays in range and draws for an empty range too") {
  RandomSession a(150), b(150);
  for (int i = 0; i < 1000; i++) {
    int n = a.nextInt(-3, 4);
    CHECK(n == b.nextInt(-3, 4));
    CHECK((n >= -3 && n < 4));
    Fixed f = a.nextFixed(0.25_fp, 0.5_fp);
    CHECK(f == b.nextFixed(0.25_fp, 0.5_fp));
    CHECK((f >= 0.25_fp && f < 0.5_fp));
  }
  CHECK(a.nextInt(7, 7) == 7);
  // Here a is one draw ahead, though its range was empty. A single draw of another kind by b makes
  // them equal again.
  CHECK(a != b);
  b.nextFraction();
  CHECK(a == b);
}

TEST_CASE("fractions spread over the whole way from 0 to 1") {
  RandomSession random(7);
  int tenths[10] = {};
  for (int i = 0; i < 1000; i++) tenths[(random.nextFraction() * 10).floor()]++;
  for (int tenth : tenths) CHECK((tenth > 70 && tenth < 130));
}
