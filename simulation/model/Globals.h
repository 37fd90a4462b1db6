#pragma once
// Everything that belongs to the match as a whole. One flat block in each frame.

#include <stdexcept>

#include "lockstep/physics/Physics.h"
#include "simulation/enums/EntityTypes.h"
#include "simulation/model/DamageData.h"
#include "simulation/model/MapState.h"
#include "simulation/model/ModeSpecificData.h"
#include "simulation/model/TeamBoosts.h"

template <int BITS> struct BitSet {
  std::array<uint64_t, (BITS + 63) / 64> bits{};

  void Set(int bit) { bits[size_t(bit) / 64] |= uint64_t(1) << (bit % 64); }
  void Clear(int bit) { bits[size_t(bit) / 64] &= ~(uint64_t(1) << (bit % 64)); }
  bool IsSet(int bit) const { return bits[size_t(bit) / 64] >> (bit % 64) & 1; }
  FIELDS(bits)
};
using BitSet1024 = BitSet<1024>;

inline constexpr int MAX_PLAYERS = 20;
inline constexpr uint8_t NO_TEAM = 255;

// Owners that are no player.
namespace owner {
inline constexpr PlayerRef NONE = -1, WORLD = -2, ZOMBIES = -3, OFF_AREA = -5, MERCENARIES = -10, HERO_BOSS = -11;
}

// One T for each player slot, or for each team. An index outside throws, as references may come from other devices.
template <class T> struct Slots : std::array<T, MAX_PLAYERS> {
  T& operator[](int index) { return this->at(size_t(index)); }
  const T& operator[](int index) const { return this->at(size_t(index)); }
  T& operator[](PlayerRef player) { return this->at(size_t(player.slot())); }
  const T& operator[](PlayerRef player) const { return this->at(size_t(player.slot())); }
};

// What a player's fingers do in one frame.
struct Input {
  uint32_t inputCode = 0;
  FIELDS(inputCode)

  bool isShooting() const { return inputCode >> 29 & 1; }
};

struct DebugSettings {
  enum Flags : uint8_t { IMMORTALITY = 1, NO_SHOOT = 2 };

  uint8_t boolFlags = 0;
  VehicleRotation vehicleRotationType{};
  FIELDS(boolFlags, vehicleRotationType)

  bool immortality() const { return boolFlags & IMMORTALITY; }
  bool noShoot() const { return boolFlags & NO_SHOOT; }
  void toggle(Flags flag) { boolFlags ^= flag; }
};

struct DebugStats {
  uint16_t spawnedItems = 0;
  int32_t endOverhelmFrame = 0;
  int32_t nextOverhelmFrame = 0;
  EntityRef overhelmCharacter;
  FIELDS(spawnedItems, endOverhelmFrame, nextOverhelmFrame, overhelmCharacter)
};

// One player slot: who plays it, and how it goes for him.
struct PlayerHolder {
  uint8_t debugFlags = 0;  // bit 0 inverts DebugSettings::immortality for this slot
  uint8_t inTeamIndex = 0;
  uint8_t killed = 0;
  uint8_t spawnAreaIndex = 0;  // 255: anywhere
  uint8_t team = 0;            // NO_TEAM: none
  PlayerState state{};
  uint16_t collectedHotw = 0;  // tokens of the hero of the week
  uint16_t collectedScavenge = 0;
  uint16_t maxRepeatedImputs = 0;
  uint16_t repeatedInputs = 0;  // frames in a row whose input the server made up
  uint16_t scraps = 0;
  int32_t allowCrafingFrame = 0;
  int32_t betterItemNext = 0;
  int32_t overspawnItemNext = 0;
  PlayerRef player;
  EntityRef bot;  // drives the slot; none for a human
  EntityRef character;
  Fixed dieH;
  DamageData deathSource;
  Vec2 diePosition;
  Vec2 spawnPosition;
  ModeSpecificPlayerData modeData;
  FIELDS(debugFlags, inTeamIndex, killed, spawnAreaIndex, team, state, collectedHotw, collectedScavenge,
         maxRepeatedImputs, repeatedInputs, scraps, allowCrafingFrame, betterItemNext, overspawnItemNext, player, bot,
         character, dieH, deathSource, diePosition, spawnPosition, modeData)

  bool alive() const { return state == PlayerState::NotSpawned || state == PlayerState::Live; }
};

struct Globals {
  uint8_t firstRoundTeamOffset = 0;  // spawn area of team 0; the next teams have the areas after it
  DebugSettings debugSettings;
  Slots<Input> input{};
  Bool32 gameEnded;  // also between two rounds
  Fixed DeltaTime;   // simulated seconds per frame
  HeroBossData heroBossSpawnData;
  uint64_t NavMeshRegions = 0;  // a bit for each region that can be walked
  ZombieSpawnerInfos zombieData;
  PhysicsState2D PhysicsState;
  RandomSession RngSession;  // the general random numbers, which Frame::RNG() returns
  RandomSession crateRNG;    // what crates hold
  DebugStats debugStats;
  TakeableSpawnerInfos spawnerInfos;
  Slots<TeamBoosts> teamBoosts{};
  ModeSpecificData modeSpecific;
  MapAndEnviroment mapData;
  Slots<PlayerHolder> playerHolders{};
  BitSet1024 Systems;  // by place in the order of systems: is it switched on?
  FIELDS(firstRoundTeamOffset, debugSettings, input, gameEnded, DeltaTime, heroBossSpawnData, NavMeshRegions,
         zombieData, PhysicsState, RngSession, crateRNG, debugStats, spawnerInfos, teamBoosts, modeSpecific, mapData,
         playerHolders, Systems)
};
