#pragma once
// What the game server knows of a player's gear.

#include <map>
#include <string>
#include <vector>

#include "tools/names/Fields.h"

#include "tools/names/Enum.h"

ENUM(WeaponAttachmentSlot, uint8_t, Helmet, Chest, Boots, Scope, Laser, Charm)

struct AttachmentRaw {
  std::string id;  // a key of waDefinition; empty: nothing
  int32_t quality = -1;
  FIELDS(id, quality)
  bool operator==(const AttachmentRaw&) const = default;
};

struct AttachmentSlotRaw {
  int32_t level = 1;
  int32_t blueprints = 0;
  std::map<std::string, AttachmentRaw> equipped;  // by hero

  const AttachmentRaw* GetEquippedAttachment(const std::string& heroId) const;  // null: nothing
};

struct AttachmentsInventoryRaw {
  std::vector<AttachmentSlotRaw> slots;               // by WeaponAttachmentSlot; the list may end early
  std::map<std::string, std::vector<int32_t>> items;  // by piece: how many copies of each quality

  AttachmentSlotRaw& GetSlot(WeaponAttachmentSlot slot);  // a new one, if the list ends before it
  int32_t GetItemCount(const AttachmentRaw& piece) const;
  void AddAttachment(const AttachmentRaw& piece, int32_t count);
  // Takes one copy away. Heroes who wore the last copy wear nothing then; if the copy became a better piece, they wear
  // that one.
  void RemoveAndFix(const AttachmentRaw& piece, WeaponAttachmentSlot slot, bool becameBetter);

  static AttachmentsInventoryRaw fromJson(std::string_view text);
  std::string ToJson() const;
};

// How strong the gear of a match's players is. Bots get gear of about this strength.
struct AttachmentSlotsData {
  // Both are sums over all slots: of the levels of the slots, and of the qualities of the pieces worn in them.
  int32_t level = 0;
  int32_t quality = 0;
  int32_t diff = 0;  // largest difference of a slot's level from the mean
};
