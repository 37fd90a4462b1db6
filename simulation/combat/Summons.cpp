/*
 * Builds the entities that heroes and gadgets put on the field, out of shared sets of components.
 * A caller finds a place with near, makes the bare entity with create, and then adds life, a gun
 * or the means to walk as the summon needs. createDevice joins the first two steps and adds life
 * for things that stand still. The order matters, since addMover reads the transform that create
 * has added.
 */
#include "simulation/combat/Summons.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/MotionComponents.h"

// The ground is looked up at the shifted position, not under the hero. With the hero at height 0
// and ground of height 1.5 there, the summon starts at 1.5; with the hero at 3 it starts at 3 and
// has to fall.
Summons::At Summons::near(const Frame& f, const Hero& hero, Vec2 offset, Fixed rotation, Fixed radius) {
  Vec2 position = hero.transform.Position + offset;
  return {
      position, rotation,
      fixed::max(hero.vertical.Position, mapData(f).GetHeightForPosition(position, hero.vertical.Position, radius))};
}

// The entity has no LiveData yet, so the caller must add it if the summon is to have hp, an owner
// and an end.
EntityRef Summons::create(Frame& f, const At& at, const DynamicGameobjectDefinition& definition, PooledItem pool,
                          uint8_t layer, Fixed mass) {
  EntityRef entity = f.create();
  f.add<Transform2D>(entity, {at.position, at.rotation});
  f.add<TransformVertical>(entity, {at.h, definition.height});
  f.add<PooledAsset>(entity, {pool});
  f.add<FallData>(entity);
  f.add<Collider2D>(entity, {.shape = definition.shape, .layer = layer});
  f.add<Body2D>(entity, {.mass = mass});
  return entity;
}

EntityRef Summons::createDevice(Frame& f, const Hero& hero, const DynamicGameobjectDefinition& definition,
                                PooledItem pool, uint8_t layer, uint16_t hp, int32_t dieFrame) {
  Fixed radius = definition.shape.radius();
  // Two units to the hero's right, with rotation 0 whichever way the hero looks.
  EntityRef device = create(f, near(f, hero, hero.transform.Right() * 2, 0, radius), definition, pool, layer, 1000);
  f.need<Body2D>(device).drag = 10;
  f.add<LiveData>(device, {.hp = hp, .maxHP = hp, .DestroyTimer = dieFrame, .myOwner = hero.owner});
  f.add<FriendlyNoBlock>(device);
  f.add<AvoidanceObstacle>(device, {.layer = Layers::DEVICE, .radius = radius});
  return device;
}

void Summons::arm(Frame& f, EntityRef entity, std::string_view attackDefinition, AttackData gun) {
  constexpr Fixed LOOKS_ROUND = Fixed::ratio(1, 3);  // seconds until the gun first looks for a target
  // If the definition isn't found, the gun keeps the weapon type, height and offset that the
  // caller put into it.
  if (const AttackDefinition* held = f.assets.find<AttackDefinition>(attackDefinition)) {
    gun.weaponType = held->weaponType;
    gun.shootHeight = held->shootHeight;
    gun.bulletSpawnOffset = held->bulletSpawnOffset;
  }
  f.add<AimData>(entity, {.shootingMethod = ShootingVariant::Autoshoot, .autoAim = true, .reaimTimer = LOOKS_ROUND});
  f.add<Shooter>(entity);
  f.add<AttackData>(entity, gun);
}

void Summons::addMover(Frame& f, EntityRef entity, RandomSession& rng, Fixed speed, std::string_view agentConfig) {
  f.add<RandomGenerator>(entity, {RandomSession(rng.nextInt(0, 100000))});
  // The first target is the place where the entity stands, so it has nowhere to go until its
  // behaviour picks another one.
  f.add<AiTargeting>(entity, {.moveSpeed = speed, .AIMainTarget = f.need<Transform2D>(entity).Position});
  const AgentConfig* config = f.assets.find<AgentConfig>(agentConfig);
  f.add<PathFinder>(entity, {.config = config ? config->Id : AssetRef{}});
  f.add<SteeringAgent>(entity);
  f.add<AvoidanceAgent>(entity);
}

// A percentage of zero or less adds no effect. It is stored in eight bits, so it must not exceed
// 255.
void Summons::healFromDamage(Frame& f, const Hero& hero, EntityRef summon, int percent, HealType type) {
  if (percent > 0) f.add<AddHPEffect>(summon, {uint8_t(percent), type, hero.character});
}

// This raises the event and changes nothing on the entity. Taking it out of play is up to the
// caller, as the spiderling's explosion does.
void Summons::tellEnd(Frame& f, EntityRef summon, EntityTypes type, Vec2 position, Fixed h) {
  f.raise(EventKilled{.killDirection = Vec2::up(),
                      .hitPosition = position,
                      .hitH = h,
                      .toKill = summon,
                      .killedType = type,
                      .killedEntityData = 0,
                      .damageData = {.damageCategory = DamageType::OffArea, .sourceTypeCode = sourceCode::NOT_KILLED}});
}
