#pragma once
// Grenades, rockets and shells, and those who throw them.

#include "lockstep/state/Record.h"
#include "simulation/enums/WeaponTypes.h"

struct Grenade {
  static constexpr int32_t ON_CONTACT = 0;

  int8_t sourceData = 0;
  GrenadeType type{};
  uint16_t damage = 0;
  // While the grenade flies, the frames from its landing to the explosion; afterwards, the frame of the explosion.
  int32_t explodeFrame = ON_CONTACT;
  int32_t fuseFrames = 0;
  PlayerRef myOwner;
  EntityRef sourceEntity;  // the grenade never hurts it
  Fixed explosionRadius;
  Fixed lastH;
  Fixed ySpeed;  // positive is up
  Vec2 lastPosition;
  FIELDS(sourceData, type, damage, explodeFrame, fuseFrames, myOwner, sourceEntity, explosionRadius, lastH, ySpeed,
         lastPosition)
};

// The grenade leaves a cloud that hides its owner's team.
struct PlaceHideCloud {
  Fixed duration;
  FIELDS(duration)
};

// A rocket of a barrage.
struct FlyingRocket {
  uint8_t rocketNumber = 0;  // from 1
  int32_t spawnFrame = 0;
  Vec2 aimPosition;
  FIELDS(rocketNumber, spawnFrame, aimPosition)
};

// Hit by a rocket a moment ago: a second one hurts more.
struct RocketBarrageMark {
  int32_t endFrame = 0;
  FIELDS(endFrame)
};

// On whoever carries a grenade.
struct GrenadeAimer {
  int32_t reaimGrenade = 0;  // frame of the next search for a target
  EntityRef grenadeAimed;
  Fixed range;
  FIELDS(reaimGrenade, grenadeAimed, range)
};

// On mercenaries with grenades or a mortar.
struct GrenadeThrower {
  uint16_t damage = 0;
  uint16_t framesToThrow = 0;
  uint16_t minFramesBetween = 0;
  int32_t nextFrame = 0;
  Fixed explodeRadius;
  Fixed explodeTime;
  FIELDS(damage, framesToThrow, minFramesBetween, nextFrame, explodeRadius, explodeTime)
};

struct MortarAimer {
  int32_t reaimGrenade = 0;  // frame of the next search for a target
  EntityRef grenadeAimed;
  Fixed AimToTargetFrames;  // frame until which it takes aim
  Fixed ExpectedTimeToFly;  // of the last shell, in seconds
  Fixed ThrowDelayFrames;   // frame before which it doesn't throw
  Fixed maxRange;
  Fixed minRange;
  Vec2 FlyDistance;  // the point on the map at which the last shell was aimed, not a distance
  FIELDS(reaimGrenade, grenadeAimed, AimToTargetFrames, ExpectedTimeToFly, ThrowDelayFrames, maxRange, minRange,
         FlyDistance)
};
