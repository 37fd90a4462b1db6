// How zombies and mercenaries come into the match, and where.

#include "lockstep/navigation/Agents.h"
#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/field/PlayZone.h"
#include "simulation/field/ProximityHelper.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Behaviour.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
// GetSpawnPosition keeps the place with the highest value, so the order of these three matters.
// They must also stay above its starting value of -1.
constexpr int SAFE_PLACE = 100, NEAR_PLAYERS = 0, OUTSIDE = 1;

// The boost is in thousandths: with 1500, 200 hp become 300. The result must fit in 16 bits.
uint16_t boosted(const Frame& f, int value) { return uint16_t(f.Config().npcBoost * value / 1000); }

// Makes what both kinds share, still without a collider; hp and kevlar get only their maximum
// here, and finishSpawn fills them. The rotation and then the seed are drawn from the frame's
// generator. All machines in a lockstep match must make the same draws in the same order, so a
// draw added or moved here changes everything after it.
EntityRef create(Frame& f, const NpcDefinition& npc, Vec2 position, Fixed h, PooledItem view, PlayerRef owner) {
  const DynamicGameobjectDefinition& body = characterDefinition(f);
  EntityRef entity = f.create();
  f.add<Transform2D>(entity, {position, f.RNG().nextFixed(Fixed(), fixed::TWO_PI)});
  f.add<TransformVertical>(entity, {mapData(f).GetHeightForPosition(position, h, body.shape.radius()), body.height});
  f.add<PooledAsset>(entity, {view});
  f.add<FallData>(entity);
  f.add<RandomGenerator>(entity, {RandomSession(f.RNG().nextInt(0, 99999999))});
  f.add<LiveData>(
      entity, {.maxHP = boosted(f, npc.hp), .maxKevlar = boosted(f, npc.kevlar), .DestroyTimer = -1, .myOwner = owner});
  // The first target is the place where it stands.
  f.add<AiTargeting>(entity, {.moveingFlags = AiTargeting::NEED_MOVE, .AIMainTarget = position});
  return entity;
}

// Gives an NPC a gun that fires by itself, and returns what that gun can do.
const WeaponAttack& arm(Frame& f, EntityRef entity, uint16_t weaponIndex) {
  const WeaponAttack& attack = assetOf<WeaponDefinition>(f).GetWeaponAttack(weaponIndex);
  // The gun's damage gets the same boost in thousandths that boosted() applies to hp and grenades.
  attack.Reset(f.add<Weapon>(entity, {.damagePromile = f.Config().npcBoost, .weaponIndex = weaponIndex}), true);
  f.add<AimData>(entity, {.shootingMethod = ShootingVariant::Autoshoot, .autoAim = true});
  return attack;
}

// Turns the bare entity from create() into one that can collide, find paths and avoid others. The
// layer is the caller's choice: mercenaries go on CHARACTER, zombies on NPC.
void finishSpawn(Frame& f, EntityRef entity, uint8_t layer) {
  // The collider asks for collision callbacks only if one of the two settings is on.
  bool mayPass = f.Config().ignoreNpcNpc || f.Config().ignoreNpcEnv;
  f.add<Collider2D>(entity, {.shape = characterDefinition(f).shape,
                             .layer = layer,
                             .callbacks = uint16_t(mayPass ? Collider2D::COLLISION : 0)});
  f.add<Body2D>(entity);
  // Without this asset the path finder gets an empty reference, and the spawn still goes through.
  auto* agent = f.assets.find<AgentConfig>("Resources/DB/GameItems/zombieAgent");
  f.add<PathFinder>(entity, {.config = agent ? agent->Id : AssetRef{}});
  f.add<SteeringAgent>(entity);
  f.add<AvoidanceAgent>(entity);
  LiveData& live = f.need<LiveData>(entity);
  live.hp = live.maxHP;
  live.kevlar = live.maxKevlar;
}

// Turns the configured seconds into frames. `nextFrame` is an absolute frame number, the other two
// are durations: at 30 updates per second, a `timeToThrow` of 2 gives 60 frames, and the first
// throw is due 60 frames from now.
GrenadeThrower thrower(const Frame& f, const MerceneryGrenadier& npc) {
  return {.damage = boosted(f, npc.grenadeDamage),
          .framesToThrow = uint16_t(f.frames(npc.timeToThrow)),
          .minFramesBetween = uint16_t(f.frames(npc.minTimeBetweenThrows)),
          .nextFrame = f.In(npc.timeToThrow),
          .explodeRadius = npc.explodeRadius,
          .explodeTime = npc.explodeTime};
}
}  // namespace

