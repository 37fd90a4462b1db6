#pragma once
#include <cstdint>

// For tests: seconds until the next noon that isn't on a season's last day. A test that starts at noon doesn't run into
// midnight by chance, and its next day is still in the same season.
inline int64_t untilTestDay(int64_t now) {
  constexpr int64_t DAY = 86400, SEASON = 28;  // days
  const int64_t noon = now + DAY - (now + DAY / 2) % DAY;
  return noon - now + (noon / DAY % SEASON == SEASON - 1 ? DAY : 0);
}
