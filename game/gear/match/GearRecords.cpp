#include "game/gear/match/GearRecords.h"

#include "framework/content/config/JsonRecord.h"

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
AttachmentsInventoryRaw AttachmentsInventoryRaw::FromJson(std::string_view text) {
  return jsonfields::fromText<AttachmentsInventoryRaw>(text);
}
std::string AttachmentsInventoryRaw::ToJson() const { return jsonfields::toText(*this); }

const AttachmentRaw* AttachmentSlotRaw::GetEquippedAttachment(const std::string& heroId) const {
  auto found = equipped.find(heroId);
  return found == equipped.end() || found->second.id.empty() ? nullptr : &found->second;
}
