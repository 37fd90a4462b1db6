#pragma once
#include "game/requests/Rewards.h"

namespace QV::Events {

// What the player was given. A dialog reveals one after the other; several such events wait for each other.
struct RewardsGranted {
  std::vector<Server::RewardDataRaw> rewards;
  std::string title;  // of the occasion, in the player's language; empty: each is called what it is
};

// Somebody wants to know what may be in a crate, and perhaps how he gets it.
struct OpenCrateContent {
  std::string crateId;
  std::string description;
};

}  // namespace QV::Events
