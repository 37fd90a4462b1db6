/*
 * Takes each grenade from flight to explosion. While it has a Body2D, fly moves its height by hand
 * and turns it back at enemy domes and bullet shields; land removes the body, and from then on the
 * fuse counts. explodeFrame changes its meaning on the way: a number of frames in the air, a frame
 * number after the landing. Grenades marked ON_CONTACT can also end in OnCollision2D. Both ways
 * lead to GrenadeExplode, which destroys the entity.
 */
#include "simulation/combat/GrenadeLivetimeSystem.h"

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/heroes/Breach.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/MoveToLayer.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
// Bundles references to one grenade's components for a single step. `body` must not be used once
// land has removed the component.
struct FlyingGrenade {
  EntityRef entity;
  Grenade& grenade;
  Transform2D& transform;
  TransformVertical& vertical;
  Body2D& body;

  void bounce(const Frame& f, Vec2 normal) {
    // Mirrors the velocity at the surface: (3, -4) with the normal (0, 1) becomes (3, 4). The sign
    // of the normal doesn't matter, so a shield can be hit from either side. The vertical speed
    // stays as it is.
    body.velocity -= normal * (2 * dot(body.velocity, normal));
    // Update recognises a bounced rocket by this frame number.
    if (grenade.type == GrenadeType::BreachRocket) grenade.explodeFrame = f.Number;
  }
};

// Grenades get neither into an enemy's dome nor out of it: they turn round a little before its shell.
void bounceOffDomes(Frame& f, FlyingGrenade& flying) {
  Fixed radius = f.Config().abilityShieldSphereRadius;
  for (auto [entity, sphere] : f.each<ShieldSphere>()) {
    if (CompareHelpers::IsInSameTeam(f, sphere.owner, flying.grenade.myOwner)) continue;
    auto distanceTo = [&sphere = sphere](Vec2 position, Fixed h) {
      return fixed::sqrt(sqrDistance(sphere.position, position) + (sphere.hPos - h) * (sphere.hPos - h));
    };
    // Compares the distances in the last frame and in this one, with height included, as the dome
    // is a sphere.
    Fixed before = distanceTo(flying.grenade.lastPosition, flying.grenade.lastH),
          now = distanceTo(flying.transform.Position, flying.vertical.Position);
    // With a radius of 4, a grenade inside turns back beyond 3 and one outside turns back below 5.
    // It must also be moving towards the shell; without this condition, one that has just turned
    // round would be turned again while still close.
    bool leaves = before < radius && now > before && now > radius - 1;
    bool enters = before > radius && now < before && now < radius + 1;
    if (leaves || enters) flying.bounce(f, (flying.transform.Position - sphere.position) / now);
  }
}

void bounceOffWalls(Frame& f, FlyingGrenade& flying) {
  for (auto [entity, shield, place, vertical] : f.each<BulletShield, Transform2D, TransformVertical>()) {
    Fixed h = flying.vertical.Position;
    if (f.Number >= shield.stopFrame || h < vertical.Position || h > vertical.Top()) continue;
    if (CompareHelpers::IsInSameTeam(f, shield.owner, flying.grenade.myOwner)) continue;
    // Turns both points into the shield's own frame, where x runs along the wall and y across it.
    Vec2 before = rotate(flying.grenade.lastPosition - place.Position, -place.Rotation),
         now = rotate(flying.transform.Position - place.Position, -place.Rotation);
    bool passesBeside = (before.x > shield.halfSize && now.x > shield.halfSize) ||
                        (before.x < -shield.halfSize && now.x < -shield.halfSize);
    // Going from y = 0.2 to y = -0.1 is a crossing. A point exactly at 0 belongs to neither side
    // and counts as one too.
    bool staysOnItsSide = (before.y > 0 && now.y > 0) || (before.y < 0 && now.y < 0);
    if (passesBeside || staysOnItsSide) continue;
    flying.bounce(f, place.Up());
    // Without this step back, the grenade would start the next frame behind the wall, and its way
    // back would count as another crossing.
    flying.transform.Position = flying.grenade.lastPosition;
  }
}

void land(Frame& f, FlyingGrenade& flying, Fixed ground) {
  flying.vertical.Position = ground;
  // From a duration to a moment: a fuse of 60 frames that lands in frame 500 ends in frame 560.
  flying.grenade.explodeFrame += f.Number;
  if (auto* collider = f.get<Collider2D>(flying.entity)) {  // so that bots notice the grenade
    collider->isTrigger = true;
    moveToLayer(f, flying.entity, Layers::NPC);
  }
  // Ends the flight: Update looks for this component to tell flying grenades from landed ones.
  f.remove<Body2D>(flying.entity);
}

void fly(Frame& f, FlyingGrenade& flying) {
  // The ground is looked up with the height before this frame's fall.
  Fixed ground = mapData(f).GetHeightForPosition(flying.transform.Position, flying.vertical.Position, 0.02_fp);
  flying.vertical.Position += flying.grenade.ySpeed * f.DeltaTime();
  flying.grenade.ySpeed -= f.SimulationConfig().fallSpeedUp * f.DeltaTime();
  if (flying.vertical.Position <= ground) return land(f, flying, ground);
  bounceOffDomes(f, flying);
  bounceOffWalls(f, flying);
  // Stored after the bounces, so that the next frame compares with the place where the grenade
  // really is.
  flying.grenade.lastPosition = flying.transform.Position;
  flying.grenade.lastH = flying.vertical.Position;
}

