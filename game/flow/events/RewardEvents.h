#pragma once
#include <functional>
#include <optional>

#include "framework/content/Cost.h"
#include "game/flow/events/HomeEvents.h"
#include "game/requests/Rewards.h"

namespace QV::Events {

// What the player was given. A dialog reveals one after the other; several such events wait for each other.
struct RewardsGranted {
  std::vector<Server::RewardDataRaw> rewards;
  std::string title;      // of the occasion, in the player's language; empty: each is called what it is
  bool isAtOnce = false;  // they are seen only together, not one by one before
};

// The dialog that reveals them is about to go. Whoever has more to say about them lies over it by then.
struct RewardsSeen {};

// The last season's rank has earned the player something, which he claims in a dialog.
struct SeasonRankReached {};

// Further modes can be chosen: all slots of these groups.
struct ModesUnlocked : MainScreenButtonsChanged {
  explicit ModesUnlocked(std::vector<std::string> groups) : groups(std::move(groups)) {}
  std::vector<std::string> groups;
};

// Somebody wants to look at a skin, a trail, a pod or a weapon from all sides.
struct OpenPreview {
  Server::RewardDataRaw reward;
};

// How far the player is on his way to the next crate of a kind.
struct CrateWay {
  float amount = 0;              // 0..1
  std::string text;              // "120 / 200"
  std::string next;              // the number of the step that he takes then; may be none
  std::string note;              // "2 crates left today"
  std::function<int()> restart;  // seconds until there are more; none: he can get one now
};

// Somebody wants to know what may be in a crate, and perhaps how he gets it.
struct OpenCrateContent {
  std::string crateId;
  std::string description = "";
  std::optional<CrateWay> way = {};
  bool isClaimed = false;
};

// The same of one that is sold. `confirm` sells it, alone or so many at once.
struct OpenCratePurchase {
  std::string crateId;
  Server::Cost cost;
  int multipleCount = 0;  // below 2: only alone
  Server::Cost multipleCost;
  std::function<void(bool isMultiple)> confirm;
};

}  // namespace QV::Events
