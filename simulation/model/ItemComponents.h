#pragma once
// What lies on the ground and can be taken.

#include "simulation/enums/GadgetType.h"
#include "simulation/enums/ItemTypes.h"
#include "simulation/model/OneOf.h"

struct ItemData : OneOf<CommonItemType, GadgetType> {
  static constexpr int32_t HASH_SEED = 379;

  CommonItemType& commonItemType() { return select<CommonItemType>(); }
  GadgetType& gadgetType() { return select<GadgetType>(); }
};

struct TakeableItemData {
  static constexpr int32_t HASH_SEED = 1249;
  // In EventItemTaken, this is added to the quality of a medkit or armour that the taker uses at once.
  static constexpr int8_t USED_AT_ONCE = 64;

  ItemType itemType{};
  int8_t quality = 0;  // a gadget's level, a coin's value; 1 for all other items
  ItemData data;
  FIELDS(itemType, quality, data)

  const CommonItemType* common() const { return data.get<CommonItemType>(); }
  const GadgetType* gadget() const { return data.get<GadgetType>(); }
};

struct TakeableItem {
  enum Flags : uint8_t {
    LANDED = 1,
    // Whoever takes the item keeps it. Without this flag, the item is disassembled into scraps or a coin.
    IS_TAKE = 2,
    IGNORED_BY_BOTS = 4,
    NEED_UI_HINT = 8
  };

  uint8_t takeingFlags = 0;
  int32_t dieFrame = -1;  // frame in which the item disappears, set on landing; below 1: never
  int32_t ignoreFrame = 0;
  int32_t spawnFrame = 0;
  PlayerRef ownPlayer;      // if any, only he and his team may take it
  EntityRef takeingPlayer;  // who is taking it: a character, a car or a hero's drone
  Fixed ignoreY;
  Fixed takeingProgress;
  Fixed ySpeed;  // positive is up
  FIELDS(takeingFlags, dieFrame, ignoreFrame, spawnFrame, ownPlayer, takeingPlayer, ignoreY, takeingProgress, ySpeed)

  bool has(Flags flag) const { return takeingFlags & flag; }
  void set(Flags flag, bool on = true) { takeingFlags = uint8_t(on ? takeingFlags | flag : takeingFlags & ~flag); }
  bool canTake() const { return has(LANDED) && !has(IGNORED_BY_BOTS); }
};

// A drop that everybody may take once.
struct MultiTakeItem {
  uint16_t forPlayers = 0;  // a bit for each slot that may still take it
  FIELDS(forPlayers)
};

// A gadget that somebody has used and that is now on the field, such as a mine. Until it is gone, it counts in
// TakeableSpawnerInfos::spawnedGadgets.
struct GadgetIngameItem {
  GadgetType gadgetType{};
  int8_t quality = 0;
  FIELDS(gadgetType, quality)
};

// One of a character's two gadget slots.
struct GadgetCommonData {
  GadgetType gadgetType = GadgetType::NOABILITY;
  int8_t quality = 0;
  FIELDS(gadgetType, quality)
};
