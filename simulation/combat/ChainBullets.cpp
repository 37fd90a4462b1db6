/*
 * Runs chain lightning as a series of short-lived bullets, one entity for each jump. doChain picks
 * a target and creates the bullet, updateChains moves it towards that target, and a hit deals
 * damage and calls doChain again from the victim's position. The list of enemies struck so far is
 * handed from bullet to bullet, so that one holder at a time is responsible for freeing it. A
 * bullet that loses its target or meets a shield ends the whole chain.
 */
#include "simulation/combat/ChainBullets.h"

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/Shields.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/FixedAsset.h"

namespace {
// Whether the target is dead or can't be aimed at.
bool ChainBulletAimHidden(Frame& f, EntityRef target, PlayerRef owner) {
  auto* live = f.get<LiveData>(target);
  if (!live || live->hp == 0) return true;
  auto* transform = f.get<Transform2D>(target);
  auto* vertical = f.get<TransformVertical>(target);
  auto* aimHelper = f.get<AimHelper>(target);
  if (!transform || !vertical || !aimHelper) return false;
  return !aimHelper->CanAim(f) || AimHelper::IsInHideCloud(f, transform->Position, vertical->Position, owner);
}

// Searches a circle of the given range, in a thin band of height from h - 0.25 to h + 0.25, and
// keeps the nearest enemy. Returns an empty reference if nobody qualifies. Of two equally near
// enemies the first one found wins.
EntityRef findNext(Frame& f, Vec2 position, Fixed h, Fixed range, ChainBullet& chain) {
  EntityRef best;
  Fixed bestDistance = fixed::LARGEST;
  auto struck = f.list(chain.ignoring);
  for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(range), position, 0, EngineLayers::ShootableMask,
                                              HIT_MOVING, {h - 0.25_fp, h + 0.25_fp})) {
    auto* live = f.get<LiveData>(hit.entity);
    auto* transform = f.get<Transform2D>(hit.entity);
    if (!live || !transform || std::find(struck.begin(), struck.end(), hit.entity) != struck.end()) continue;
    if (ChainBulletAimHidden(f, hit.entity, chain.owner) ||
        !CompareHelpers::IsShootableEnemy(f, chain.owner, live->myOwner))
      continue;
    Fixed distance = sqrDistance(position, transform->Position);
    if (distance < bestDistance) {
      best = hit.entity;
      bestDistance = distance;
    }
  }
  return best;
}

void end(Frame& f, EntityRef entity, ChainBullet& chain) {
  chain.target = {};
  f.destroy(entity);  // also frees the list of enemies struck so far
}

// The target must have both transforms, which ProcessChain has checked. Position and height are
// copied before the damage is dealt, so the next jump starts from the place of the hit, whatever
// the damage does to the victim.
void strike(Frame& f, EntityRef entity, ChainBullet& chain, Vec2 direction) {
  const Transform2D& transform = f.need<Transform2D>(chain.target);
  Fixed middle = f.need<TransformVertical>(chain.target).Middle();
  Vec2 position = transform.Position;
  DamageDealer::DealDamage(f, {.damage = chain.damage,
                               .position = position,
                               .h = middle,
                               .force = direction,
                               .target = chain.target,
                               .source = chain.owner,
                               .sourceEntity = entity,
                               .particle = ParticleType::electricTrap,
                               .type = DamageType::Bullet,
                               .sound = DamageSound::ByPlayerBullet});
  if (chain.jumpAvailable > 0) {
    f.list(chain.ignoring).add(chain.target);
    // The copy takes the list over. If this bullet kept its reference too, end would free a list
    // that the next bullet still uses.
    ChainBullet next = chain;
    chain.ignoring = {};  // the list belongs to the next jump now
    doChain(f, position, middle, chain.jumpAvailable, next);
  }
  end(f, entity, chain);
}

