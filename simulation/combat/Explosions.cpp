// Explosions, which hurt all enemies near them, and melee blows, which hurt only one.

#include "simulation/combat/AreaCreator.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/Shields.h"
#include "simulation/combat/Strike.h"
#include "simulation/combat/heroes/Breach.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
constexpr Fixed NO_DISTANCE = Fixed::fromRaw(656);  // a target closer to the blast has no direction from it

// A dome that a blast reaches. If the blast is outside, the dome protects what is inside, and the other way round.
struct Dome {
  const ShieldSphere* sphere;
  bool holdsBlast;
};

// Stays squared, so callers compare it with squared radii and no root is needed.
Fixed sqrDistanceTo(const ShieldSphere& sphere, Vec2 position, Fixed h) {
  return sqrDistance(sphere.position, position) + (sphere.hPos - h) * (sphere.hPos - h);
}

std::vector<Dome> domesNear(Frame& f, const Blast& blast) {
  std::vector<Dome> domes;
  // The farthest a dome's centre can be and still matter: with a dome radius of 3 and a blast
  // radius of 2, centres less than 6 away count, which is 1 more than both radii together.
  Fixed reach = f.Config().abilityShieldSphereRadius + blast.radius + 1;
  for (auto [entity, sphere] : f.each<ShieldSphere>()) {
    Fixed distance = sqrDistanceTo(sphere, blast.position, blast.h);
    if (distance < reach * reach && !CompareHelpers::IsInSameTeam(f, sphere.owner, blast.source))
      domes.push_back({&sphere, distance < f.Config().abilityShieldSphereRadiusSqr()});
  }
  return domes;
}

// A wall protects, unless blast and target both reach above its top or both reach below its underside.
bool isBehindWall(Frame& f, const Blast& blast, Vec2 target, const TransformVertical* vertical) {
  Vec2 way = target - blast.position;
  Fixed distance = way.length();
  // So close there is no usable direction for the ray, and the division below could be by zero.
  if (distance < NO_DISTANCE) return false;
  for (const Hit2D& hit :
       f.Physics().raycast(blast.position, way / distance, distance, EngineLayers::MapMask, HIT_SOLID)) {
    // Without a height the target can't be compared with the wall's edges, so any hit protects it.
    if (!vertical) return true;
    if (hit.staticIndex < 0) continue;
    Band wall = f.Physics().staticAt(hit.staticIndex).heights;
    bool hangsAbove = wall.bottom > vertical->Position && wall.bottom > blast.h - blast.radius;
    // For a wall from 0 to 2 and a target whose top is at 2.2, a blast at height 1.5 with radius 1
    // reaches 2.5 and passes over the wall; with radius 0.4 it reaches 1.9 and the wall protects.
    bool endsBelow = wall.top < vertical->Top() && wall.top < blast.h + blast.radius;
    if (!hangsAbove && !endsBelow) return true;
  }
  return false;
}

bool isProtected(Frame& f, const Blast& blast, const std::vector<Dome>& domes, EntityRef target, PlayerRef owner,
                 Fixed h) {
  auto* transform = f.get<Transform2D>(target);
  if (!transform) return false;
  // A dome protects when its surface separates the two, whichever of them is inside. If both are
  // inside or both outside, it has no effect.
  for (const Dome& dome : domes)
    if (dome.holdsBlast !=
        (sqrDistanceTo(*dome.sphere, transform->Position, h) < f.Config().abilityShieldSphereRadiusSqr()))
      return true;
  return isBehindBulletShield(f, blast.position, transform->Position, h, owner) ||
         isBehindWall(f, blast, transform->Position, f.get<TransformVertical>(target));
}

// Breach's perks: a rocket of his barrage may do more damage, and its hit may make him faster or give him armour.
void applyRocketPerks(Frame& f, const Blast& blast, EntityRef target, uint16_t& damage) {
  auto* rocket = f.get<Grenade>(blast.sourceEntity);
  auto* manager = f.get<PlayerAbilityManager>(blast.ownerEntity);
  // Blasts from anything but such a rocket, or whose owner lacks the ability, leave here with
  // their damage unchanged.
  if (!rocket || rocket->type != GrenadeType::BreachRocket || !manager ||
      !manager->HasAbility(PlayerAbility::RocketBarrage))
    return;
  const auto& breach = assetOf<HeroConfigs>(f).of<BreachConfig>(f.has<HeroBoss>(blast.ownerEntity));
  damage = breach.DoubleTapPerkCheck(f, blast.source, target, damage);
  breach.OnBreachRocketHitEnemy(f, *rocket, f.get<FlyingRocket>(blast.sourceEntity));
}

