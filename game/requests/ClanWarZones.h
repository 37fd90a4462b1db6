#pragma once
// How many clans of a division move at the end of a war. The server decides by it, and clients foretell it.

#include <cstdint>
#include <vector>

namespace QV::Server {

// Free places above come first; then whoever has more points than the last ones there takes their places.
struct ClanWarZones {
  using Points = std::vector<int64_t>;  // of a division's clans, the best first
  int promoteCount = 0, demoteCount = 0;
  int64_t target = 1;  // the points with which a clan moves up

  // None above or below: it is the first or the last division. A size of INT_MAX is no limit.
  static ClanWarZones of(const Points& clans, const Points* above, const Points* below, int size, int sizeAbove);
};

}  // namespace QV::Server
