#include "game/requests/TableRewards.h"

#include "engine/core/Log.h"

namespace QV::Server {

template <class T> static T read(std::string_view cell) {
  T rewards{};
  try {
    if (!isBlank(cell)) readJsonText(cell, rewards);
  } catch (const std::exception& error) {
    engine::logError("#REWARD# A table says " + std::string(cell) + ": " + error.what());
    return {};
  }
  return rewards;
}

RewardDataRaw rewardIn(std::string_view cell) { return read<RewardDataRaw>(cell); }
std::vector<RewardDataRaw> rewardsIn(std::string_view cell) { return read<std::vector<RewardDataRaw>>(cell); }

}  // namespace QV::Server
