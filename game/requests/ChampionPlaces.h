#pragma once
// At midnight, the champions with the fewest trophies lose their places to players of the rank below who have more. The
// server moves the players, and clients show beforehand who will rise and who will fall.

#include <cstdint>
#include <vector>

namespace QV::Server {

// How many challengers become champions. The best one is compared with the last champion, the second best with the last
// but one, and so on: each needs more trophies than that champion. Both lists begin with the best.
inline int risingChallengers(const std::vector<int64_t>& challengers, const std::vector<int64_t>& champions,
                             int places) {
  int rising = 0;
  while (rising < places && size_t(rising) < challengers.size()) {
    const size_t place = size_t(places - 1 - rising);
    if (challengers[size_t(rising)] <= (place < champions.size() ? champions[place] : 0)) break;
    rising++;
  }
  return rising;
}

}  // namespace QV::Server
