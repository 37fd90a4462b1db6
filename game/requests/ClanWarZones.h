#pragma once
// How many clans of a division will move up, and how many down, when a clan war ends. Clients show both numbers during
// the war. The server uses only promoteCount: it moves clans down when a division has more clans than its size.

#include <cstdint>
#include <vector>

namespace QV::Server {

// The best clans first take the free places of the division above. After that, each clan that has more points than one
// of the last clans above takes that clan's place.
struct ClanWarZones {
  using Points = std::vector<int64_t>;  // of a division's clans, the best first
  int promoteCount = 0, demoteCount = 0;
  int64_t target = 1;  // the points with which a clan moves up

  // No `above` or `below`: these clans are the first or the last division. A size of INT_MAX is no limit.
  static ClanWarZones of(const Points& clans, const Points* above, const Points* below, int size, int sizeAbove);
};

}  // namespace QV::Server
