#pragma once
// Events about the player's gear, published when its record has changed.

#include "game/flow/events/HomeEvents.h"
#include "game/gear/match/GearRecords.h"

namespace QV::Events {

struct WeaponAttachmentsChanged : MainScreenButtonsChanged {};  // the player's pieces, or what his heroes wear
struct WeaponAttachmentsSlotLeveledUp {
  WeaponAttachmentSlot slotId;
  int newLevel;
  int blueprints, bucks;  // what the level cost
};
struct WeaponAttachmentsMerged {
  std::string attachmentId;
  int newQuality;
};
struct BlueprintBalanceChanged {
  WeaponAttachmentSlot slot;
};
struct NotEnoughBlueprints {
  WeaponAttachmentSlot slot;
  int missing;
};

}  // namespace QV::Events
