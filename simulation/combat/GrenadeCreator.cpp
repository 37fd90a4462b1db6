/*
 * Builds grenade entities and works out the velocity that takes them to a target. CreateGrenade
 * makes the entity with an upward speed from startSpeed; aim then derives the flight time from
 * that speed and the drop, and the horizontal velocity from the flight time, so it must run
 * second. Hand throws, mortar shells and rockets share these two steps and differ in where target
 * and drop come from. The jump grenade skips aim and comes down where it starts.
 */
#include "simulation/combat/GrenadeCreator.h"

#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/heroes/Breach.h"
#include "simulation/combat/heroes/JackO.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
// All types share this one definition for shape and height; only the view differs between them.
const DynamicGameobjectDefinition& definitionOf(const Frame& f) {
  return gameObject(f, "Resources/DB/GameItems/grenade-physic");
}

PooledItem viewOf(GrenadeType type) {
  switch (type) {
    case GrenadeType::JumpAbility: return PooledItem::ExplodingPresent;
    case GrenadeType::BreachRocket: return PooledItem::BreachMissile;
    case GrenadeType::MortarNpc: return PooledItem::IngameMortarGrenade;
    default: return PooledItem::IngameGrenade;
  }
}

// The upward speed at the start, which sets how high the arc goes and how long it lasts. For a
// mortar it grows with explodeTime: under a pull of 10 and without a drop, a flight lasts 2 *
// speed / 10, which is just explodeTime. A mortar grenade whose source has no GrenadeThrower gets
// the common 0.5.
Fixed startSpeed(const Frame& f, const NewGrenade& grenade) {
  if (grenade.type == GrenadeType::BreachRocket)
    return assetOf<HeroConfigs>(f).of<BreachConfig>(!grenade.owner.valid()).rocketFlyTime;
  auto* thrower = f.get<GrenadeThrower>(grenade.source);
  return grenade.type == GrenadeType::MortarNpc && thrower ? thrower->explodeTime * 5 : 0.5_fp;
}

// Gives the grenade the velocity that brings it down at the target, `drop` units below its start. Returns the seconds
// until then.
Fixed aim(Frame& f, EntityRef grenade, Vec2 target, Fixed drop) {
  Fixed gravity = f.SimulationConfig().fallSpeedUp, rise = f.need<Grenade>(grenade).ySpeed;
  // Solves drop = gravity * t * t / 2 - rise * t for the later time. With rise 0.5, gravity 20 and
  // drop 1 it is (0.5 + 6.34) / 20 = 0.34 seconds. A target above the top of the arc would make
  // the root negative; the bound at 0 then gives the time to the top. The next line divides by the
  // result, so rise and drop must not both be zero.
  Fixed seconds = (rise + fixed::sqrt(fixed::max(0, rise * rise + 2 * gravity * drop))) / gravity;
  // Only the horizontal part: the height is kept in ySpeed and moved by GrenadeLivetimeSystem.
  f.need<Body2D>(grenade).velocity = (target - f.need<Transform2D>(grenade).Position) / seconds;
  return seconds;
}

void playThrow(Frame& f, PlayerRef owner, EntityRef thrower) {
  Spot spot = middleOf(f, thrower);
  f.raise(
      EventPlaySound{.originPlayer = owner, .sound = CommonSounds::GrenadeThrown, .pos = spot.position, .h = spot.h});
}
}  // namespace

