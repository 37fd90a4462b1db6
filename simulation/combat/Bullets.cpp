// How bullets fly, what they hit first, and what the hit does.

#include "simulation/combat/ChainBullets.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/Shields.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/SimulationConfig.h"

namespace {
// Units per second. A shell of this speed falls with full gravity; slower shells fall more slowly.
constexpr int SPEED_OF_FULL_GRAVITY = 25;

// Describes a hit that hurt nobody; HitBullet fills in the victim's fields afterwards.
// doNotDestroy says that the bullet flies on after the hit.
EventBulletHit hitEvent(const EntityRef entity, const Bullet& bullet, Vec2 position, ParticleType particle,
                        bool doNotDestroy = false) {
  return {.position = position,
          .hPos = bullet.h,
          .rotation = bullet.rotation,
          .bullet = entity,
          .bulletOwner = bullet.owner,
          .fromWeapon = bullet.fromWeapon,
          .fromEntity = bullet.sourceEntityType,
          .hittedPlayer = false,
          .hittedClone = false,
          .hittedOwner = {},
          .particle = particle,
          .doNotDestroy = doNotDestroy};
}

void startChain(Frame& f, EntityRef entity, const Bullet& bullet, EntityRef struck, Vec2 position) {
  auto* preset = f.get<ChainPreset>(entity);
  if (!preset) return;
  HeapList<EntityRef> ignoring;
  // The target just struck goes on the list first, so that the lightning does not jump back to it.
  f.list(ignoring).add(struck);
  doChain(f, position, bullet.h, preset->jumpAvailable,
          {.fromWeapon = bullet.fromWeapon,
           .damage = bullet.damage,
           .weaponSpecific = bullet.weaponSpecific,
           .owner = bullet.owner,
           .ignoring = ignoring,
           .source = bullet.source});

  const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(bullet.owner);
  if (player) assetOf<HeroConfigs>(f).GetHeroConfig(*player).onLightning(f, bullet, struck, player->perks);
}

void HitBullet(Frame& f, EntityRef entity, const Bullet& bullet, EntityRef other, Vec2 position, Vec2 direction,
               bool doNotDestroy) {
  auto* live = f.get<LiveData>(other);
  // Walls, things without health and friends end up here: the hit is shown, but there is neither
  // damage nor a chain.
  if (!live || !CompareHelpers::IsShootableEnemy(f, live->myOwner, bullet.owner))
    return f.raise(hitEvent(entity, bullet, position, ParticleType::hitNodamage, doNotDestroy));

  // Copied before the damage is dealt, so that nothing after DealDamage has to read live, whose
  // entity may have changed by then.
  PlayerRef victim = live->myOwner;
  DamageSound sound =
      bullet.sourceEntityType == EntityTypes::PlayerCharacter ? DamageSound::ByPlayerBullet : DamageSound::Other;
  const Hit hit{.damage = bullet.damage,
                .position = position,
                .h = bullet.h,
                .force = direction,
                .target = other,
                .source = bullet.owner,
                .sourceEntity = entity,
                .type = DamageType::Bullet,
                .sound = sound};
  DamageDealer::DealDamage(f, hit);
  // Only victims that belong to a player or bot have a hero to react. It does so after the damage,
  // and before the chain starts.
  if (const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(victim))
    assetOf<HeroConfigs>(f).GetHeroConfig(*player).onShotAt(f, bullet, hit, victim, player->perks);
  startChain(f, entity, bullet, other, position);

  EventBulletHit event = hitEvent(
      entity, bullet, position,
      WeaponDefinition::HaveElectricBullet(bullet.fromWeapon) ? ParticleType::electricTrap : ParticleType::hitDamage,
      doNotDestroy);
  event.hittedPlayer = f.has<PlayerCharacter>(other);
  event.hittedClone = f.has<PlayerClone>(other);
  event.hittedOwner = victim;
  f.raise(event);
}

void ExplodeBullet(Frame& f, EntityRef entity, const Bullet& bullet, Vec2 position, bool doNotDestroy) {
  // The percentage scales the size of the blast, not its damage: a weapon with size 3 at 50
  // percent gets a radius of 1.5, and with it the small particle.
  Fixed radius = assetOf<WeaponDefinition>(f).GetExplosionSize(bullet.fromWeapon) * bullet.exposionPercent / 100;
  DamageDealer::Explode(f,
                        {.position = position,
                         .h = bullet.h,
                         .radius = radius,
                         .damage = bullet.damage,
                         .source = bullet.owner,
                         .sourceEntity = entity,
                         .ownerEntity = bullet.source,
                         .particle = radius > 2 ? ParticleType::landExplosionMedium : ParticleType::landExplosionSmall,
                         .doNotDestroy = doNotDestroy});
}

// A target with BulletIgnore may dodge a bullet, but only while the target's own gun fires.
bool isDodged(Frame& f, EntityRef target) {
  auto* dodge = f.get<BulletIgnore>(target);
  if (!dodge) return false;
  // Drawn for every target with the component, even if its gun is silent. Moving the draw behind
  // the other tests would change which numbers later draws of the frame get.
  bool isLucky = f.RNG().nextInt(0, 100) < dodge->chance;
  auto* shooter = f.get<Shooter>(target);
  return isLucky && dodge->byAbility == PlayerAbility::SpeedUp && shooter && shooter->shooting();
}

bool passesFriend(Frame& f, const Bullet& bullet, EntityRef target) {
  // A friend without FriendlyNoBlock does stop the bullet, though HitBullet does him no damage.
  auto* live = f.get<LiveData>(target);
  return f.has<FriendlyNoBlock>(target) && live && CompareHelpers::IsInSameTeam(f, live->myOwner, bullet.owner);
}

Obstacle findObstacle(Frame& f, Bullet& bullet, const Flight& flight) {
  Obstacle nearest{.point = flight.from};
  // The box covers the whole way of this frame, so a fast bullet cannot skip a thin obstacle. With
  // size 0.2 and step 0.5, it is 0.7 long with its centre 0.3 ahead, and so reaches from 0.05
  // behind the bullet to 0.65 in front of it.
  Shape2D box = Shape2D::box({flight.size / 2, (flight.size + flight.step) / 2});
  Vec2 center = flight.from + flight.direction * (flight.size / 4 + flight.step / 2);
  for (const Hit2D& hit : f.Physics().overlap(box, center, bullet.rotation, EngineLayers::BulletCheckMask, HIT_SOLID,
                                              {flight.bottom, flight.top})) {
    if (hit.entity) {
      // A bullet passes its own shooter and the one target that it has already dealt with.
      if (hit.entity == bullet.source || hit.entity == bullet.ignoring || passesFriend(f, bullet, hit.entity)) continue;
      if (isDodged(f, hit.entity)) {
        bullet.ignoring = hit.entity;  // so the target needn't dodge this bullet again in the next frame
        continue;
      }
    }
    // Drawn back by a quarter of a unit towards the shooter, so that explosions and effects start
    // in front of the surface and not inside it.
    Vec2 point = hit.point - flight.direction * 0.25_fp;
    Fixed distance = sqrDistance(flight.from, point);
    if (distance < nearest.sqrDistance) nearest = {.sqrDistance = distance, .point = point, .entity = hit.entity};
  }
  findNearerShield(f, flight, nearest);
  return nearest;
}

// A shield sends the bullet back: as a new one, which the shield's owner has shot.
void reflect(Frame& f, EntityRef entity, Bullet& bullet, const Flight& flight, const Obstacle& shield) {
  // A bullet knows only its way per frame, while Shoot expects units per second.
  Fixed speed = flight.step / f.DeltaTime();
  // The new bullet keeps the damage and the rest of the flying time, but gets time for at least 5
  // units: at speed 25, that is 0.2 seconds. With the shield's entity as its source, findObstacle
  // lets it pass that entity, and with the new owner it can hurt the one who shot first.
  ShootingSystem::Shoot(f, {.source = shield.entity,
                            .sourceType = EntityTypes::BulletShield,
                            .owner = shield.owner,
                            .damage = bullet.damage,
                            .position = shield.point,
                            .h = bullet.h,
                            .direction = -flight.direction,
                            .speed = speed,
                            .liveTime = fixed::max(f.DeltaTime() * (bullet.endLiveFrame - f.Number), 5 / speed),
                            .weapon = bullet.fromWeapon,
                            .weaponSpecific = bullet.weaponSpecific,
                            .sourceSpecific = bullet.sourceSpecific,
                            .exposionPercent = bullet.exposionPercent});
  f.raise(hitEvent(entity, bullet, flight.from, ParticleType::noParticle));
  // Besides marking the bullet for removal, this stops ProcessBullet from ending it a second time
  // in the same frame.
  bullet.endLiveFrame = Bullet::FINISHED;
}

void strike(Frame& f, EntityRef entity, Bullet& bullet, const Flight& flight, const Obstacle& obstacle) {
  bool fliesOn = false;
  if (f.has<PenetratingProjectile>(entity)) {
    // The component is used up by the first obstacle, whatever it is. Only something with LiveData
    // lets the bullet through; a wall still stops it.
    f.remove<PenetratingProjectile>(entity);
    // Without this, the bullet would strike the same target again in the next frame, while it is
    // still inside it.
    bullet.ignoring = obstacle.entity;
    fliesOn = f.has<LiveData>(obstacle.entity);
  }
  if (bullet.IsExplosive()) ExplodeBullet(f, entity, bullet, obstacle.point, fliesOn);
  else HitBullet(f, entity, bullet, obstacle.entity, obstacle.point, flight.direction, fliesOn);
  if (!fliesOn) bullet.endLiveFrame = Bullet::FINISHED;
}

// Moves a shell along its arc and notes the heights that it touches on the way.
void fall(const Frame& f, Bullet& bullet, Flight& flight) {
  // The shell rises by its old speed before gravity lowers that speed.
  flight.rise = bullet.hFrameSpeed;
  bullet.h += flight.rise;
  // Gravity is scaled by the flying speed: at 12.5 units a second, a shell loses half as much as
  // at 25. Shoot uses the same scale for the first rise, and the two must stay alike, or shells
  // would land too early or too late.
  bullet.hFrameSpeed -=
      f.SimulationConfig().fallFrameSpeedDownPerFrame() * (flight.step / f.DeltaTime() / SPEED_OF_FULL_GRAVITY);
  // Stretches the height range in the direction of the movement, so that findObstacle sees what
  // the shell crosses between two frames.
  if (flight.rise < 0) flight.bottom += flight.rise;
  else flight.top += flight.rise;
}

void ProcessBullet(Frame& f, EntityRef entity, Bullet& bullet) {
  Flight flight{.from = bullet.lastPosition,
                .h = bullet.h,
                .direction = rotate(Vec2::up(), bullet.rotation),
                .step = bullet.frameSpeed,
                .size = assetOf<WeaponDefinition>(f).GetBulletSize(bullet.fromWeapon),
                .bottom = bullet.h,
                .top = bullet.h + ShootingSystem::bulletHeight,
                .owner = bullet.owner};
  // Has to come before findObstacle, which reads the heights that this widens.
  if (bullet.IsGrenade()) fall(f, bullet, flight);

  if (Obstacle obstacle = findObstacle(f, bullet, flight); obstacle.found()) {
    // The numbers run from 0 to 9, so a reflect of 3 sends back three bullets in ten, 10 sends
    // back each one and 0 none.
    if (f.RNG().nextInt(0, 10) < obstacle.reflect) reflect(f, entity, bullet, flight, obstacle);
    else strike(f, entity, bullet, flight, obstacle);
  }
  bullet.lastPosition = flight.from + flight.direction * flight.step;

  // A bullet that a hit has finished in this frame is left out, so that it neither explodes twice
  // nor reports a miss as well.
  bool isOver = bullet.endLiveFrame != Bullet::FINISHED && bullet.endLiveFrame <= f.Number;
  if (!isOver) return;
  // An explosive bullet goes off in the air when its time is up; the others only report that they
  // hit nothing.
  if (bullet.IsExplosive()) ExplodeBullet(f, entity, bullet, bullet.lastPosition, false);
  else f.raise(hitEvent(entity, bullet, bullet.lastPosition, ParticleType::nohit));
  bullet.endLiveFrame = Bullet::FINISHED;
}
}  // namespace

