#pragma once
// What most entities have: life, a view, random numbers. And the character of a player.

#include "lockstep/state/Record.h"
#include "simulation/enums/EntityTypes.h"

struct LiveData {
  uint16_t hp = 0;
  uint16_t kevlar = 0;
  uint16_t maxHP = 0;
  uint16_t maxKevlar = 0;
  int32_t DestroyTimer = 0;  // frame that removes the entity; 0: none, -1: a dead character that will be back
  PlayerRef myOwner;
  FIELDS(hp, kevlar, maxHP, maxKevlar, DestroyTimer, myOwner)
};

// The hero of a player slot.
struct PlayerCharacter {
  enum Flags : uint8_t { CAN_GRAPPING_HOOK = 1, USED_GRAPPING_HOOK = 2, BUTTON_DASH = 4 };

  uint8_t boolFlags = 0;
  uint8_t dashNum = 0;  // dashes since the cooldown ran out
  int32_t canHookOnFrame = 0;
  int32_t dashEndFrame = 0;
  int32_t dashStartFrame = 0;
  int32_t denyDashFrame = 0;  // when a dash was last asked for and refused
  int32_t spawnFrame = 0;     // INT32_MAX while it waits out of play
  EntityRef botData;          // the bot that drives it
  EntityRef mount;            // the car that it rides
  Fixed dashAngle;
  Fixed jumpAngle;
  Fixed jumpTimer;
  FIELDS(boolFlags, dashNum, canHookOnFrame, dashEndFrame, dashStartFrame, denyDashFrame, spawnFrame, botData, mount,
         dashAngle, jumpAngle, jumpTimer)

  bool canGrappingHook() const { return boolFlags & CAN_GRAPPING_HOOK; }
  bool usedGrappingHook() const { return boolFlags & USED_GRAPPING_HOOK; }
  bool buttonDash() const { return boolFlags & BUTTON_DASH; }
  void set(Flags flag, bool on) { boolFlags = uint8_t(on ? boolFlags | flag : boolFlags & ~flag); }
};

// Names the pool of the entity's view.
struct PooledAsset {
  PooledItem poolIndex{};
  FIELDS(poolIndex)
};

// An entity's own random numbers, so that drawing them doesn't change what others draw.
struct RandomGenerator {
  RandomSession RNG;
  FIELDS(RNG)
};
