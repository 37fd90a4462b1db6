#pragma once
#include <cstdint>
#include <vector>

namespace QV::Server {

// How strong the player is in one mode.
struct GameModeDataRaw {
  int32_t matchmakingValue = 0;
  std::vector<int32_t> resultHistoty;  // the oldest first; below 0: lost
};
template <class Each> void fields(GameModeDataRaw& r, Each each) {
  each("mmv", r.matchmakingValue);
  each("rh", r.resultHistoty);
}

}  // namespace QV::Server
