#pragma once
// Events that run for some days. A button on the main screen and the social screen show them all. A feature that has
// such events implements ILiveEvent; windows ask FriendsManager::GetCurrentEvents().

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "game/flow/events/HomeEvents.h"
#include "game/requests/Rewards.h"

namespace QV::Events {
// A live event began or ended, or something of it was claimed, bought or seen.
struct LiveEventsChanged : MainScreenButtonsChanged {};

struct LadderRewardClaimed : LiveEventsChanged {
  LadderRewardClaimed(int rewardIndex, bool pass, std::vector<Server::RewardDataRaw> rewards)
      : rewardIndex(rewardIndex), pass(pass), rewards(std::move(rewards)) {}
  int rewardIndex;
  bool pass;
  std::vector<Server::RewardDataRaw> rewards;
};
}  // namespace QV::Events

namespace QV {

enum class SocialEventType { TugOfWar, ScavengerHunt, Frenzy, Calendar, HeroOfTheWeek };

struct LiveEventCard {
  SocialEventType type;
  std::string id;              // no two running events have the same
  std::string name;            // as the player reads it
  std::string shortName = "";  // where there is little room: the name, or a discount; empty: only "event" stands there
  std::string text;            // a sentence about it
  std::string mesh;            // the model that is shown for it: a hero or a thing
  std::optional<Server::RewardDataRaw> prize{};  // shown instead of the mesh: the main reward
  // Shown instead of the mesh and the prize: the name of one of the menu's pictures, or a picture's URL; empty: none.
  std::string picture;
  int value = 0;               // on a calendar's badge: 300 for "300% value", or EARLY_UNLOCK; 0: no badge
  int64_t endTimestamp = 0;    // in the server's seconds
  bool canClaim = false;       // a reward waits
  bool isNew = false;          // the player hasn't looked at it yet
  std::function<void()> open;  // opens the event's window
  std::vector<Server::RewardDataRaw> rewards{};  // the rewards that it surely gives; may be empty
};

class ILiveEvent {
 public:
  virtual ~ILiveEvent() = default;
  virtual std::vector<LiveEventCard> running() const = 0;  // empty if there is no event for the player now
};

}  // namespace QV
