#pragma once
// Rewards that stand in the design tables, as JSON in a cell.

#include "game/requests/Rewards.h"

namespace QV::Server {

// An empty cell has none, nor has one that can't be read: the mistake is reported, and the rest of the game lives.
RewardDataRaw rewardIn(std::string_view cell);
std::vector<RewardDataRaw> rewardsIn(std::string_view cell);

}  // namespace QV::Server
