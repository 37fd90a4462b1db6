#pragma once
// How things fall and land, and what they pass through. Movement on the ground plane belongs to the physics.

#include "lockstep/state/Record.h"
#include "simulation/enums/WeaponTypes.h"

struct FallData {
  Fixed fallSpeed;  // units per second; below 0 it rises
  FIELDS(fallSpeed)
};

// The effect happens once, at the entity's next landing.
struct LandEffects {
  FallEndEffects effectType{};
  FIELDS(effectType)
};

struct JumpPad {
  uint8_t id = 0;
  uint8_t usage = 0;  // jumps left
  FIELDS(id, usage)
};

// An entity that no trap catches.
struct Flying {
  FIELDS()
};

// Bullets of the entity's own team fly through it.
struct FriendlyNoBlock {
  FIELDS()
};