EntityRef MerceneryDefinition::SpanNPC(Frame& f, Vec2 position, Fixed h) const {
  EntityRef npc = create(f, *this, position, h, PooledItem::SimpleNPC, owner::MERCENARIES);
  f.add<SimpleNPC>(npc,
                   {.skin = skinIndex, .toSpawn = uint16_t(f.updateRate()), .agent = Behaviour::start(f, "npcBaseAi")});
  // Needs the AiTargeting that create() has added, and sets its speed.
  SetSpecialValues(f, npc, f.need<AiTargeting>(npc));
  // The event reports the height that the map gave, which may differ from `h`.
  f.raise(EventNPCSpawned{npc, position, f.need<TransformVertical>(npc).Position, EntityTypes::SimpleNPC, skinIndex});
  return npc;
}

void MerceneryDefinition::SetSpecialValues(Frame& f, EntityRef npc, AiTargeting& targeting) const {
  // A variant is matched by its exact type. A mortar is therefore not found as a
  // MerceneryGrenadier, although it derives from it, and the order of the branches doesn't matter.
  if (auto* shooter = as<MerceneryShooter>()) {
    targeting.moveSpeed = arm(f, npc, shooter->weaponIndex).runSpeedFactor;
    f.add<Shooter>(npc);
  } else if (auto* mortar = as<MerceneryMortar>()) {
    targeting.moveSpeed = mortar->moveSpeed;
    f.add<GrenadeThrower>(npc, thrower(f, *mortar));
    f.add<MortarAimer>(npc, {.ThrowDelayFrames = f.Number + mortar->minTimeBetweenThrows,
                             .maxRange = mortar->range,
                             .minRange = mortar->minRange});
  } else if (auto* grenadier = as<MerceneryGrenadier>()) {
    targeting.moveSpeed = grenadier->moveSpeed;
    GrenadeThrower& hand = f.add<GrenadeThrower>(npc, thrower(f, *grenadier));
    // Replaces the start that thrower() has set: with 60 frames to throw, the first grenade is due
    // after 30.
    hand.nextFrame = f.Number + hand.framesToThrow / 2;
    f.add<GrenadeAimer>(npc, {.range = grenadier->range});
  }
}

void MerceneryDefinition::FinishSpawn(Frame& f, EntityRef npc) {
  f.need<SimpleNPC>(npc).toSpawn = 0;
  finishSpawn(f, npc, Layers::CHARACTER);
}

EntityRef ZombieDefinition::SpawnZombie(Frame& f, Vec2 position, Fixed h) const {
  EntityRef zombie = create(f, *this, position, h, PooledItem::Zombie, owner::ZOMBIES);
  // Zombies have no speed of their own in their definition: it comes from the weapon, and the
  // effects below change it.
  Fixed speed = arm(f, zombie, weaponIndex).runSpeedFactor;
  const auto& effects = assetOf<BattleEffectsConfig>(f);
  // The values are percentages, and both effects may be active at once. They multiply: 20 up and
  // 10 down give 1.2 * 0.9 = 1.08 times the speed.
  if (f.Config().IsBattleEffectActive(BattleEffect::ZombiesSpeedUp))
    speed *= 1 + effects.value(BattleEffect::ZombiesSpeedUp) / 100;
  if (f.Config().IsBattleEffectActive(BattleEffect::ZombiesSlowDown))
    speed *= 1 - effects.value(BattleEffect::ZombiesSlowDown) / 100;
  f.need<AiTargeting>(zombie).moveSpeed = speed;
  f.add<Zombie>(zombie,
                {.skin = skinIndex, .toSpawn = uint16_t(f.updateRate()), .agent = Behaviour::start(f, "zombieai")});
  f.raise(
      EventNPCSpawned{zombie, position, f.need<TransformVertical>(zombie).Position, EntityTypes::Zombie, skinIndex});
  return zombie;
}

void ZombieDefinition::FinishSpawn(Frame& f, EntityRef zombie) {
  f.need<Zombie>(zombie).toSpawn = 0;
  // A zombie becomes a Shooter only now, while a mercenary with a gun is one from its creation.
  f.add<Shooter>(zombie);
  finishSpawn(f, zombie, Layers::NPC);
}

