#pragma once
// Rewards and prices in the cells of design tables, as JSON. A mistake is reported, and the game goes on without that
// reward or price.

#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"

namespace QV::Server {

// An empty cell gives no reward, nor does a cell that can't be read.
RewardDataRaw rewardIn(std::string_view cell);
std::vector<RewardDataRaw> rewardsIn(std::string_view cell);
// A price that can't be read becomes one in real money, for a product that no store has: nobody can buy the thing.
Cost priceIn(std::string_view cell);

}  // namespace QV::Server
