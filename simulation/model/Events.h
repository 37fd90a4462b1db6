#pragma once
// What the match tells the outside: f.raise(EventKilled{.toKill = entity, ...}). Nothing in the state depends on it.
//
// Synced events are raised in verified frames only. The others are raised in each simulated frame, also when a rollback
// simulates it again: if their FIELDS are equal, they count as one event. So FIELDS leave out what a rollback often
// changes, such as places and directions.
// Positions are places on the map as seen from above; heights are in fields of their own.

#include "lockstep/state/EventQueue.h"
#include "simulation/enums/EntityTypes.h"
#include "simulation/enums/HeroTypes.h"
#include "simulation/enums/TutorialTypes.h"
#include "simulation/enums/ViewTypes.h"
#include "simulation/enums/WeaponTypes.h"
#include "simulation/model/DamageData.h"
#include "simulation/model/ItemComponents.h"

struct EventItemTaken {
  static constexpr EventKind KIND{0, EVERY_FRAME, 37};
  TakeableItemData itemData;
  Vec2 position;
  Fixed y;
  Fixed hPos;  // height of the taker's middle
  PlayerRef byPlayer;
  EntityRef character;
  FIELDS(itemData, byPlayer, character)
};

struct EventCanNotTakeItem {
  static constexpr EventKind KIND{1, EVERY_FRAME, 41};
  PlayerRef player;
  EntityRef item;
  FIELDS(player, item)
};

struct EventCrateSpawnedEvent {
  static constexpr EventKind KIND{2, SYNCED, 43};
  Vec2 position;
  EntityRef crate;
  FIELDS(position, crate)
};

struct EventItemReadyToTake {
  static constexpr EventKind KIND{3, SYNCED, 47};
  EntityRef item;
  FIELDS(item)
};

struct EventItemDisassembled {
  static constexpr EventKind KIND{4, SYNCED, 53};
  Vec2 position;
  Fixed h;
  PlayerRef byPlayer;
  TakeableItemData itemData;
  FIELDS(position, h, byPlayer, itemData)
};

// Comes 3 seconds before the coin grid is laid out.
struct EventCoinsInGridNear {
  static constexpr EventKind KIND{5, EVERY_FRAME, 59};
  FIELDS()
};

struct EventShoot {
  static constexpr EventKind KIND{6, EVERY_FRAME, 61};
  EntityRef shootSource;
  WeaponType weaponType;
  uint16_t weaponIndex;  // index in WeaponDefinition; for turrets and drones: AttackData::specialWeaponCode
  Vec2 direction;
  bool primary;  // false for the second hand
  bool outOfAmmo;
  FIELDS(shootSource, weaponType, weaponIndex, primary)
};

struct EventFireBullet {
  static constexpr EventKind KIND{7, SYNCED, 67};
  Vec2 position;
  Vec2 speed;
  Fixed hPos;
  EntityRef bullet;
  PlayerRef player;
  EntityRef source;
  WeaponType fromWeapon;
  bool canMuzzle;
  Fixed hSpeed;
  Fixed hSlowDown;
  FIELDS(position, speed, hPos, bullet, player, source, fromWeapon, canMuzzle, hSpeed, hSlowDown)
};

struct EventChainBullet {
  static constexpr EventKind KIND{8, EVERY_FRAME, 71};
  Vec2 position;
  Fixed hPos;
  EntityRef bullet;
  PlayerRef player;
  EntityRef source;
  WeaponType fromWeapon;
  FIELDS(bullet, player, source, fromWeapon)
};

struct EventWeaponChanged {
  static constexpr EventKind KIND{9, SYNCED, 73};
  PlayerRef forPlayer;
  bool xp;
  bool isLevelUp;
  bool upgrades;  // the offered upgrades have changed
  bool autopick;
  int32_t picked;  // -1: none
  FIELDS(forPlayer, xp, isLevelUp, upgrades, autopick, picked)
};

struct EventBulletHit {
  static constexpr EventKind KIND{10, SYNCED, 79};
  Vec2 position;
  Fixed hPos;
  Fixed rotation;
  EntityRef bullet;
  PlayerRef bulletOwner;
  WeaponType fromWeapon;
  EntityTypes fromEntity;
  bool hittedPlayer;
  bool hittedClone;
  PlayerRef hittedOwner;
  ParticleType particle;
  bool doNotDestroy;  // the bullet flies on
  FIELDS(position, hPos, rotation, bullet, bulletOwner, fromWeapon, fromEntity, hittedPlayer, hittedClone, hittedOwner,
         particle, doNotDestroy)
};

struct EventAssisted {
  static constexpr EventKind KIND{11, SYNCED, 83};
  PlayerRef who;
  PlayerRef killed;
  FIELDS(who, killed)
};

