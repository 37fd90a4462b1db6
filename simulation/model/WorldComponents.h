#pragma once
// Things that stand, fall or drive on the map.

#include "lockstep/machines/MachineAgent.h"
#include "simulation/enums/EntityTypes.h"
#include "simulation/enums/ItemTypes.h"

struct Barrel {
  uint8_t index = 0;   // in the map's list
  Bool32 needExplode;  // it was destroyed, and explodes when its turn comes
  FIELDS(index, needExplode)
};

// The crate that falls from the sky.
struct BonusCrate {
  int32_t startTakeFrame = 0;
  EntityRef takeingPlayer;
  Fixed toFallTimer;  // seconds until its place is chosen; goes on below 0 until the crate falls
  Fixed ySpeed;
  FIELDS(startTakeFrame, takeingPlayer, toFallTimer, ySpeed)
};

struct SmallCrate {
  int32_t startTakeFrame = 0;
  EntityRef takeingPlayer;
  FIELDS(startTakeFrame, takeingPlayer)
};

struct Vehicle {
  uint16_t framesToDetonate = 0;  // 0: no self-destruction is running
  int32_t nitroStartFrame = 0;
  int32_t spawnFrame = 0;
  Bool32 isSelfExplode;
  EntityRef playerInside;
  FIELDS(framesToDetonate, nitroStartFrame, spawnFrame, isSelfExplode, playerInside)
};

// A player's move input steers this entity instead of his character.
struct ControllableEntity {
  ControllableType controllableType{};
  int32_t spawnFrame = 0;
  PlayerRef owner;
  FIELDS(controllableType, spawnFrame, owner)
};

// The machine that two teams push.
struct Payload {
  static constexpr uint8_t NEUTRAL = 255;

  uint8_t controlingTeam = NEUTRAL;  // any number but 0, 1 and 255: contested
  uint8_t otherData = 0;             // 1 while the machine moves
  uint8_t pathPart = 0;
  uint8_t side = NEUTRAL;  // whose path it is on
  FIELDS(controlingTeam, otherData, pathPart, side)
};

// On entities that take damage while they are outside the safe ground.
struct OffAreaDamager {
  uint8_t damageTimer = 0;  // frames since the last tick of damage
  uint8_t damagedTimes = 0;
  FIELDS(damageTimer, damagedTimes)
};

struct Treasure {
  uint8_t dieCoins = 0;
  uint8_t innerType = 0;
  uint16_t respawnIn = 0;  // frames
  int32_t respawnFrame = 0;
  FIELDS(dieCoins, innerType, respawnIn, respawnFrame)
};

// Throws items when it is hit.
struct ShootableTreasure {
  uint8_t dropCoins = 0;
  CommonItemType itemType{};
  uint16_t dropRate = 0;  // frames that must lie between two items
  int32_t nextShootReaction = 0;
  FIELDS(dropCoins, itemType, dropRate, nextShootReaction)
};

// Runs away when it is hit.
struct MovingTreasure {
  int32_t lastHitFrame = 0;
  Fixed panicDistance;
  Vec2 targetPosition;
  FIELDS(lastHitFrame, panicDistance, targetPosition)
};

struct HeroBoss {
  int8_t pathIndex = -1;  // -1: no path
  int8_t usedPathPoints = 0;
  uint16_t toSpawn = 0;  // frames until it has appeared; 0: it is in play
  EntityRef targetEntity;
  Vec2 moveTarget;
  std::array<Vec2, 6> pathPoints{};
  Vec2 targetPos;  // where the target stood when the path was found
  MachineAgent HFSMAgent;
  FIELDS(pathIndex, usedPathPoints, toSpawn, targetEntity, moveTarget, pathPoints, targetPos, HFSMAgent)
};

// Makes a fuse burn faster while an enemy is near: whenever currentValue has counted `everyFrame` frames, the explosion
// comes one frame sooner.
struct FrameReduction {
  Fixed currentValue;
  Fixed everyFrame;
  FIELDS(currentValue, everyFrame)
};

// How far the zombie ambushes have come. A match with ambushes has one such component.
struct AmbushEventData {
  uint8_t spawnIndex = 0;  // index of the wave
  uint8_t toSpawn = 0;
  uint16_t nextOn = 0;  // frames until the next zombie
  int32_t ambushFrame = 0;
  FIELDS(spawnIndex, toSpawn, nextOn, ambushFrame)
};

// What places the tokens of the scavenger hunt. One in a match.
struct ScavengeHuntSpawner {
  int32_t framesToNextCheck = 0;  // -1: the first tokens aren't placed yet
  FIELDS(framesToNextCheck)
};
