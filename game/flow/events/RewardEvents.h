#pragma once
#include <functional>
#include <optional>

#include "framework/content/Cost.h"
#include "game/flow/events/HomeEvents.h"
#include "game/requests/Rewards.h"

namespace QV::Events {

// Rewards that the player was given. A dialog reveals them one after the other; if several such events come, each waits
// for the one before.
struct RewardsGranted {
  std::vector<Server::RewardDataRaw> rewards;
  std::string title;      // what they are for, in the player's language; empty: the dialog names each reward
  bool isAtOnce = false;  // all rewards are shown together, and not one by one first
};

// The dialog that reveals rewards is about to close. A dialog that says more about these rewards opens now, over it.
struct RewardsSeen {};

// The last season's rank has earned the player something, which he claims in a dialog.
struct SeasonRankReached {};

// The player can choose further modes from now on. Slots for modes belong to groups: `groups` names those that were
// unlocked.
struct ModesUnlocked : MainScreenButtonsChanged {
  explicit ModesUnlocked(std::vector<std::string> groups) : groups(std::move(groups)) {}
  std::vector<std::string> groups;
};

// The player wants to look at a skin, a trail, a pod or a weapon from all sides.
struct OpenPreview {
  Server::RewardDataRaw reward;
};

// How far the player has got towards the next crate of a kind.
struct CrateWay {
  float amount = 0;              // 0..1
  std::string text;              // "120 / 200"
  std::string next;              // number of the next level or tier; may be empty
  std::string note;              // "2 crates left today"
  std::function<int()> restart;  // seconds until crates can be had again; none: they can be now
};

// The player wants to know what may be in a crate, and perhaps how he gets the crate.
struct OpenCrateContent {
  std::string crateId;
  std::string description = "";
  std::optional<CrateWay> way = {};
  bool isClaimed = false;
};

// Shows what may be in a crate that is sold. `confirm` buys one crate, or multipleCount of them.
struct OpenCratePurchase {
  std::string crateId;
  Server::Cost cost;
  int multipleCount = 0;  // below 2: only one can be bought
  Server::Cost multipleCost;
  std::function<void(bool isMultiple)> confirm;
};

}  // namespace QV::Events