struct EventKilled {
  static constexpr EventKind KIND{12, SYNCED, 89};
  Vec2 killDirection;
  Vec2 hitPosition;
  Fixed hitH;
  EntityRef toKill;
  EntityTypes killedType;
  int32_t killedEntityData;  // a player's slot, a barrel's index, a zombie's or mercenary's skin
  DamageData damageData;
  FIELDS(killDirection, hitPosition, hitH, toKill, killedType, killedEntityData, damageData)
};

struct EventTeamEliminated {
  static constexpr EventKind KIND{13, SYNCED, 97};
  uint8_t teamId;
  FIELDS(teamId)
};

struct EventDamageDealed {
  static constexpr EventKind KIND{14, SYNCED, 101};
  Vec2 hitPosition;
  Fixed hPos;
  uint16_t damage;
  DamageModified modifiers;
  bool hadKevlar;
  bool haveKevlar;
  PlayerRef hitted;
  EntityRef hittedEntity;
  ParticleType particle;
  DamageData damageData;
  DamageSound soundCode;
  FIELDS(hitPosition, hPos, damage, modifiers, hadKevlar, haveKevlar, hitted, hittedEntity, particle, damageData,
         soundCode)
};

struct EventExplosion {
  static constexpr EventKind KIND{15, SYNCED, 103};
  Vec2 position;
  Fixed hPos;
  ParticleType explosionType;
  EntityRef sourceEntity;
  bool doNotDestroy;
  FIELDS(position, hPos, explosionType, sourceEntity, doNotDestroy)
};

struct EventHealLives {
  static constexpr EventKind KIND{16, EVERY_FRAME, 107};
  uint16_t heal;
  uint16_t max;
  Vec2 position;
  Fixed hPos;
  PlayerRef who;
  bool isContinuous;
  HealType source;
  PlayerRef originPlayer;
  FIELDS(heal, max, who, isContinuous, source, originPlayer)
};

struct EventAddKevalr {
  static constexpr EventKind KIND{17, EVERY_FRAME, 109};
  uint16_t kevlar;
  uint16_t max;
  Vec2 position;
  Fixed hPos;
  PlayerRef who;
  bool isContinuous;
  HealType source;
  PlayerRef originPlayer;
  FIELDS(kevlar, max, who, isContinuous, source, originPlayer)
};

// An entity's time is up. It is destroyed right after.
struct EventEntityDestroyed {
  static constexpr EventKind KIND{18, EVERY_FRAME, 113};
  Vec2 position;
  Fixed hPos;
  bool wasAlive;
  EntityTypes type;
  PlayerRef owner;
  EntityRef destroyedEntity;
  FIELDS(wasAlive, type, owner, destroyedEntity)
};

struct EventPlayerCharacterSpawned {
  static constexpr EventKind KIND{19, EVERY_FRAME, 127};
  PlayerRef player;
  EntityRef character;
  FIELDS(player, character)
};

// The character has landed, or another player, `aliveBy`, has revived it.
struct EventPlayerSpawnFinished {
  static constexpr EventKind KIND{20, SYNCED, 131};
  EntityRef character;
  PlayerRef player;
  PlayerRef aliveBy;
  FIELDS(character, player, aliveBy)
};

struct EventPlayerDataSet {
  static constexpr EventKind KIND{21, EVERY_FRAME, 137};
  PlayerRef forPlayer;
  FIELDS(forPlayer)
};

struct EventJumppadUsed {
  static constexpr EventKind KIND{22, EVERY_FRAME, 139};
  EntityRef character;
  uint8_t jumpPadId;
  bool lastTime;
  FIELDS(character, jumpPadId, lastTime)
};

struct EventDashUsed {
  static constexpr EventKind KIND{23, SYNCED, 149};
  PlayerRef player;
  FIELDS(player)
};

struct EventPlayerWeaponReloaded {
  static constexpr EventKind KIND{24, EVERY_FRAME, 151};
  EntityRef character;
  FIELDS(character)
};

struct EventRespawnAllowed {
  static constexpr EventKind KIND{25, SYNCED, 157};
  uint8_t forPlayer;  // number of the slot; not a PlayerRef
  EntityRef character;
  FIELDS(forPlayer, character)
};

struct EventTriggerBoosterEffect {
  static constexpr EventKind KIND{26, EVERY_FRAME, 163};
  PlayerRef player;
  EntityRef target;
  int32_t booster;  // a BoosterType
  Vec2 pos;
  Fixed h;
  FIELDS(player, target, booster)
};

struct EventMapResetted {
  static constexpr EventKind KIND{27, SYNCED, 167};
  FIELDS()
};

struct EventUseGadgetEvent {
  static constexpr EventKind KIND{28, EVERY_FRAME, 173};
  GadgetType gadget;
  PlayerRef player;
  FIELDS(gadget, player)
};

struct EventUsedPlayerAbility {
  static constexpr EventKind KIND{29, EVERY_FRAME, 179};
  PlayerRef player;
  FIELDS(player)
};

struct EventVehicleExplosion {
  static constexpr EventKind KIND{30, EVERY_FRAME, 181};
  Vec2 position;
  Fixed hPos;
  Fixed radius;
  EntityRef exploded;  // tells apart two explosions in the same frame
  FIELDS(exploded)
};