void ProcessChain(Frame& f, EntityRef entity, ChainBullet& chain) {
  auto* transform = f.get<Transform2D>(chain.target);
  auto* vertical = f.get<TransformVertical>(chain.target);
  // A target that died, vanished or hid ends the chain without a search for another one.
  if (!transform || !vertical || ChainBulletAimHidden(f, chain.target, chain.owner)) return end(f, entity, chain);

  Fixed step = lightningOf(f, chain.owner).speed * f.DeltaTime();
  Vec2 way = transform->Position - chain.lastPosition;
  Fixed distance = way.length();
  // At distance 0 there is nothing to normalise, so the direction comes from the angle that
  // doChain stored.
  Vec2 direction = distance > 0 ? way / distance : rotate(Vec2::up(), chain.rotation);

  if (distance > 0) {
    Obstacle shield;
    findNearerShield(f,
                     {.from = chain.lastPosition,
                      .h = chain.h,
                      .direction = direction,
                      .step = step,
                      .size = assetOf<WeaponDefinition>(f).GetBulletSize(chain.fromWeapon),
                      .bottom = chain.h,
                      .top = chain.h + ShootingSystem::bulletHeight,
                      .owner = chain.owner},
                     shield);
    // Both sides are squared. With the target 3 away, a shield at sqrDistance 4 is in front of it,
    // because 4 < 9, and one at 16 is behind it.
    if (shield.sqrDistance < distance * distance) {
      f.raise(EventBulletHit{.position = shield.point,
                             .hPos = chain.h,
                             .rotation = chain.rotation,
                             .bullet = entity,
                             .bulletOwner = chain.owner,
                             .fromWeapon = chain.fromWeapon,
                             .fromEntity = EntityTypes::PlayerCharacter,
                             .hittedPlayer = false,
                             .hittedClone = false,
                             .hittedOwner = {},
                             .particle = ParticleType::hitNodamage,
                             .doNotDestroy = false});
      return end(f, entity, chain);
    }
  }
  // Past this line distance is at least step, so step / distance can't exceed 1 and the bullet
  // can't overshoot.
  if (distance < step) return strike(f, entity, chain, direction);
  // With distance 10 and step 2 the bullet covers a fifth of the way, and its height closes a
  // fifth of the gap too. The way is measured anew on each update, so the bullet follows a moving
  // target.
  chain.lastPosition += way * (step / distance);
  chain.h = fixed::lerp(chain.h, vertical->Middle(), step / distance);
}
}  // namespace

Lightning lightningOf(const Frame& f, PlayerRef owner) {
  const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(owner);
  return player ? assetOf<HeroConfigs>(f).GetHeroConfig(*player).lightningOf(player->perks) : Lightning();
}

void doChain(Frame& f, Vec2 position, Fixed h, int jumps, ChainBullet chain) {
  const Lightning rules = lightningOf(f, chain.owner);
  EntityRef target = findNext(f, position, h, rules.range, chain);
  // No bullet will hold the list, so it has to be freed by hand here.
  if (!target || jumps <= 0) return f.list(chain.ignoring).free();

  // With jumps = 3 the bullets have 2, 1 and 0 jumps left, so at most three enemies are struck.
  chain.jumpAvailable = uint8_t(jumps - 1);
  // The percentage applies again at each jump: with keepPercent 80, a strike of 500 is followed by
  // 400 and then 320.
  chain.damage = uint16_t(rules.keepPercent * chain.damage / 100);
  chain.target = target;
  chain.h = h;
  chain.rotation = signedAngle(Vec2::up(), f.need<Transform2D>(target).Position - position);
  chain.lastPosition = position;
  EntityRef entity = f.create();
  f.add<ChainBullet>(entity, chain);
  f.add<PooledAsset>(entity, {PooledItem::ChainBullet});
  f.raise(EventChainBullet{.position = position,
                           .hPos = h,
                           .bullet = entity,
                           .player = chain.owner,
                           .source = chain.source,
                           .fromWeapon = chain.fromWeapon});
}

void ShootingSystem::updateChains(Frame& f) {
  for (auto [entity, chain] : f.each<ChainBullet>()) ProcessChain(f, entity, chain);
}