bool isEnemyNear(Frame& f, const Grenade& grenade, const Transform2D& transform, Fixed h) {
  Fixed radius = grenade.explosionRadius;
  // The search is a disc limited to heights within one radius above and below. Of what it finds,
  // only living data that can be targeted and belongs to someone the owner may aim at counts.
  for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(radius), transform.Position, 0,
                                              EngineLayers::PlayerAndEnemyMask, HIT_MOVING, {h - radius, h + radius})) {
    auto* live = f.get<LiveData>(hit.entity);
    if (live && AimHelper::IsTargetable(f, f.get<AimHelper>(hit.entity), *live) &&
        CompareHelpers::CanAimTarget(f, grenade.myOwner, live->myOwner))
      return true;
  }
  return false;
}

// Some fuses burn faster while an enemy is near.
void hurryFuse(Frame& f, EntityRef entity, Grenade& grenade, const Transform2D& transform, Fixed h) {
  auto* reduction = f.get<FrameReduction>(entity);
  // Stops at explodeFrame, so the fuse never gets pushed below the current frame; Update tests for
  // equality and would miss it.
  if (!reduction || f.Number >= grenade.explodeFrame || !isEnemyNear(f, grenade, transform, h)) return;
  reduction->currentValue += 1;
  if (reduction->currentValue < reduction->everyFrame) return;
  // Keeps the remainder, so that fractions work: with everyFrame = 2.5 the count reaches 3, leaves
  // 0.5 and reaches 2.5 two frames later, which makes 2 frames saved in 5.
  reduction->currentValue -= reduction->everyFrame;
  grenade.explodeFrame--;
}

void GrenadeExplode(Frame& f, EntityRef entity) {
  // Copies, not references, so the values hold whatever the calls below do to the components.
  const Grenade grenade = f.need<Grenade>(entity);
  const Transform2D transform = f.need<Transform2D>(entity);
  const TransformVertical vertical = f.need<TransformVertical>(entity);

  // The thrower may have no ability manager; the grenade then explodes without the perk's effect.
  auto* manager = f.get<PlayerAbilityManager>(grenade.sourceEntity);
  if (manager && manager->HasAbility(PlayerAbility::RocketBarrage) && f.has<FlyingRocket>(entity))
    assetOf<HeroConfigs>(f)
        .of<BreachConfig>(!grenade.myOwner.valid())
        .OnBreachRocketExplodedScorchedEarth(f, grenade, transform, vertical, *manager);
  if (f.has<GadgetIngameItem>(entity)) f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, GadgetType::Grenade);

  DamageDealer::Explode(
      f, {.position = transform.Position,
          .h = vertical.Position,
          .radius = grenade.explosionRadius,
          .damage = grenade.damage,
          .source = grenade.myOwner,
          .sourceEntity = entity,
          .ownerEntity = grenade.sourceEntity,
          .particle = grenade.type == GrenadeType::MultiGrenadeAbility ? ParticleType::landExplosionMedium
                                                                       : ParticleType::landExplosionBig});
  if (auto* cloud = f.get<PlaceHideCloud>(entity))
    AbilityController::CreateHideCloud(f, grenade.myOwner, transform.Position, vertical, cloud->duration,
                                       grenade.explosionRadius);
  // Comes last, as the explosion names this entity as its source and the cloud is read from it.
  f.destroy(entity);
}
}  // namespace

void GrenadeLivetimeSystem::Update(Frame& f) {
  for (auto [entity, grenade, transform, vertical] : f.each<Grenade, Transform2D, TransformVertical>()) {
    if (auto* body = f.get<Body2D>(entity)) {
      FlyingGrenade flying{entity, grenade, transform, vertical, *body};
      fly(f, flying);
      // A rocket that bounces off a shield explodes at once.
      bool bounced = grenade.type == GrenadeType::BreachRocket && grenade.explodeFrame == f.Number;
      if (f.has<Body2D>(entity) && !bounced) continue;  // still flying: the fuse burns only after the landing
    }
    hurryFuse(f, entity, grenade, transform, vertical.Position);
    // A grenade that lands with a fuse of 0 explodes in the same frame.
    if (grenade.explodeFrame == f.Number) GrenadeExplode(f, entity);
  }
}

void GrenadeLivetimeSystem::OnCollision2D(Frame& f, CollisionInfo2D& info) {
  auto* grenade = f.get<Grenade>(info.entity);
  if (!grenade) return;
  // A grenade passes through its own thrower, next to whom it starts. One with a fuse is left to
  // the physics and doesn't explode on touch.
  if (!info.isStatic() && info.other == grenade->sourceEntity) {
    info.ignore = true;
  } else if (grenade->explodeFrame == Grenade::ON_CONTACT) {
    f.remove<Body2D>(info.entity);
    GrenadeExplode(f, info.entity);
  }
}

void GrenadeLivetimeSystem::OnCleanLastRound(Frame& f) {
  // Leftover grenades vanish without exploding, so they hurt nobody in the next round.
  for (auto [entity, grenade] : f.each<Grenade>()) f.destroy(entity);
}