EntityRef ShootingSystem::Shoot(Frame& f, const NewBullet& bullet) {
  // Time turns into whole frames here: 0.5 seconds at 60 updates a second make 30 frames.
  int lifeFrames = (bullet.liveTime * f.updateRate()).round();
  bool isShell = WeaponDefinition::HaveGrenadeBullet(bullet.weapon);
  // A shell that lives 30 frames starts with 15 times what gravity takes from its rise in each
  // frame, so it climbs for the first half of its life and falls for the second.
  Fixed slowness = bullet.speed / SPEED_OF_FULL_GRAVITY;
  // At the end of its life, a shell is back at the height where it started.
  Fixed rise = isShell ? f.SimulationConfig().fallFrameSpeedDownPerFrame() * slowness * lifeFrames / 2 : Fixed();

  EntityRef entity = f.create();
  // The bullet stores its speeds per frame, so a speed of 15 at 60 updates a second becomes a step
  // of 0.25 units. It does not move or hit anything here; updateBullets does that.
  f.add<Bullet>(entity, {.exposionPercent = bullet.exposionPercent,
                         .sourceEntityType = bullet.sourceType,
                         .sourceSpecific = bullet.sourceSpecific,
                         .fromWeapon = bullet.weapon,
                         .damage = bullet.damage,
                         .weaponSpecific = bullet.weaponSpecific,
                         .endLiveFrame = f.Number + lifeFrames,
                         .owner = bullet.owner,
                         .source = bullet.source,
                         .frameSpeed = bullet.speed * f.DeltaTime(),
                         .h = bullet.h,
                         .hFrameSpeed = rise,
                         .rotation = signedAngle(Vec2::up(), bullet.direction),
                         .lastPosition = bullet.position});
  // Unlike the component, the event gives its speeds per second, which is why the rise is
  // multiplied by the update rate.
  f.raise(EventFireBullet{.position = bullet.position,
                          .speed = bullet.direction * bullet.speed,
                          .hPos = bullet.h,
                          .bullet = entity,
                          .player = bullet.owner,
                          .source = bullet.source,
                          .fromWeapon = bullet.weapon,
                          .canMuzzle = bullet.withMuzzle,
                          .hSpeed = rise * f.updateRate(),
                          .hSlowDown = f.SimulationConfig().fallSpeedUp * slowness});
  return entity;
}

void ShootingSystem::updateBullets(Frame& f) {
  for (auto [entity, bullet] : f.each<Bullet>()) {
    // A finished bullet is destroyed only in the next pass, so the entity named in its last hit
    // event still exists for the rest of that frame.
    if (bullet.endLiveFrame == Bullet::FINISHED) f.destroy(entity);
    else ProcessBullet(f, entity, bullet);
  }
}
