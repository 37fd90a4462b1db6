/*
 * Gives taken items and opened crates their names as strings. An item's data holds a common item,
 * a gadget or neither, so both getters try these in turn and end with a fallback word.
 */
#include "game/flow/events/MatchEvents.h"

namespace QV::Events {

std::string ItemTakeEvent::GetTypeName() const {
  if (const auto* item = itemData.data.get<CommonItemType>()) return std::string(nameOf(*item));
  const auto* gadget = itemData.data.get<GadgetType>();
  if (!gadget) return "unknown";
  // Gadgets below USED_AT_ONCE share the type "gadget"; from that quality on, the type is the
  // gadget's own name, as GetItemName gives it.
  return itemData.quality >= TakeableItemData::USED_AT_ONCE ? std::string(nameOf(*gadget)) : "gadget";
}

std::string ItemTakeEvent::GetItemName() const {
  if (const auto* item = itemData.data.get<CommonItemType>()) return std::string(nameOf(*item));
  const auto* gadget = itemData.data.get<GadgetType>();
  return gadget ? std::string(nameOf(*gadget)) : "error";
}

// A slot number that no player has, compared with the opener before openedItself is looked at.
static constexpr int PLAY_ZONE = -5;

CrateOpenedEvent::CrateOpenedEvent(EntityTypes type, PlayerRef opener, bool openedItself, Vec2 position, int onTime,
                                   EntityRef crate)
    : eventType(type == EntityTypes::BonusCrate   ? "air_drop_open"
                : type == EntityTypes::SmallCrate ? "small_crate_open"
                                                  : "crate_unknown_type"),
      openType(opener.slot() == PLAY_ZONE ? "DamageArea"
               : openedItself             ? "open"
                                          : "destroy"),
      position(position),
      onTime(onTime),
      crate(crate) {}

}  // namespace QV::Events
