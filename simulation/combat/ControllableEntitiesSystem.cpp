/*
 * Moves and ends the things that players steer instead of their characters. UpdateControllableMove
 * turns steering into rotation and velocity, while Update runs each drone's countdown and then
 * lets the entity fall. A drone whose health or steerer is gone starts the countdown
 * framesToExplode, during which it no longer obeys. At 0 it explodes, and a steerer who is still
 * alive takes its place. wasKilled marks a drone that lost its health before a countdown began,
 * and makes its blast smaller.
 */
#include "simulation/combat/ControllableEntitiesSystem.h"

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/FallingHelper.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/heroes/Zoe.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/WorldComponents.h"

namespace {
// DRONE_SPEED, in units per second, is for drones without a ZoeConfig. A steered drone can gain SPEED_UP within a
// single frame, so it is fast at once. When nobody steers, it loses SLOW_DOWN per second.
constexpr Fixed DRONE_SPEED = 5, SPEED_UP = 10, SLOW_DOWN = 25;
// A drone that was shot down explodes with this part of the usual radius.
constexpr Fixed KILLED_RADIUS = Fixed::ratio(1, 3);

// Can be null, and each caller has a fallback for that: the plain blast, a countdown of one frame,
// or DRONE_SPEED.
const ZoeConfig* zoeOf(const Frame& f, PlayerRef owner) {
  return assetOf<HeroConfigs>(f).playedBy<ZoeConfig>(f.GetPlayerOrBotDataWithCheck(owner));
}

// How the drone explodes. Ends its steerer's ability, and puts him where the drone was.
Blast blastOf(Frame& f, EntityRef drone, const LiveData& live, const Transform2D& transform,
              const TransformVertical& vertical) {
  // These values stand if no hero is found. With a hero but no ZoeConfig, the damage of 1000 still
  // gets his boost below.
  Blast blast{.position = transform.Position,
              .h = vertical.Middle(),
              .radius = 5,
              .damage = 1000,
              .source = live.myOwner,
              .sourceEntity = drone,
              .particle = ParticleType::noParticle};
  const PlayerAbilityItem* item = f.get<PlayerAbilityItem>(drone);
  std::optional<Hero> hero = item ? Hero::of(f, item->owner) : std::nullopt;
  if (!hero) return blast;
  hero->manager.stopSoon();
  hero->manager.controlledEntity = {};
  // A dead steerer lets go of the drone too, but stays where he is.
  if (hero->alive()) {
    hero->transform.Position = transform.Position;
    hero->vertical.Position = vertical.Position;
  }
  blast.ownerEntity = hero->character;
  const WraithDrone* wraith = f.get<WraithDrone>(drone);
  if (const ZoeConfig* zoe = zoeOf(f, live.myOwner); zoe && wraith) {
    blast.damage = zoe->GetValueOrDefault(hero->perks(), ZoePerks::EnhancedDetonators, zoe->explosionDamage);
    blast.radius = wraith->wasKilled ? zoe->explosionRadius * KILLED_RADIUS : zoe->explosionRadius;
    zoe->DoShrapnelDamagePerk(f, *hero, transform, vertical);
  }
  blast.damage = hero->boostDamage(blast.damage);
  return blast;
}

void DoExplode(Frame& f, EntityRef drone, LiveData& live, const Transform2D& transform,
               const TransformVertical& vertical) {
  // DealDamage skips targets with 0 hp, so from here on it does nothing more to the drone.
  live.hp = live.kevlar = 0;
  live.DestroyTimer = f.Number + 3;
  Blast blast = blastOf(f, drone, live, transform, vertical);
  DamageDealer::Explode(f, blast);
  f.remove<Collider2D>(drone);
  // UpdateControllableMove needs a body, so steering has no effect after this.
  f.remove<Body2D>(drone);
  f.raise(EventVehicleExplosion{transform.Position, vertical.Middle(), blast.radius, drone});
  Summons::tellEnd(f, drone, EntityTypes::WraithDrone, transform.Position, vertical.Position);
}

void updateDrone(Frame& f, EntityRef entity, WraithDrone& drone, LiveData& live, const Transform2D& transform,
                 const TransformVertical& vertical) {
  const ZoeConfig* zoe = zoeOf(f, live.myOwner);
  const PlayerAbilityItem* item = f.get<PlayerAbilityItem>(entity);
  if (zoe && item)
    zoe->CheckBarrierDuration(f, item->owner, f.need<ControllableEntity>(entity),
                              f.GetPlayerOrBotDataWithCheck(live.myOwner)->perks);
  const LiveData* steerer = item ? f.get<LiveData>(item->owner) : nullptr;
  if (!steerer || steerer->hp == 0) live.hp = 0;  // without him nobody could end the drone's flight
  // A countdown that is already running isn't restarted and wasKilled stays as it is, so a late
  // hit doesn't shrink the blast.
  if (live.hp == 0 && drone.framesToExplode == 0) {
    drone.framesToExplode = zoe ? zoe->GetDroneFramesToExplode(f) : uint16_t(1);
    drone.wasKilled = true;
  }
  // The frame that starts the countdown counts as well: with 1 the drone explodes at once, with 3
  // two frames later.
  if (drone.framesToExplode > 0 && --drone.framesToExplode == 0) DoExplode(f, entity, live, transform, vertical);
}
}  // namespace

void ControllableEntitiesSystem::Update(Frame& f) {
  for (auto [entity, controllable, transform, vertical, fall, live] :
       f.each<ControllableEntity, Transform2D, TransformVertical, FallData, LiveData>()) {
    if (WraithDrone* drone = f.get<WraithDrone>(entity)) updateDrone(f, entity, *drone, live, transform, vertical);
    // Has to be fetched after updateDrone, because an explosion removes the collider. The radius
    // is then 0.
    const Collider2D* collider = f.get<Collider2D>(entity);
    FallingHelper::FallUpdate(f, entity, transform, vertical, fall, collider ? collider->shape.radius() : Fixed());
  }
}

void ControllableEntitiesSystem::UpdateControllableMove(Frame& f, EntityRef entity, bool moving, Fixed moveAngle) {
  const ControllableEntity* controllable = f.get<ControllableEntity>(entity);
  Transform2D* transform = f.get<Transform2D>(entity);
  Body2D* body = f.get<Body2D>(entity);
  if (!controllable || !transform || !body) return;
  const WraithDrone* drone = f.get<WraithDrone>(entity);
  if (!moving || (drone && drone->framesToExplode > 0)) {
    // Braking from 5 units per second to a standstill takes 0.2 seconds.
    body->velocity = moveTowards(body->velocity, {}, SLOW_DOWN * f.DeltaTime());
    return;
  }
  const ZoeConfig* zoe = drone ? zoeOf(f, controllable->owner) : nullptr;
  transform->Rotation = moveAngle;
  // Up() depends on the rotation set just above. At speed 5 even a full turn back changes the
  // velocity by 10, which is exactly SPEED_UP, so a single call is enough.
  body->velocity =
      moveTowards(body->velocity, transform->Up() * (zoe ? Fixed(zoe->droneSpeed) : DRONE_SPEED), SPEED_UP);
}