struct EventRoudCleaned {
  static constexpr EventKind KIND{31, SYNCED, 191};
  FIELDS()
};

struct EventStartNewRound {
  static constexpr EventKind KIND{32, SYNCED, 193};
  FIELDS()
};

struct EventRoundEnd {
  static constexpr EventKind KIND{33, SYNCED, 197};
  bool playKillCam;
  Vec2 cameraLookPoint;
  Fixed cameraLookH;
  FIELDS(playKillCam, cameraLookPoint, cameraLookH)
};

struct EventGameEnd {
  static constexpr EventKind KIND{34, SYNCED, 199};
  PlayerRef winner;
  Vec2 cameraLookPoint;
  Fixed cameraLookH;
  FIELDS(winner, cameraLookPoint, cameraLookH)
};

struct EventTeamGameEnd {
  static constexpr EventKind KIND{35, SYNCED, 211};
  int32_t winnerTeam;  // -1 or 255: nobody won
  Vec2 cameraLookPoint;
  Fixed cameraLookH;
  FIELDS(winnerTeam, cameraLookPoint, cameraLookH)
};

struct EventCircleSet {
  static constexpr EventKind KIND{36, SYNCED, 223};
  Vec2 center;
  Fixed radius;
  int32_t fitTime;  // frame in which the zone has shrunk to this circle
  FIELDS(center, radius, fitTime)
};

struct EventRemainToGameEnd {
  static constexpr EventKind KIND{37, EVERY_FRAME, 227};
  int32_t seconds;
  FIELDS(seconds)
};

struct EventLeaderChanged {
  static constexpr EventKind KIND{38, SYNCED, 229};
  EntityRef leaderHero;
  PlayerRef leaderPlayer;
  FIELDS(leaderHero, leaderPlayer)
};

struct EventGlobalDataTypeChanged {
  static constexpr EventKind KIND{39, EVERY_FRAME, 233};
  FIELDS()
};

struct EventAmmoAdded {
  static constexpr EventKind KIND{40, EVERY_FRAME, 239};
  Vec2 position;
  Fixed hPos;
  int32_t amount;
  EntityRef filledEntity;
  FIELDS(position, hPos, amount, filledEntity)
};

struct EventPlaySound {
  static constexpr EventKind KIND{41, EVERY_FRAME, 241};
  PlayerRef originPlayer;
  CommonSounds sound;
  Vec2 pos;
  Fixed h;
  FIELDS(originPlayer, sound)
};

struct EventImpactParticle {
  static constexpr EventKind KIND{42, EVERY_FRAME, 251};
  PlayerRef originPlayer;
  EntityRef originEntity;
  ParticleType particle;
  Vec2 pos;
  Fixed h;
  Fixed rot;
  Vec2 area;  // zero: the effect shows at a single point
  int32_t particleVariant;
  FIELDS(originPlayer, originEntity, particle, area, particleVariant)
};

struct EventVehicleSpawned {
  static constexpr EventKind KIND{43, SYNCED, 257};
  EntityRef entity;
  Vec2 position;
  Fixed h;
  Fixed rotation;
  FIELDS(entity, position, h, rotation)
};

// How much of a step of the first tutorial is done.
struct EventTutorialStepProgress {
  static constexpr EventKind KIND{44, SYNCED, 263};
  uint8_t completed;
  uint8_t total;
  FIELDS(completed, total)
};

struct EventTutorialProgress {
  static constexpr EventKind KIND{45, SYNCED, 269};
  TutorialProgress completedStep;
  TutorialProgress newStep;
  uint8_t newSteps;
  FIELDS(completedStep, newStep, newSteps)
};

struct EventNPCSpawned {
  static constexpr EventKind KIND{46, SYNCED, 271};
  EntityRef entity;
  Vec2 position;
  Fixed h;
  EntityTypes enemyType;
  uint8_t variant;  // skin
  FIELDS(entity, position, h, enemyType, variant)
};

struct EventGreadeThrown {
  static constexpr EventKind KIND{47, EVERY_FRAME, 277};
  EntityRef entity;
  FIELDS(entity)
};

// Comes 3 seconds before the ambush.
struct EventAmbushWarning {
  static constexpr EventKind KIND{48, EVERY_FRAME, 281};
  FIELDS()
};

struct EventAmbushStart {
  static constexpr EventKind KIND{49, EVERY_FRAME, 283};
  FIELDS()
};

struct EventTreasureLanded {
  static constexpr EventKind KIND{50, EVERY_FRAME, 293};
  EntityRef treasure;
  Vec2 position;
  Fixed h;
  FIELDS(treasure, position, h)
};

struct EventTutorial2Progress {
  static constexpr EventKind KIND{51, SYNCED, 307};
  Tutorial2Progress fromStep;
  Tutorial2Progress toStep;
  FIELDS(fromStep, toStep)
};
