#pragma once
// Ground that hurts or helps whoever stands on it, and traps.

#include "lockstep/state/Heap.h"
#include "simulation/enums/DamageTypes.h"
#include "simulation/model/Contacts.h"
#include "simulation/model/OneOf.h"

struct DamageArea {
  int8_t damageOriginCode = 0;
  DamageType damageType{};
  uint16_t damage = 0;
  PlayerRef owner;
  FIELDS(damageOriginCode, damageType, damage, owner)
};

struct DamageAreaElementData {
  int8_t damageOriginCode = 0;
  DamageType damageType{};
  uint8_t toNextCheck = 0;  // frames until it may hurt again
  uint16_t damage = 0;      // of the strongest area that touched the victim in this frame
  PlayerRef damageSource;
  FIELDS(damageOriginCode, damageType, toNextCheck, damage, damageSource)
};

// On whoever stands in damage areas: one entry for each type of damage.
struct DamageAreaHelper {
  HeapList<DamageAreaElementData> aciveDamages;
  FIELDS(aciveDamages)
};

// DamagePathSpawner leaves damage areas behind a moving entity: after each short distance (DistanceSpawner) or at
// regular times (TimeSpawner).
struct DistanceSpawner {
  Fixed lastH;
  Vec2 lastPos;
  FIELDS(lastH, lastPos)
};
struct TimeSpawner {
  int32_t spawnEvery = 0;  // frames
  int32_t spawnFrame = 0;
  Fixed radius;
  FIELDS(spawnEvery, spawnFrame, radius)
};
struct SpawnerModeData : OneOf<DistanceSpawner, TimeSpawner> {
  DistanceSpawner& distance() { return select<DistanceSpawner>(); }
  TimeSpawner& time() { return select<TimeSpawner>(); }
};
struct DamagePathSpawner {
  int8_t damageOriginCode = 0;
  DamageType damageType{};
  uint16_t damage = 0;
  int32_t pathDuration = 0;  // frames that each area stays
  SpawnerModeData modeData;
  FIELDS(damageOriginCode, damageType, damage, pathDuration, modeData)
};

// Heals allies inside, ten times a second.
struct HealingArea {
  uint16_t power = 0;
  int32_t healOnFrame = 0;
  FIELDS(power, healOnFrame)
};
struct AddKevlarArea {
  uint16_t power = 0;
  int32_t healOnFrame = 0;
  FIELDS(power, healOnFrame)
};

struct HideingCloud {
  PlayerRef owner;
  Fixed hPos;
  Fixed radius;
  Vec2 position;
  FIELDS(owner, hPos, radius, position)
};

// The entity disappears at dieFrame, whatever its health.
struct LimitedLiveObject {
  int32_t dieFrame = 0;
  FIELDS(dieFrame)
};

// A mine or an electric trap.
struct Trap {
  uint8_t remainingHits = 0;
  uint16_t damage = 0;
  int32_t onFrame = 0;     // frame in which the last contact began
  int32_t startFrame = 0;  // the trap works from this frame on
  PlayerRef myOwner;
  std::array<EntityRef, 4> childTraps{};
  Contacts contacts;
  FIELDS(remainingHits, damage, onFrame, startFrame, myOwner, childTraps, contacts)
};

// An additional place that belongs to a trap: whoever steps on it is caught by `masterTrap`.
struct AdditionalTrap {
  EntityRef masterTrap;
  Contacts contacts;
  FIELDS(masterTrap, contacts)
};

// When the entity is hurt, trapped items appear around it: one for each `limit` of damage that it takes.
struct HitCraftTrap {
  DamageType damageType{};  // Any: damage of every type counts
  uint16_t buffer = 0;
  uint16_t limit = 0;  // damage for one item
  uint16_t trapDamage = 0;
  FIELDS(damageType, buffer, limit, trapDamage)
};

// Whoever takes the item is hurt.
struct Trapped {
  uint16_t damage = 0;
  PlayerRef owner;
  FIELDS(damage, owner)
};
