#pragma once
// Rewards and prices that stand in the design tables, as JSON in a cell. A mistake is reported, and the rest of the
// game lives.

#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"

namespace QV::Server {

// An empty cell has none, nor has one that can't be read.
RewardDataRaw rewardIn(std::string_view cell);
std::vector<RewardDataRaw> rewardsIn(std::string_view cell);
// A price that can't be read becomes one in real money, for a product that no store has: nobody can buy the thing.
Cost priceIn(std::string_view cell);

}  // namespace QV::Server
