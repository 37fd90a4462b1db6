#pragma once
// Helpers for two kinds of reward: booster cards and hero cards.

#include <cstdlib>

#include "game/requests/Rewards.h"
#include "tools/names/Fields.h"

namespace QV::Meta {

struct BoosterInReward {  // RewardDataRaw::param of a booster card, in JSON
  std::string id, h;      // booster and hero
  FIELDS(id, h)
};

// The server turns cards that a hero no longer needs into money; addDetails says how many of them.
inline int keptCards(const Server::RewardDataRaw& cards) { return cards.amount - std::atoi(cards.addDetails.c_str()); }

}  // namespace QV::Meta
