#pragma once
// Zombies and mercenaries: what each kind is, and which of them a match has at what time.

#include <variant>
#include <vector>

#include "lockstep/numbers/RandomSession.h"
#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Assets.h"
#include "lockstep/state/Record.h"
#include "simulation/enums/DamageTypes.h"

// How far an NPC sees. A rule may change the working values; Reset() brings the configured ones back.
struct DetectValues {
  struct Radii {
    Fixed detectRadiusBase;
    Fixed detectRadiusLoud;  // for targets that shot during the last second
    Fixed lostInterestRadiusSqr;
    Fixed forceInterestRadiusSqr;  // a target nearer than this is kept
    FIELDS(detectRadiusBase, detectRadiusLoud, lostInterestRadiusSqr, forceInterestRadiusSqr)
  };
  Radii working, configured;
  FIELDS(working, configured)

  DetectValues() = default;
  DetectValues(Fixed detectBase, Fixed detectLoud, Fixed lostInterest, Fixed forceInterest)
      : working{detectBase, detectLoud, lostInterest * lostInterest, forceInterest * forceInterest},
        configured(working) {}
  void Reset() { working = configured; }
};

// How far a mover stays from what it follows, as parts of the distance at which it can hit.
struct TargetDistanceValues {
  Fixed targetDistanceMin;
  Fixed targetDistanceMax;
  FIELDS(targetDistanceMin, targetDistanceMax)
};

class Frame;
struct AiTargeting;

struct NpcDefinition {
  uint8_t skinIndex = 0;  // index in NpcDefinitions::zombies or ::definitions, and in the view's list of looks
  uint8_t level = 0;
  uint16_t hp = 0;
  uint16_t kevlar = 0;
  DetectValues detectValues;
  DetectValues servingDetectValues;  // of a zombie that serves a player
  int32_t plunderDropCoins = 0;
};

struct MerceneryShooter {
  uint16_t weaponIndex = 0;
  FIELDS(weaponIndex)
};
struct MerceneryGrenadier {
  Fixed moveSpeed;
  Fixed range;
  Fixed timeToThrow;  // seconds, as all times here
  Fixed minTimeBetweenThrows;
  Fixed explodeRadius;
  Fixed explodeTime;
  uint16_t grenadeDamage = 0;
  FIELDS(moveSpeed, range, timeToThrow, minTimeBetweenThrows, explodeRadius, explodeTime, grenadeDamage)
};
struct MerceneryMortar : MerceneryGrenadier {
  Fixed minRange;
  uint16_t explodeDieDamage = 0;
  Fixed explodeDieRange;
  Fixed randomAimRange;  // how far a throw may miss, as a factor of the blast's radius
  FIELDS(moveSpeed, range, timeToThrow, minTimeBetweenThrows, explodeRadius, explodeTime, grenadeDamage, minRange,
         explodeDieDamage, explodeDieRange, randomAimRange)
};

struct MerceneryDefinition : NpcDefinition {
  static constexpr int SPECIAL_CODES = 2;  // how many values `specialCode` can have

  int32_t specialCode = 0;  // 0: ordinary, 1: with a mortar; SpawnData limits the two kinds separately
  TargetDistanceValues targetDistances;
  std::variant<MerceneryShooter, MerceneryGrenadier, MerceneryMortar> kind;
  FIELDS(skinIndex, level, hp, kevlar, detectValues, servingDetectValues, plunderDropCoins, specialCode,
         targetDistances, kind)

  template <class Kind> const Kind* as() const { return std::get_if<Kind>(&kind); }

  // The new NPC can't be touched until FinishSpawn is called, a second later.
  EntityRef SpanNPC(Frame& f, Vec2 position, Fixed h) const;
  static void FinishSpawn(Frame& f, EntityRef npc);

 private:
  void SetSpecialValues(Frame& f, EntityRef npc, AiTargeting& targeting) const;
};

