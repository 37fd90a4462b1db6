#pragma once
// Rewards in the forms in which the server writes them.

#include "game/requests/Rewards.h"
#include "tools/names/Fields.h"

namespace QV::Meta {

struct BoosterInReward {  // the parameter of a booster card
  std::string id, h;      // booster and hero
  FIELDS(id, h)
};

struct PassTier {  // as far as heroes are concerned
  Server::RewardDataRaw legendary;
};

}  // namespace QV::Meta
