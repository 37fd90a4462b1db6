#include "game/requests/ClanWarZones.h"

#include <algorithm>
#include <climits>

namespace QV::Server {

// How many clans of `from`, beginning with index `first`, win a place in `to`: the first one needs more points than the
// last clan of `to`, the second one more than the last but one, and so on. The last `skipped` clans of `to` don't
// count, and at most `winnable` places can be won.
static int challengers(const ClanWarZones::Points& from, int first, const ClanWarZones::Points& to, int skipped,
                       int winnable, int64_t* target = nullptr) {
  int moves = 0;
  for (size_t i = size_t(std::max(first, 0)); i < from.size() && winnable > 0; i++) {
    int beaten = 0;
    for (int place = int(to.size()) - skipped - moves - 1; beaten < winnable && place >= 0; place--, beaten++)
      if (from[i] <= to[size_t(place)]) break;
    if (beaten == 0) continue;
    moves++;
    // This clan wins one of the `beaten` places. The weaker clans after it can win only the rest.
    winnable = beaten - 1;
    if (target) *target = from[i] + 1;
  }
  return moves;
}

ClanWarZones ClanWarZones::of(const Points& clans, const Points* above, const Points* below, int size, int sizeAbove) {
  ClanWarZones zones;
  const int count = int(clans.size());
  int free = 0;  // how many of `clans` move up into empty places of `above`
  if (above) {
    const int aboveCount = int(above->size());
    free = std::clamp(sizeAbove - aboveCount, 0, count);
    if (free == 0 && aboveCount > 0) zones.target = INT64_MAX;
    zones.promoteCount = free + challengers(clans, free, *above, free, aboveCount, &zones.target);
    const int last = sizeAbove - zones.promoteCount - 1;  // the last clan that would stay above
    if (last >= 0 && last < aboveCount) zones.target = std::min(zones.target, (*above)[size_t(last)] + 1);
    if (zones.target == INT64_MAX) zones.target = above->front() + 1;
  }
  if (below) {
    // The best `first` clans of `below` move up into empty places. Only the clans after them can demote one of `clans`.
    const int first = size == INT_MAX ? INT_MAX : size - (count - free);
    zones.demoteCount = challengers(*below, first, clans, 0, count - zones.promoteCount);
  }
  return zones;
}

}  // namespace QV::Server
