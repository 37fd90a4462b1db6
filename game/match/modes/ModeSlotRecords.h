#pragma once
// Which modes can be played, as the server tells. Each numbered slot shows one mode on one map for some hours, and
// knows the next. One more slot, -1, has the mode of an event. Times are seconds of the server's clock.

#include <climits>
#include <map>
#include <set>

#include "game/requests/Rewards.h"

namespace QV::Meta {
using Server::RewardDataRaw;

struct ModeSlotDataRaw {
  std::string modeName, mapName;
  int64_t modeExpire = 0;
  bool operator==(const ModeSlotDataRaw&) const = default;
};
struct ModeSlotsRaw {
  std::map<int, ModeSlotDataRaw> current, scheduled;

  const ModeSlotDataRaw* GetModeData(int slot, int64_t now) const;  // null: the slot has no mode at that time
  bool HaveNextPrepared(int slot, int64_t now) const;
};

struct EventModeSlotSettingRaw {
  std::string gameMode;
  int64_t expireTime = 0;
};

enum class FillState : int32_t { notFilled = -10, loose = -1, draw = 0, win = 1 };
// One of the event's rewards. A battle in the event's mode fills it with its result.
struct EventModeSlotRewardRaw {
  FillState fillState = FillState::notFilled;
  std::optional<RewardDataRaw> reward;
  bool vipOnly = false, legendaryPassOnly = false;
};
struct EventModeSlotPlayerRaw {
  std::string eventId;
  int64_t canFillAfter = 0;
  std::vector<EventModeSlotRewardRaw> slots;
  bool allRewardsSlotComplete() const;
  bool canClaim() const;  // all are filled, and there is a reward among them
};

struct PlayerModeSlotsRaw {
  static constexpr char DEFAULT_GROUP[] = "Default", EVENT_GROUP[] = "GroupEvents";
  std::set<std::string> ownedGroups;
  // By slot, in the server's seconds: the end of the last mode that the player has seen there, plus 1. A mode that ends
  // at this time or later is new to him.
  std::map<int, int64_t> revealTimes;
  int32_t selectedSlot = 0;
  std::string startMode;  // how the player began: "pvp" or "pve"; empty: he didn't choose yet
  std::optional<EventModeSlotPlayerRaw> eventSlot;

  bool IsUnlocked(const std::string& group) const { return group == DEFAULT_GROUP || ownedGroups.contains(group); }
};

// What a download tells of modes.
struct ModeSlotsDownload {
  ModeSlotsRaw modeSlots;
  std::optional<EventModeSlotSettingRaw> eventModeSlot;
  struct Player {
    PlayerModeSlotsRaw modeSlots;
    FIELDS(modeSlots)
  } playerData;
  FIELDS(modeSlots, eventModeSlot, playerData)
};

}  // namespace QV::Meta