void leaveElement(Frame& f, const Blast& blast) {
  auto* element = f.get<ElementExplosion>(blast.sourceEntity);
  if (!element) return;
  // The area scales with the blast: a radisuPart of 0.5 and a blast radius of 4 pass on 2.
  AreaCreator::SpawnAfterExplosion(f, element->radisuPart * blast.radius, blast.h,
                                   {.position = blast.position,
                                    .owner = blast.source,
                                    .damage = element->damage,
                                    .damageType = element->damageType,
                                    .damageOriginCode = element->damageOriginCode,
                                    .framesDuration = f.frames(element->duration)});
}
}  // namespace

// Searches the bodies in reach, drops those that are dead, not shootable enemies, the owner itself
// or protected, and damages the rest. Returns how many were damaged; the event and the element
// area follow even if that is 0.
int DamageDealer::Explode(Frame& f, const Blast& blast) {
  // A flat circle with a height band of one radius up and down, so the search covers a cylinder
  // and not a sphere.
  auto hits = f.Physics().overlap(Shape2D::circle(blast.radius), blast.position, 0, EngineLayers::DestroyableMask,
                                  HIT_MOVING, {blast.h - blast.radius, blast.h + blast.radius});
  std::vector<Dome> domes = hits.empty() ? std::vector<Dome>() : domesNear(f, blast);
  uint16_t damage = blast.damage;
  int count = 0;
  for (const Hit2D& touched : hits) {
    EntityRef target = touched.entity;
    auto* live = f.get<LiveData>(target);
    if (!live || live->hp == 0 || target == blast.ownerEntity ||
        !CompareHelpers::IsShootableEnemy(f, blast.source, live->myOwner))
      continue;
    auto* transform = f.get<Transform2D>(target);
    auto* vertical = f.get<TransformVertical>(target);
    // Domes and shields are tested at the target's middle; a target without a height is taken to
    // be level with the blast.
    Fixed h = vertical ? vertical->Middle() : blast.h;
    if (isProtected(f, blast, domes, target, live->myOwner, h)) continue;

    Vec2 way = transform ? transform->Position - blast.position : Vec2();
    Fixed distance = way.length();
    applyRocketPerks(f, blast, target, damage);
    // The hit is placed halfway to the target, and force is a pure direction: a target 4 away
    // gives a position 2 away and a force of length 1. Closer than NO_DISTANCE the force is zero,
    // which avoids dividing by almost nothing.
    DealDamage(f, {.damage = damage,
                   .position = blast.position + way / 2,
                   .h = h,
                   .force = distance < NO_DISTANCE ? Vec2() : way / distance,
                   .target = target,
                   .source = blast.source,
                   .sourceEntity = blast.sourceEntity,
                   .type = DamageType::Explosion,
                   .forceSource = blast.forceSource});
    count++;
  }
  f.raise(EventExplosion{.position = blast.position,
                         .hPos = blast.h,
                         .explosionType = blast.particle,
                         .sourceEntity = blast.sourceEntity,
                         .doNotDestroy = blast.doNotDestroy});
  leaveElement(f, blast);
  return count;
}

// One pass keeps the best-scoring target in reach, which then takes a single hit; if none
// qualifies, nothing happens.
void DamageDealer::TryMeeleHit(Frame& f, const MeeleeBlow& blow) {
  // Scores: the cosine of a target's angle to the blow's direction, which must be above IN_FRONT (60 degrees). The
  // aimed target scores AIMED, more than any cosine.
  constexpr Fixed IN_FRONT = 0.5_fp, AIMED = 2;
  EntityRef best;
  Vec2 bestWay;
  Fixed bestScore = IN_FRONT;
  for (const Hit2D& hit :
       f.Physics().overlap(Shape2D::circle(blow.range), blow.position, 0, EngineLayers::DestroyableMask, HIT_MOVING,
                           {blow.h - 0.25_fp, blow.h + 0.25_fp})) {
    auto* live = f.get<LiveData>(hit.entity);
    auto* transform = f.get<Transform2D>(hit.entity);
    if (!live || live->hp == 0 || !transform || !CompareHelpers::CanAimTarget(f, blow.source, live->myOwner)) continue;
    Vec2 way = transform->Position - blow.position;
    // The dot product is a cosine only if lookDirection has length 1. The aimed target wins even
    // from behind, provided it is in reach and passes the checks above; otherwise one at 30
    // degrees (0.87) beats one at 45 (0.71).
    Fixed score = hit.entity == blow.aimed ? AIMED : dot(way.normalized(), blow.lookDirection);
    // Strictly greater, so a target at exactly 60 degrees is out, and of two equal scores the
    // first found stays.
    if (score > bestScore) {
      best = hit.entity;
      bestWay = way;
      bestScore = score;
    }
  }
  if (!best) return;
  DealDamage(f, {.damage = blow.damage,
                 .position = blow.position + bestWay * 0.75_fp,
                 .h = blow.h,
                 .force = bestWay.normalized(),
                 .target = best,
                 .source = blow.source,
                 .sourceEntity = blow.sourceEntity,
                 .type = DamageType::Meelee});
}
