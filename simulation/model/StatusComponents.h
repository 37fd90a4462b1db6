#pragma once
// Effects that last a while, on those whom they help or harm; and effects that bullets, traps and the like carry to
// their targets.
//
// SlowDown, SpeedUp, AimDisrupted, Bleeding and ContinuousDamage keep one entry for each source. Adding one of a known
// source only prolongs it. Expired entries are removed when the entries are next counted: the last entry then moves to
// the free place.

#include "lockstep/state/Heap.h"
#include "simulation/enums/DamageTypes.h"

class Frame;

struct SlowDownData {
  uint8_t percent = 0;
  int32_t duration = 0;  // frames
  int32_t endFrame = 0;
  EntityRef source;
  FIELDS(percent, duration, endFrame, source)
};

struct SlowDown {
  HeapList<SlowDownData> aciveSlowdowns;
  FIELDS(aciveSlowdowns)

  static void AddSlowDown(Frame& f, EntityRef e, uint8_t value, int32_t duration, EntityRef source);
  static uint8_t UpdateAndCount(Frame& f, EntityRef e, uint8_t limit);  // percent
};

struct SpeedUpData {
  uint8_t percent = 0;
  SpeedUpSource source{};
  int32_t duration = 0;  // frames
  int32_t endFrame = 0;
  FIELDS(percent, source, duration, endFrame)
};

struct SpeedUp {
  HeapList<SpeedUpData> aciveSpeedups;
  FIELDS(aciveSpeedups)

  static void AddSpeedup(Frame& f, EntityRef e, uint8_t value, int32_t duration, SpeedUpSource source);
  static uint8_t UpdateAndCount(Frame& f, EntityRef e, uint8_t limit);  // percent
  static uint8_t Count(const Frame& f, EntityRef e);                    // leaves expired entries in the list
};

struct AimDisruptedData {
  int32_t duration = 0;  // frames
  int32_t endFrame = 0;
  PlayerRef source;
  Fixed angle;  // degrees by which shots miss
  FIELDS(duration, endFrame, source, angle)
};

struct AimDisrupted {
  HeapList<AimDisruptedData> aciveDisrupts;
  FIELDS(aciveDisrupts)

  static void Add(Frame& f, EntityRef e, Fixed value, int32_t duration, PlayerRef source);
  static Fixed UpdateAndCount(Frame& f, EntityRef e);  // returns the largest angle
  static Fixed Count(const Frame& f, EntityRef e);     // leaves expired entries in the list
};

struct BleedingData {
  int8_t damageCode = 0;  // what caused the bleeding: a code from namespace sourceCode
  uint16_t damage = 0;    // once a second
  int32_t duration = 0;   // frames
  int32_t endFrame = 0;
  int32_t nexHit = 0;
  PlayerRef source;
  FIELDS(damageCode, damage, duration, endFrame, nexHit, source)
};

struct Bleeding {
  HeapList<BleedingData> aciveBleedings;
  FIELDS(aciveBleedings)

  static void AddBleeding(Frame& f, EntityRef e, uint16_t damage, int32_t duration, PlayerRef source,
                          int8_t damageCode);
};

struct ContinuousDamageData {
  int8_t damageCode = 0;  // what caused the damage: a code from namespace sourceCode
  DamageType damageType{};
  uint16_t damage = 0;
  int32_t duration = 0;  // frames
  int32_t endFrame = 0;
  int32_t hitEvery = 0;  // frames
  int32_t nexHit = 0;
  PlayerRef sourcePlayer;
  EntityRef sourceEntity;
  FIELDS(damageCode, damageType, damage, duration, endFrame, hitEvery, nexHit, sourcePlayer, sourceEntity)
};

struct ContinuousDamage {
  HeapList<ContinuousDamageData> aciveDamages;  // one for each source and type
  FIELDS(aciveDamages)

  static void AddContinuousDamage(Frame& f, EntityRef e, DamageType type, uint16_t damage, int32_t duration,
                                  int32_t damageEvery, EntityRef source, PlayerRef sourceOwner, int8_t damageCode);
  static bool HaveContinuousDamage(const Frame& f, EntityRef e);  // true only for damage of the type Burning
};

// Who hurt the entity, and how much: they share the reward for its death.
struct AssistKillData {
  uint16_t value = 0;
  PlayerRef who;
  FIELDS(value, who)
};

struct AssitingToKill {
  HeapList<AssistKillData> assists;
  FIELDS(assists)

  void AddAssist(Frame& f, PlayerRef who, uint16_t damage);
  void Clear(Frame& f);
};