struct ZombieDefinition : NpcDefinition {
  // The explosion when the zombie dies. With a duration, it is an area that hurts for that long.
  struct ExplosionData {
    DamageType damageType{};
    Fixed radius;
    uint16_t damage = 0;  // 0: it doesn't explode
    Fixed duration;       // seconds
    FIELDS(damageType, radius, damage, duration)
  };
  uint16_t weaponIndex = 0;
  bool isBoss = false;
  bool isFire = false;
  bool isToxic = false;
  ExplosionData explosionData;
  FIELDS(skinIndex, level, hp, kevlar, detectValues, servingDetectValues, plunderDropCoins, weaponIndex, isBoss, isFire,
         isToxic, explosionData)

  // The new zombie can't be touched until FinishSpawn is called, a second later.
  EntityRef SpawnZombie(Frame& f, Vec2 position, Fixed h) const;
  static void FinishSpawn(Frame& f, EntityRef zombie);
};

struct SpawnGroup {
  enum SpawnAroundPlayer : uint8_t { NotLimited, TryAvoid, Never };
  struct UnitGroup {
    uint8_t skin = 0;
    int32_t probability = 0;  // chance of this unit and all before it
    FIELDS(skin, probability)
  };
  int32_t limit = 0;  // how many may live at the same time
  SpawnAroundPlayer spawnArounPlayer = Never;
  int32_t useSpawnpoint = 0;  // percent that come from a spawn point rather than anywhere
  std::vector<UnitGroup> possibles;
  FIELDS(limit, spawnArounPlayer, useSpawnpoint, possibles)

  void AddVariant(uint8_t skin, int32_t chance) { possibles.push_back({skin, totalChance() + chance}); }
  uint8_t GetRandom(RandomSession& random) const;
  // Tries up to three places. If `spawnArounPlayer` is NotLimited, the first one is taken. TryAvoid and Never look for
  // one on safe ground and away from players; if there is none, TryAvoid takes another place, and Never takes none.
  bool GetSpawnPosition(Frame& f, Vec2& position, Fixed& h) const;
  int32_t totalChance() const { return possibles.empty() ? 0 : possibles.back().probability; }
};

struct SpawnData {
  int32_t fromTime = 0;  // seconds since the round began
  SpawnGroup zmbies, npcs, mod_mortar, mod_zombieBoss, mod_ToxicZombie, mod_FireZombie;
  FIELDS(fromTime, zmbies, npcs, mod_mortar, mod_zombieBoss, mod_ToxicZombie, mod_FireZombie)
};
using NpcSpawnSimple = std::vector<SpawnData>;  // by ascending time

class NpcDefinitions : public Asset {
 public:
  static constexpr AssetRef ID{105};

  std::vector<ZombieDefinition> zombies;
  std::vector<MerceneryDefinition> definitions;
  std::vector<NpcSpawnSimple> spawnerSettings;  // by round; matches without rounds use the first
  DetectValues droneDetection, spiderlingDetection, heroBossDetection;
  TargetDistanceValues baseTargetLimits;  // for all but mercenaries: those have their own `targetDistances`
  int32_t ftueGrenadierIndex = -1;        // the tutorial's grenadier in `definitions`; -1: none
  int32_t ftueShotgunnerIndex = -1;
  int32_t heroBossZombie = 0;  // index of the zombie as which a dead hero boss may return
  FIELDS(zombies, definitions, spawnerSettings, droneDetection, spiderlingDetection, heroBossDetection,
         baseTargetLimits, ftueGrenadierIndex, ftueShotgunnerIndex, heroBossZombie)

  // Null for entities that are no NPC of any kind.
  const DetectValues* GetDetectionValue(const Frame& f, EntityRef entity) const;
  TargetDistanceValues GetTargetDistanceLimits(const Frame& f, EntityRef entity) const;

  EntityRef SpawnRandomNPC(Frame& f, Vec2 position, Fixed h, const SpawnGroup& group) const;
  EntityRef SpawnRandomZombie(Frame& f, Vec2 position, Fixed h, const SpawnGroup& group) const;

  // What may be on the field now; null: nothing comes. Rounds count from 0.
  const SpawnData* GetSpawnData(int round, int secondsInRound) const;
  const SpawnData* GetSpawnData(const Frame& f) const;
  const ZombieDefinition* GetClosestZombie(int level) const;  // of that level, else the next higher one, else the first
};