EntityRef GrenadeCreator::CreateGrenade(Frame& f, const NewGrenade& grenade) {
  const DynamicGameobjectDefinition& definition = definitionOf(f);
  EntityRef entity = f.create();
  f.add<Transform2D>(entity, {.Position = grenade.position});
  f.add<TransformVertical>(entity, {grenade.h + 1, definition.height});
  f.add<PooledAsset>(entity, {viewOf(grenade.type)});
  // Both kinds of callback are needed, as a grenade that explodes on contact does so against walls
  // as well as against moving bodies.
  f.add<Collider2D>(entity, {.shape = definition.shape,
                             .layer = Layers::GRENADE,
                             .callbacks = Collider2D::COLLISION | Collider2D::STATIC_COLLISION});
  // The body also marks the grenade as flying; landing removes it.
  f.add<Body2D>(entity, {.mass = Fixed::ratio(1, 3)});
  // explodeFrame holds a number of frames for now, and the landing turns it into a frame number.
  // lastPosition and lastH begin at the start of the flight, so that the first check against
  // shields compares two points of the real path.
  f.add<Grenade>(entity, {.sourceData = grenade.sourceSpecific,
                          .type = grenade.type,
                          .damage = grenade.damage,
                          .explodeFrame = grenade.explodeFrame,
                          .fuseFrames = grenade.explodeFrame,
                          .myOwner = grenade.owner,
                          .sourceEntity = grenade.source,
                          .explosionRadius = grenade.radius,
                          .lastH = grenade.h + 1,
                          .ySpeed = startSpeed(f, grenade),
                          .lastPosition = grenade.position});
  return entity;
}

EntityRef GrenadeCreator::ThrowGrenade(Frame& f, const NewGrenade& how, Fixed fuseTime) {
  NewGrenade grenade = how;
  // Replaces whatever explodeFrame the caller has set.
  grenade.explodeFrame = f.frames(fuseTime);
  EntityRef entity = CreateGrenade(f, grenade);
  // Lets the explosion report that a gadget's item has gone.
  if (grenade.type == GrenadeType::Gadget) f.add<GadgetIngameItem>(entity);

  auto* thrower = f.get<Transform2D>(grenade.source);
  // The fallback without an aimer: straight ahead by the aim radius, and down by the one unit that
  // the grenade starts above the thrower's feet.
  Vec2 target = grenade.position + (thrower ? thrower->Up() : Vec2::up()) * f.Config().grenadeAimRadius;
  Fixed drop = 1;
  auto* aimer = f.get<GrenadeAimer>(grenade.source);
  auto* aimed = aimer ? f.get<Transform2D>(aimer->grenadeAimed) : nullptr;
  auto* aimedHeight = aimer ? f.get<TransformVertical>(aimer->grenadeAimed) : nullptr;
  if (aimed && aimedHeight) {
    target = aimed->Position;
    // A target above the starting height would give a drop below zero: from h = 0 to a target at 3
    // it is 0 + 1 - 3 = -2. The bound of 0.1 keeps a short fall instead.
    drop = fixed::max(grenade.h + 1 - aimedHeight->Position, 0.1_fp);
  }
  aim(f, entity, target, drop);
  playThrow(f, grenade.owner, grenade.source);
  return entity;
}

EntityRef GrenadeCreator::MortarThrowGrenade(Frame& f, EntityRef mortar, GrenadeType type, int8_t sourceSpecific) {
  auto* aimer = f.get<MortarAimer>(mortar);
  auto* thrower = f.get<GrenadeThrower>(mortar);
  auto* npc = f.get<SimpleNPC>(mortar);
  auto* random = f.get<RandomGenerator>(mortar);
  auto* live = f.get<LiveData>(mortar);
  auto* transform = f.get<Transform2D>(mortar);
  auto* vertical = f.get<TransformVertical>(mortar);
  auto* aimed = aimer ? f.get<Transform2D>(aimer->grenadeAimed) : nullptr;
  auto* aimedHeight = aimer ? f.get<TransformVertical>(aimer->grenadeAimed) : nullptr;
  // Everything is checked before anything is created, so a mortar without a target leaves no shell
  // behind.
  if (!thrower || !npc || !random || !live || !transform || !vertical || !aimed || !aimedHeight) return {};

  // explodeFrame isn't given and stays ON_CONTACT: the shell explodes on what it hits.
  EntityRef shell = CreateGrenade(f, {.owner = live->myOwner,
                                      .source = mortar,
                                      .position = transform->Position,
                                      .h = vertical->Position,
                                      .radius = thrower->explodeRadius,
                                      .damage = thrower->damage,
                                      .type = type,
                                      .sourceSpecific = sourceSpecific});
  Vec2 target = aimed->Position;
  const auto& definitions = assetOf<NpcDefinitions>(f).definitions;
  // The skin is an index into the definitions; one out of range, or of another kind of definition,
  // means no scatter.
  auto* definition = npc->skin < definitions.size() ? definitions[npc->skin].as<MerceneryMortar>() : nullptr;
  if (definition && definition->randomAimRange > 0) {
    // The direction is drawn first, then the distance. With a range of 0.5 and an explosion radius
    // of 4 the shell lands up to 2 units off. Both draws come from the mortar's own generator, so
    // their order is part of the simulation's result.
    Vec2 direction = rotate(Vec2::up(), random->RNG.nextFixed(Fixed(), fixed::TWO_PI));
    target += direction * random->RNG.nextFixed(Fixed(), definition->randomAimRange * thrower->explodeRadius);
  }
  aimer->ExpectedTimeToFly = aim(f, shell, target, vertical->Position + 1 - aimedHeight->Position);
  // Receives the landing point with the scatter included, not a length.
  aimer->FlyDistance = target;
  playThrow(f, live->myOwner, mortar);
  return shell;
}

