#pragma once
// The play zone as it moves, and the spawners that fill the map.

#include "simulation/enums/GadgetType.h"
#include "simulation/model/OneOf.h"

struct EmptyMap {
  FIELDS()
};

// A circle that shrinks in steps: now (usedCenter, radius), next (nextCenter, nextSafeRadius).
struct ReducingData {
  Fixed maxRadius;
  Fixed moveAngle;       // of the centre's last step
  Fixed nextSafeRadius;  // -1: closes completely
  Fixed radisuStep;
  Fixed radius;
  Vec2 lastCenter;
  Vec2 nextCenter;
  Vec2 usedCenter;
  FIELDS(maxRadius, moveAngle, nextSafeRadius, radisuStep, radius, lastCenter, nextCenter, usedCenter)
};

struct SpecificMapData : OneOf<EmptyMap, ReducingData> {
  ReducingData& reducing() { return select<ReducingData>(); }
};

struct MapAndEnviroment {
  int32_t roundStartFrame = 0;
  int32_t startChageFrame = 0;
  RandomSession RNG;  // only for choosing where the safe zone moves
  SpecificMapData data;
  uint64_t mapHash = 0;  // GameMapData::hash; makes the checksums of devices with different maps differ
  FIELDS(roundStartFrame, startChageFrame, RNG, data, mapHash)
};

struct TakeableSpawnerInfos {
  // SPECIAL1: the battle effect CoinsInGrid lays its lines of coins up and down the map, not across.
  enum Flags : uint8_t { CAN_FULL_SPAWN = 1, SPECIAL1 = 2 };

  uint8_t spawnFlags = 0;
  std::array<uint16_t, 4> spawnedCommonItems{};         // in play, by CommonItemType
  std::array<uint16_t, GADGET_TYPES> spawnedGadgets{};  // lying, carried or placed, by GadgetType
  uint8_t special1Count = 0;
  uint8_t special2Count = 0;
  uint8_t specialIndex = 0;
  uint8_t toPrespawn = 0;  // items still to be placed when a round begins; 255: not started
  Fixed commonTimer;
  Fixed fullAreaTimer;
  Fixed special1Timer;
  FIELDS(spawnFlags, spawnedCommonItems, spawnedGadgets, special1Count, special2Count, specialIndex, toPrespawn,
         commonTimer, fullAreaTimer, special1Timer)

  bool has(Flags flag) const { return spawnFlags & flag; }
  void set(Flags flag, bool on) { spawnFlags = uint8_t(on ? spawnFlags | flag : spawnFlags & ~flag); }
};

struct ZombieSpawnerInfos {
  Fixed spawnTimer;  // seconds to the next wave
  FIELDS(spawnTimer)
};

struct HeroBossData {
  uint8_t available = 0;
  int32_t nextSpawnFrame = 0;  // -1: none planned
  FIELDS(available, nextSpawnFrame)
};
