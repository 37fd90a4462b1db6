/*
 * Writes positions and worn attachments as JSON texts; gearOf goes by the slots of the enum, so
 * each one appears even if the record lacks it.
 */
#include "game/analytics/BattleTexts.h"

#include "tools/names/Enum.h"

namespace QV::Analytics {

std::string coordinates(Vec2 place) { return "{\"x\": " + place.x.text() + ", \"y\": " + place.y.text() + "}"; }

std::string gearOf(const AttachmentsInventoryRaw& record, const std::string& heroId) {
  auto slots = nlohmann::ordered_json::object();
  for (int i = 0; i < memberCount<WeaponAttachmentSlot>(); i++) {
    // A record with fewer slots than the enum yields a default slot.
    const AttachmentSlotRaw slot = size_t(i) < record.slots.size() ? record.slots[size_t(i)] : AttachmentSlotRaw();
    auto& known = slots[std::string(nameOf(WeaponAttachmentSlot(i)))] = {{"lvl", slot.level}};
    if (const AttachmentRaw* worn = slot.GetEquippedAttachment(heroId)) {
      known["id"] = worn->id;
      known["q"] = std::to_string(worn->quality);
    }
  }
  return slots.dump();
}

}  // namespace QV::Analytics
