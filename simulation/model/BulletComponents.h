#pragma once
// What flies from a gun to its target, and the walls that stop it.

#include "lockstep/state/Heap.h"
#include "simulation/enums/EntityTypes.h"
#include "simulation/enums/WeaponTypes.h"
#include "simulation/model/Contacts.h"

// A bullet has no transform: it knows its last place and flies straight on.
struct Bullet {
  static constexpr int32_t FINISHED = -1;
  static constexpr uint16_t NO_WEAPON = 65535;  // weaponSpecific of turrets and drones

  uint8_t exposionPercent = 100;  // of the explosion's full radius
  EntityTypes sourceEntityType{};
  int8_t sourceSpecific = 0;  // a mercenary's skin; for turrets and drones, what made them (sourceCode::of)
  WeaponType fromWeapon{};
  uint16_t damage = 0;
  uint16_t weaponSpecific = 0;  // index of the weapon
  int32_t endLiveFrame = 0;     // FINISHED: gone with the next frame
  PlayerRef owner;
  EntityRef ignoring;  // the bullet flies through this entity
  EntityRef source;
  Fixed frameSpeed;  // units per frame
  Fixed h;
  Fixed hFrameSpeed;  // upwards; only shells fly in an arc
  Fixed rotation;
  Vec2 lastPosition;
  FIELDS(exposionPercent, sourceEntityType, sourceSpecific, fromWeapon, damage, weaponSpecific, endLiveFrame, owner,
         ignoring, source, frameSpeed, h, hFrameSpeed, rotation, lastPosition)

  bool IsExplosive() const { return fromWeapon == WeaponType::RocketLauncher || IsGrenade(); }
  bool IsGrenade() const { return fromWeapon == WeaponType::GrenadeLauncher; }
};

// The bullet flies on through the first living thing that it hits.
struct PenetratingProjectile {
  FIELDS()
};

// The bullet's first hit starts lightning, which jumps on to further enemies.
struct ChainPreset {
  uint8_t jumpAvailable = 0;
  FIELDS(jumpAvailable)
};

// Lightning on its way from one enemy to the next.
struct ChainBullet {
  uint8_t jumpAvailable = 0;  // jumps left after this one
  WeaponType fromWeapon{};
  uint16_t damage = 0;
  uint16_t weaponSpecific = 0;
  PlayerRef owner;
  HeapList<EntityRef> ignoring;  // struck by this chain; handed on from jump to jump
  EntityRef source;
  EntityRef target;
  Fixed h;
  Fixed rotation;
  Vec2 lastPosition;
  FIELDS(jumpAvailable, fromWeapon, damage, weaponSpecific, owner, ignoring, source, target, h, rotation, lastPosition)
};

// A wall that stops the other teams' bullets. It stands across the direction in which the entity faces.
struct BulletShield {
  uint8_t reflect = 0;      // chance in tenths to send a bullet back
  int32_t hittedFrame = 0;  // when it was last struck
  int32_t stopFrame = 0;
  PlayerRef owner;
  Fixed halfSize;
  FIELDS(reflect, hittedFrame, stopFrame, owner, halfSize)
};

// A dome that stops the other teams' bullets, blasts and grenades.
struct ShieldSphere {
  uint8_t enemyBoostPercent = 0;     // percent more damage that enemies inside suffer
  uint8_t friendlyBoostPercent = 0;  // percent more damage that friends inside do
  PlayerRef owner;
  Fixed hPos;      // height of its centre
  Fixed toGround;  // how far the centre floats above the ground
  Vec2 position;
  FIELDS(enemyBoostPercent, friendlyBoostPercent, owner, hPos, toGround, position)
};

// Circles its thrower on a growing spiral.
struct RotatingAxe {
  uint8_t bleedingLevel = 0;
  uint8_t hits = 0;  // hits that the axe has left
  uint16_t bleedingDamage = 0;
  uint16_t damage = 0;
  PlayerRef owner;
  EntityRef character;
  Contacts contacts;
  Fixed axeRadius;
  Fixed radius;  // the axe's distance from its thrower
  FIELDS(bleedingLevel, hits, bleedingDamage, damage, owner, character, contacts, axeRadius, radius)
};
