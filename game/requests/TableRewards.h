#pragma once
// Rewards and prices that stand in the design tables, as JSON in a cell. A mistake is reported, and the rest of the
// game lives.

#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"

namespace QV::Server {

// An empty cell has none, nor has one that can't be read.
RewardDataRaw rewardIn(std::string_view cell);
std::vector<RewardDataRaw> rewardsIn(std::string_view cell);
// One that can't be read is that of a product which no store has: nobody gets it.
Cost priceIn(std::string_view cell);

}  // namespace QV::Server
