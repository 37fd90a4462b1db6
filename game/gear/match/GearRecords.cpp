/*
 * Reads and writes the player's gear as JSON, and keeps the count of copies in step with what the
 * heroes wear. The counts and the worn pieces are stored apart, so whoever takes a copy away must
 * go through RemoveAndFix.
 */
#include "game/gear/match/GearRecords.h"

#include "framework/content/config/JsonRecord.h"

// `diff` isn't listed, so JSON doesn't carry it.
template <class Each> void fields(AttachmentSlotsData& r, Each each) {
  each("lvl", r.level);
  each("q", r.quality);
}
template <class Each> void fields(AttachmentSlotRaw& r, Each each) {
  each("level", r.level);
  each("blueprints", r.blueprints);
  each("equipped", r.equipped);
}
template <class Each> void fields(AttachmentsInventoryRaw& r, Each each) {
  each("slots", r.slots);
  each("items", r.items);
}

JSON_RECORD(AttachmentRaw)
JSON_RECORD(AttachmentSlotsData)
JSON_RECORD(AttachmentsInventoryRaw)
AttachmentsInventoryRaw AttachmentsInventoryRaw::fromJson(std::string_view text) {
  return jsonfields::fromText<AttachmentsInventoryRaw>(text);
}
std::string AttachmentsInventoryRaw::ToJson() const { return jsonfields::toText(*this); }

const AttachmentRaw* AttachmentSlotRaw::GetEquippedAttachment(const std::string& heroId) const {
  auto found = equipped.find(heroId);
  // An entry with an empty id remains when a hero loses his piece, and counts as nothing worn.
  return found == equipped.end() || found->second.id.empty() ? nullptr : &found->second;
}

AttachmentSlotRaw& AttachmentsInventoryRaw::GetSlot(WeaponAttachmentSlot slot) {
  if (slots.size() <= size_t(slot)) slots.resize(size_t(slot) + 1);
  return slots[size_t(slot)];
}

int32_t AttachmentsInventoryRaw::GetItemCount(const AttachmentRaw& piece) const {
  const auto copies = items.find(piece.id);
  // A quality of -1 becomes a huge number in the cast, and so counts as 0 copies.
  const bool isKnown = copies != items.end() && size_t(piece.quality) < copies->second.size();
  return isKnown ? copies->second[size_t(piece.quality)] : 0;
}

void AttachmentsInventoryRaw::AddAttachment(const AttachmentRaw& piece, int32_t count) {
  std::vector<int32_t>& copies = items[piece.id];
  // The quality must not be negative here.
  if (copies.size() <= size_t(piece.quality)) copies.resize(size_t(piece.quality) + 1);
  copies[size_t(piece.quality)] += count;
}

void AttachmentsInventoryRaw::RemoveAndFix(const AttachmentRaw& piece, WeaponAttachmentSlot slot, bool becameBetter) {
  AddAttachment(piece, -1);
  // The count is the one after the removal: with copies left, the heroes keep theirs. A piece that
  // became better changes for its wearers in this slot regardless of copies left; the caller must
  // add the better copy to `items` himself.
  if (!becameBetter && GetItemCount(piece) > 0) return;
  for (auto& [hero, worn] : GetSlot(slot).equipped)
    if (worn == piece) worn = becameBetter ? AttachmentRaw{piece.id, piece.quality + 1} : AttachmentRaw();
}