EntityRef GrenadeCreator::LaunchRocket(Frame& f, const NewGrenade& how, uint8_t rocketNumber, Vec2 aimPosition) {
  NewGrenade grenade = how;
  // CreateGrenade adds one unit to h, so the rocket's upper end starts half a unit above the
  // launcher's top. With a top of 2 and a rocket height of 0.4, h is 1.1, the rocket starts at 2.1
  // and reaches up to 2.5.
  if (auto* launcher = f.get<TransformVertical>(grenade.source))
    grenade.h = launcher->Top() - definitionOf(f).height - 0.5_fp;
  EntityRef rocket = CreateGrenade(f, grenade);
  f.add<FlyingRocket>(rocket, {.rocketNumber = rocketNumber, .spawnFrame = f.Number, .aimPosition = aimPosition});
  // The drop is measured to the ground at the aimed place, looked up from the launch height h.
  aim(f, rocket, aimPosition, grenade.h + 1 - mapData(f).GetHeightForPosition(aimPosition, grenade.h, 0.02_fp));
  playThrow(f, grenade.owner, grenade.source);
  return rocket;
}

void GrenadeCreator::CreateJumpGrenade(Frame& f, Hero& hero, const JackOConfig& config) {
  EntityRef present = CreateGrenade(
      f, {.owner = hero.owner,
          .source = hero.character,
          .position = hero.transform.Position,
          .h = hero.vertical.Position,
          .radius = hero.boostGrenadeArea(config.explosionRadius),
          .damage = hero.boostByTeam(f, config.GetGrenadeDamage(hero), DamageType::Explosion, EntityTypes::Grenade),
          .explodeFrame = f.frames(config.explodeTime),
          .type = GrenadeType::JumpAbility});
  // Level 0 means that the hero doesn't have the perk.
  if (int level = hero.perks().HavePerk(JackOPerks::BurningDamage))
    f.add<ElementExplosion>(
        present, {.damageOriginCode = sourceCode::BURNING_PRESENT,
                  .damageType = DamageType::Burning,
                  .damage = hero.boostDamageTick(config.GetPerkBoostForLevel(JackOPerks::BurningDamage, level)),
                  .duration = forLevel(config.burningDuration, level),
                  .radisuPart = config.burneExplosionRadiusFract});
  // Turns a percentage into an interval: 50 gives 100 / 50 = 2, so every second frame with an
  // enemy near takes one extra frame off the fuse. Zero has to be kept out of the division.
  if (Fixed faster = config.GetPerkBoost(hero.perks(), JackOPerks::TriggeredExplosion); faster > 0)
    f.add<FrameReduction>(present, {.everyFrame = 100 / faster});
}

EntityRef GrenadeCreator::DamageAreaEntitySpawner(Frame& f, Vec2 position, const TransformVertical& vertical,
                                                  PlayerRef owner, int32_t destroyFrame) {
  EntityRef entity = f.create();
  f.add<Transform2D>(entity, {.Position = position});
  f.add<TransformVertical>(entity, vertical);
  // The carrier outlives destroyFrame by five frames.
  f.add<LiveData>(entity, {.hp = 1, .maxHP = 1, .DestroyTimer = destroyFrame + 5, .myOwner = owner});
  return entity;
}