EntityRef NpcDefinitions::SpawnRandomNPC(Frame& f, Vec2 position, Fixed h, const SpawnGroup& group) const {
  // The group's skins must be indices in `definitions`, as at() throws for others. An empty group
  // draws 0 and so gives the first mercenary.
  return definitions.at(group.GetRandom(f.RNG())).SpanNPC(f, position, h);
}
EntityRef NpcDefinitions::SpawnRandomZombie(Frame& f, Vec2 position, Fixed h, const SpawnGroup& group) const {
  return zombies.at(group.GetRandom(f.RNG())).SpawnZombie(f, position, h);
}

// Three tries, at spawn points or anywhere. The first safe place is taken.
bool SpawnGroup::GetSpawnPosition(Frame& f, Vec2& position, Fixed& h) const {
  const GameMapData& map = mapData(f);
  uint64_t regions = f.Global().NavMeshRegions;
  // Drawn once for all three tries: with 30, draws 0 to 29 choose spawn points. If the map has
  // none, the search fails rather than looking elsewhere.
  bool atPoint = f.RNG().nextInt(0, 100) < useSpawnpoint;
  if (atPoint && map.zombieSpawnPoints.empty()) return false;
  int best = -1;
  for (int attempt = 0; attempt < 3; attempt++) {
    Vec2 candidate;
    Fixed height;
    if (atPoint) {
      const Spawnpoint& point = map.zombieSpawnPoints[size_t(f.RNG().nextInt(0, int(map.zombieSpawnPoints.size())))];
      candidate = point.GetRamdomInside(f.RNG());
      height = point.height;
      // A place off the permitted regions of the mesh uses up a try.
      if (!map.GetNavmesh(f, candidate, height).contains(candidate, regions)) continue;
    } else {
      candidate = map.mapAreaDefinition.GetRandomPointInside(f.RNG(), &f.Global().mapData);
      const NavMesh& mesh = map.GetNavmesh(f, candidate, 0);
      if (!mesh.contains(candidate, regions)) {
        // A random point off the mesh moves to the closest point on it, if one is found.
        auto closest = mesh.closestPoint(candidate, 5, regions);
        if (!closest) continue;
        candidate = *closest;
      }
    }
    // Players are checked first, so a place near them counts as NEAR_PLAYERS even on safe ground.
    int factor = ProximityHelper::CheckIfPlayerIsNear(f, candidate) ? NEAR_PLAYERS
                 : PlayZone(f).IsInSafeGround(candidate)            ? SAFE_PLACE
                                                                    : OUTSIDE;
    // Among equals the earlier place stays. The results are written as soon as a place is better,
    // so they may have changed even when the method returns false.
    if (factor > best) {
      best = factor;
      position = candidate;
      h = height;
    }
    if (factor == SAFE_PLACE || spawnArounPlayer == NotLimited) return true;
  }
  // If the tries give near, outside and near, TryAvoid takes the second place and Never fails.
  // With three tries off the mesh `best` is still -1, and TryAvoid fails too.
  return best == SAFE_PLACE || (best >= 0 && spawnArounPlayer != Never);
}

const SpawnData* NpcDefinitions::GetSpawnData(const Frame& f) const {
  const auto* tournament = f.Global().modeSpecific.get<TournamentSpecificData>();
  int seconds = (f.Number - f.Global().mapData.roundStartFrame) / f.updateRate();
  // A tournament counts its rounds from 1, the settings from 0. Seconds are whole: at 30 updates
  // per second, frame 1799 of the round is still second 59.
  return GetSpawnData(tournament ? tournament->round - 1 : 0, seconds);
}

const DetectValues* NpcDefinitions::GetDetectionValue(const Frame& f, EntityRef entity) const {
  // The first component found decides, so an entity that is both a HeroBoss and a Zombie gets the
  // boss's values.
  if (f.has<Drone>(entity)) return &droneDetection;
  if (f.has<Spiderling>(entity)) return &spiderlingDetection;
  if (f.has<HeroBoss>(entity)) return &heroBossDetection;
  if (auto* zombie = f.get<Zombie>(entity)) {
    auto* live = f.get<LiveData>(entity);
    return live && live->myOwner.valid() ? &zombies.at(zombie->skin).servingDetectValues
                                         : &zombies.at(zombie->skin).detectValues;
  }
  if (auto* npc = f.get<SimpleNPC>(entity)) return &definitions.at(npc->skin).detectValues;
  return nullptr;
}

TargetDistanceValues NpcDefinitions::GetTargetDistanceLimits(const Frame& f, EntityRef entity) const {
  auto* npc = f.get<SimpleNPC>(entity);
  // The skin stored at the spawn leads back to the definition, so `skinIndex` must equal the
  // position in the list.
  return npc ? definitions.at(npc->skin).targetDistances : baseTargetLimits;
}