// --- Effects of a hit. These components are on the bullet, grenade or trap, or on the shooter.

struct AddHPEffect {
  uint8_t damagePercent = 0;
  HealType healType{};
  EntityRef toHeal;
  FIELDS(damagePercent, healType, toHeal)
};

struct AddKevlarEffect {
  uint8_t damagePercent = 0;
  EntityRef toHeal;
  FIELDS(damagePercent, toHeal)
};

// More damage to healthy targets.
struct DamageIncreaseLimitted {
  uint8_t percentIncrease = 0;
  uint8_t targetLiveLimit = 0;  // the target must have at least so many percent of its health
  FIELDS(percentIncrease, targetLiveLimit)
};

// Whoever is hit by an entity with this component takes damage over time.
struct ExtraDamage {
  int8_t damageCode = 0;
  DamageType damageType{};
  uint16_t damage = 0;
  int32_t damageEvery = 0;  // frames
  int32_t duration = 0;     // frames
  FIELDS(damageCode, damageType, damage, damageEvery, duration)
};

struct KnocBackEnemies {
  uint8_t chance = 0;  // percent
  Fixed distance;
  FIELDS(chance, distance)
};

struct SlowDownEffect {
  uint8_t percent = 0;
  int32_t duration = 0;  // frames
  FIELDS(percent, duration)
};

// On an explosive that leaves fire or gas behind.
struct ElementExplosion {
  int8_t damageOriginCode = 0;
  DamageType damageType{};
  uint16_t damage = 0;
  Fixed duration;    // seconds
  Fixed radisuPart;  // radius of the fire or gas, as a part of the explosion's radius
  FIELDS(damageOriginCode, damageType, damage, duration, radisuPart)
};

// --- On whoever is hit.

struct KnockingBack {
  uint8_t remainingUpdates = 0;
  Vec2 moveVector;  // velocity
  FIELDS(remainingUpdates, moveVector)
};

struct DamageReduction {
  uint8_t percent = 100;  // the share of the damage that still hurts
  SourceTypeFlag type{};  // which sources it weakens
  int32_t endFrame = 0;   // 0 or 1: until somebody removes it
  FIELDS(percent, type, endFrame)
};

// While this protects the entity, a lethal blow leaves it one hit point. After that, the protection has to recharge.
struct Undying {
  uint16_t durationFrames = 0;
  uint16_t rechargeFrames = 0;
  int32_t endFrame = 0;
  FIELDS(durationFrames, rechargeFrames, endFrame)
};

// Being hurt makes the ability ready sooner.
struct DamageBoosAbility {
  uint16_t accumulated = 0;
  uint16_t limit = 0;  // damage for which the ability is ready sooner by `reduce`
  Fixed reduce;        // seconds
  FIELDS(accumulated, limit, reduce)
};

struct AutoHeal {
  uint16_t maxFract = 0;  // percent of the full health up to which it heals
  int32_t lastDamageFrame = 0;
  int32_t lastHealFrame = 0;
  FIELDS(maxFract, lastDamageFrame, lastHealFrame)
};

// Heals may go beyond the full health; what lies above it melts away.
struct OverHeal {
  uint8_t framesToCheck = 0;
  uint8_t percent = 0;
  uint8_t removeLive = 0;
  uint8_t resetFramesToCheck = 0;
  FIELDS(framesToCheck, percent, removeLive, resetFramesToCheck)
};

// --- On whoever fires.

// More damage for a while, won by kills. In percent.
struct DamageBoost {
  uint8_t bothBoost = 0;
  uint8_t playerBoost = 0;
  uint8_t zombieBoost = 0;
  int32_t bothEndFrame = 0;
  int32_t playerEndFrame = 0;
  int32_t zombieEndFrame = 0;
  FIELDS(bothBoost, playerBoost, zombieBoost, bothEndFrame, playerEndFrame, zombieEndFrame)
};

struct ShootingDamageBoost {
  uint16_t promileBoost = 0;
  int32_t resetFrame = 0;  // the boost ends in this frame
  FIELDS(promileBoost, resetFrame)
};

// The next shots hurt more.
struct ShotBoostDamage {
  uint8_t percent = 0;
  uint8_t remainingCount = 0;
  FIELDS(percent, remainingCount)
};

// A character that runs into enemies while dashing.
struct DashRamData {
  uint16_t power = 0;  // percent of the victim's full health
  EntityRef lastHitted;
  FIELDS(power, lastHitted)
};
