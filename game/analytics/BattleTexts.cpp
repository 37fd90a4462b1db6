#include "game/analytics/BattleTexts.h"

#include <charconv>

#include "tools/names/Enum.h"

namespace QV::Analytics {

std::string decimal(Fixed value) {
  char text[32];
  return {text, std::to_chars(text, text + sizeof text, float(value.raw) / 65536).ptr};
}

std::string coordinates(Vec2 place) { return "{\"x\": " + decimal(place.x) + ", \"y\": " + decimal(place.y) + "}"; }

std::string gearOf(const AttachmentsInventoryRaw& record, const std::string& heroId) {
  auto slots = nlohmann::ordered_json::object();
  for (int i = 0; i < memberCount<WeaponAttachmentSlot>(); i++) {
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
