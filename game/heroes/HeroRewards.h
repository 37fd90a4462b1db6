#pragma once
// Rewards in the forms in which the server writes them.

#include <cstdlib>

#include "game/requests/Rewards.h"
#include "tools/names/Fields.h"

namespace QV::Meta {

struct BoosterInReward {  // the parameter of a booster card
  std::string id, h;      // booster and hero
  FIELDS(id, h)
};

// Of cards that a hero no longer needs, the server has made money: so many, as it says beside them.
inline int keptCards(const Server::RewardDataRaw& cards) { return cards.amount - std::atoi(cards.addDetails.c_str()); }

}  // namespace QV::Meta
