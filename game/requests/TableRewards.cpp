/*
 * Turns the text of table cells into rewards and prices through one template, which logs what it
 * can't read and returns a substitute.
 */
#include "game/requests/TableRewards.h"

#include "engine/core/Log.h"

namespace QV::Server {

template <class T> static T read(std::string_view tag, std::string_view cell, T unreadable = {}) {
  T value{};
  try {
    readJsonText(cell, value);
  } catch (const std::exception& error) {
    engine::logError(std::string(tag) + " A table says " + std::string(cell) + ": " + error.what());
    // Not `value`, which may be half filled when reading fails.
    return unreadable;
  }
  return value;
}
template <class T> static T readReward(std::string_view cell) {
  return isBlank(cell) ? T{} : read<T>("#REWARD#", cell);
}

RewardDataRaw rewardIn(std::string_view cell) { return readReward<RewardDataRaw>(cell); }
std::vector<RewardDataRaw> rewardsIn(std::string_view cell) { return readReward<std::vector<RewardDataRaw>>(cell); }
// A blank cell gets no exception here, unlike with rewards: it is parsed like any other.
Cost priceIn(std::string_view cell) { return read<Cost>("#SHOP#", cell, {.currency = Currency::RealMoney}); }

}  // namespace QV::Server
