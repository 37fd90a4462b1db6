/*
 * Keeps everybody who shoots or throws pointed at the best target. In each frame the throwers come
 * first, then each shooter either follows the target that it has or, when reaimTimer has run out,
 * searches the physics world for a better one. A search collects its winner in a Best, and
 * keepsTarget then decides whether that winner replaces the present target, so that aim does not
 * flicker between two that are about as good. The trigger comes last, since it depends on the
 * target that this frame ended up with. Grenades have their own timers, ranges and rules of reach,
 * but share the way of comparing candidates.
 */
#include "simulation/combat/AutoaimSystem.h"

#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
constexpr uint8_t NO_LAYER = 18;  // stands for no target and for no collider; higher than the layer of any target

uint8_t layerOf(const Frame& f, EntityRef entity) {
  auto* collider = f.get<Collider2D>(entity);
  return collider ? collider->layer : NO_LAYER;
}

// The best target so far. The nearest one wins, but if two are on different layers, the squared distance of the one on
// the lower layer is first multiplied by `factor`, so that it counts as nearer.
struct Best {
  Fixed factor;
  EntityRef entity = {};
  Fixed sqrDistance = fixed::LARGEST;
  uint8_t layer = NO_LAYER;

  // With a factor of 0.16, a candidate on a lower layer 4 units away counts as 16 * 0.16 = 2.56
  // and so beats one on a higher layer 2 units away, which counts as 4. The first candidate meets
  // LARGEST and NO_LAYER and wins. On a tie the earlier one stays.
  bool isBetter(Fixed distance, uint8_t otherLayer) const {
    Fixed other = otherLayer < layer ? distance * factor : distance,
          mine = layer < otherLayer ? sqrDistance * factor : sqrDistance;
    return other < mine;
  }
};

// What a shooter shoots with.
struct Gun {
  Fixed shootHeight = 1;
  Fixed bulletSpeed = 15;
  Fixed range = 9;                       // units; used only without `attack`
  const WeaponAttack* attack = nullptr;  // null: the shooter has no Weapon component
  const Weapon* magazine = nullptr;      // null: it needs no ammunition
};

Gun gunOf(Frame& f, EntityRef entity) {
  const auto& weapons = assetOf<WeaponDefinition>(f);
  if (auto* weapon = f.get<Weapon>(entity)) {
    const WeaponAttack* def = &weapons.GetWeaponAttack(weapon->weaponIndex);
    if (auto* manager = f.get<PlayerAbilityManager>(entity)) {
      // The order matters: if both abilities are active, the minigun replaces the other weapon.
      if (manager->HaveActive(PlayerAbility::Wunderwaffe)) def = &weapons.GetAbilityChainGunWeapon();
      if (manager->HaveActive(PlayerAbility::Minigun)) def = &weapons.GetAbilityMinigunWeapon();
    }
    // The range stays at its default here, because rangeOf asks the attack instead when there is
    // one.
    return {.shootHeight = def->shootHeight,
            .bulletSpeed = def->bulletSpeed,
            .attack = def,
            .magazine = def->useAmmo() ? weapon : nullptr};
  }
  // Such a shooter brings its own height and range; only the bullet speed comes from the weapon
  // definitions, and ammunition is never asked for.
  if (auto* attack = f.get<AttackData>(entity))
    return {attack->shootHeight, weapons.GetAttackSHoot(attack->specialWeaponCode).bulletSpeed, attack->range};
  return {};
}

struct Aimer {
  EntityRef entity;
  AimData& data;
  const Transform2D& transform;
  PlayerRef owner;
  Gun gun;
  Fixed h;  // height at which its shots start

  // aimedOnFrame changes only with the target, so picking the same one again does not restart the
  // time spent aiming at it. Letting go of a target counts as a change too.
  void pick(const Frame& f, EntityRef target) {
    if (data.aimed != target) data.aimedOnFrame = f.Number;
    data.aimed = target;
  }
};

Fixed rangeOf(const Frame& f, const Aimer& aimer) {
  if (!aimer.gun.attack) return aimer.gun.range;
  return aimer.gun.attack->GetFullRange(f, f.GetPlayerOrBotDataWithCheck(aimer.owner), f.get<Weapon>(aimer.entity),
                                        f.get<AimHelper>(aimer.entity));
}

bool CanShoot(Fixed shotHeight, const TransformVertical* target) {
  // A target without a vertical transform is taken to reach from the ground at 0 up to 0.5.
  if (!target) return shotHeight >= 0 && shotHeight <= 0.5_fp;
  return target->Position <= shotHeight && shotHeight <= target->Top();
}

// Aims ahead of a target that moves: to where it will be when the bullets arrive.
void DoAim(Frame& f, Aimer& aimer) {
  auto* target = f.get<Transform2D>(aimer.data.aimed);
  if (!target) return;
  Vec2 point = target->Position;
  auto* body = f.get<Body2D>(aimer.data.aimed);
  // The flight time is reckoned to where the target is now. With a multiplier of 1, a target 6
  // units away that moves at 3 units a second is led by 3 * 6 / 15 = 1.2 units for bullets of
  // speed 15. The lower limit on bulletSpeed also keeps a tiny or zero speed out of the division.
  if (body && aimer.gun.bulletSpeed > 2 && f.Config().prefireMultiplier > 0)
    point += f.Config().prefireMultiplier *
             (body->velocity * (distance(point, aimer.transform.Position) / aimer.gun.bulletSpeed));
  aimer.data.aimDirection = (point - aimer.transform.Position).normalized();
}

// Tests neither range nor line of sight, so a target that steps behind a wall is followed until
// the next search.
bool isStillTarget(Frame& f, const Aimer& aimer) {
  EntityRef target = aimer.data.aimed;
  auto* live = f.get<LiveData>(target);
  auto* transform = f.get<Transform2D>(target);
  auto* vertical = f.get<TransformVertical>(target);
  if (!live || !transform || !CanShoot(aimer.h, vertical) ||
      !AimHelper::IsTargetable(f, f.get<AimHelper>(target), *live))
    return false;
  return !AimHelper::IsInHideCloud(f, transform->Position, vertical ? vertical->Position : Fixed(), aimer.owner);
}

// Between two searches for a target, the aimer only follows the one that it has.
void follow(Frame& f, Aimer& aimer) {
  // A target that no longer exists does not hasten the search: the timer simply runs on.
  if (!f.exists(aimer.data.aimed)) return;
  DoAim(f, aimer);
  if (isStillTarget(f, aimer)) return;
  bool searchesAtOnce = aimer.data.shootingMethod == ShootingVariant::StayToShoot;
  // With -1, the next Update searches. The others wait for what is left on the timer, but 0.05
  // seconds at most.
  aimer.data.reaimTimer = searchesAtOnce ? Fixed(-1) : fixed::min(aimer.data.reaimTimer, 0.05_fp);
  aimer.pick(f, {});
}

Best findTarget(Frame& f, Aimer& aimer) {
  // A character is preferred to an NPC, and an NPC to a turret (see Layers): the squared distance to the preferred one
  // is multiplied by `factor`, the square of 0.4.
  Best best{.factor = 0.16002_fp};
  // The circle is a unit larger than the range, and the distance is not checked against the range
  // afterwards. Both heights are the shot's own, so only colliders at that height are found.
  for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(rangeOf(f, aimer) + 1), aimer.transform.Position, 0,
                                              EngineLayers::ShootableMask, HIT_MOVING, {aimer.h, aimer.h})) {
    EntityRef target = hit.entity;
    auto* live = f.get<LiveData>(target);
    auto* transform = f.get<Transform2D>(target);
    auto* vertical = f.get<TransformVertical>(target);
    // Crates can have health like any target, but nobody should waste shots on them by himself.
    if (!live || !transform || f.has<BonusCrate>(target) || f.has<SmallCrate>(target)) continue;
    if (!CompareHelpers::CanAimTarget(f, aimer.owner, live->myOwner) ||
        !AimHelper::IsTargetable(f, f.get<AimHelper>(target), *live))
      continue;
    if (vertical && AimHelper::IsInHideCloud(f, transform->Position, vertical->Position, aimer.owner)) continue;

    Fixed distance = sqrDistance(transform->Position, aimer.transform.Position);
    uint8_t layer = layerOf(f, target);
    if (!best.isBetter(distance, layer)) continue;
    // The ray is cast only for a candidate that would win, which spares the physics most of the
    // work. If the present target is the one behind a wall, it is let go here, or keepsTarget
    // could still hold on to it.
    if (AutoaimSystem::CheckLineOfSight(f, aimer.transform.Position, transform->Position, aimer.h)) {
      best.entity = target;
      best.sqrDistance = distance;
      best.layer = layer;
    } else if (target == aimer.data.aimed) aimer.pick(f, {});
  }
  return best;
}

// The present target is kept unless the new one is on a lower layer or clearly nearer.
bool keepsTarget(Frame& f, const Aimer& aimer, const Best& best) {
  auto* target = f.get<Transform2D>(aimer.data.aimed);
  uint8_t layer = layerOf(f, aimer.data.aimed);
  // With no winner at all the answer is false as well, so Search picks nobody and a target that
  // has left the range is dropped.
  if (!target || !best.entity || best.entity == aimer.data.aimed || best.layer < layer) return false;
  // The present target is treated as 1 unit nearer than it is, or 4 units if the new one is on a
  // higher layer. With the present one at 4 units and a rival on the same layer at 3.5, 3 * 3 = 9
  // is less than 12.25 and it is kept; with the rival at 2, 9 is not less than 4 and the aim moves
  // over.
  Fixed distanceLess = distance(target->Position, aimer.transform.Position) - (best.layer == layer ? 1 : 4);
  return distanceLess * distanceLess < best.sqrDistance;
}

void Search(Frame& f, Aimer& aimer) {
  aimer.data.reaimTimer = 0.25_fp;
  // Has to come before the search, so that keepsTarget never defends a target that is dead or
  // hidden.
  if (f.exists(aimer.data.aimed) && !isStillTarget(f, aimer)) aimer.pick(f, {});
  Best best = findTarget(f, aimer);
  if (!keepsTarget(f, aimer, best)) aimer.pick(f, best.entity);
  if (aimer.data.aimed) DoAim(f, aimer);
}

// Doesn't start to fire an empty gun; a gun that is firing already goes on.
void pullTrigger(Frame& f, const Aimer& aimer, bool mayRelease) {
  auto* shooter = f.get<Shooter>(aimer.entity);
  if (!shooter || aimer.data.shootingMethod != ShootingVariant::Autoshoot) return;
  bool isLoaded = shooter->shooting() || !aimer.gun.magazine || aimer.gun.magazine->ammo > 0;
  // The trigger is released only in frames with a search. A target lost in between leaves the gun
  // firing until the search has had its chance to find another.
  if (aimer.data.aimed && isLoaded) shooter->shooting(true);
  else if (mayRelease) shooter->shooting(false);
}

// --- Grenades

// The thrower can hit only targets that stand on the ground and no higher than his eyes.
bool isWithinReach(Frame& f, EntityRef target, Vec2 from, Fixed eye) {
  auto* transform = f.get<Transform2D>(target);
  auto* vertical = f.get<TransformVertical>(target);
  if (!transform || !vertical || vertical->Position > eye ||
      AutoaimSystem::IsBehindRoof(f, from, transform->Position, eye))
    return false;
  // Half a unit above the floor still counts as standing on it: over a floor at 0, a target at 0.4
  // can be hit and one at 0.6 cannot.
  return vertical->Position >= mapData(f).GetHeightForPosition(transform->Position, eye, 0.02_fp) - 0.5_fp;
}

bool isTargetable(Frame& f, EntityRef target) {
  auto* live = f.get<LiveData>(target);
  return live && AimHelper::IsTargetable(f, f.get<AimHelper>(target), *live);
}

Best findGrenadeTarget(Frame& f, PlayerRef owner, Vec2 position, Fixed range, Fixed sqrMinRange, Fixed eye) {
  // The factor is the square of 1 / 1.1, a much weaker preference than for guns: a target on a
  // lower layer at 5.4 units counts as 29.16 / 1.21 = 24.1 and just beats one at 5 units, which
  // counts as 25.
  Best best{.factor = Fixed(1) / 1.21_fp};
  // Takes in colliders from -1 upwards without limit; isWithinReach sorts out the heights.
  for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(range), position, 0, EngineLayers::PlayerAndEnemyMask,
                                              HIT_MOVING, {-1, fixed::LARGEST})) {
    auto* live = f.get<LiveData>(hit.entity);
    // isTargetable must stay first, because it is false without LiveData and so guards the use of
    // live after it.
    if (!isTargetable(f, hit.entity) || !CompareHelpers::CanAimTarget(f, live->myOwner, owner) ||
        !isWithinReach(f, hit.entity, position, eye))
      continue;
    Fixed distance = sqrDistance(f.need<Transform2D>(hit.entity).Position, position);
    uint8_t layer = layerOf(f, hit.entity);
    if (distance >= sqrMinRange && best.isBetter(distance, layer)) {
      best.entity = hit.entity;
      best.sqrDistance = distance;
      best.layer = layer;
    }
  }
  return best;
}

EntityRef aimGrenade(Frame& f, EntityRef current, bool searches, PlayerRef owner, Vec2 position, Fixed range,
                     Fixed minRange, Fixed eye) {
  Fixed currentDistance = fixed::LARGEST;
  // Without a current target the distance stays at LARGEST, so the checks below leave it empty.
  if (auto* transform = f.get<Transform2D>(current)) currentDistance = sqrDistance(transform->Position, position);
  // A target is held a little beyond the range in which it is searched for, so one at the edge is
  // not lost and found in turn: with a range of 8, it is kept up to 8.75.
  Fixed reach = range + 0.75_fp, sqrMinRange = minRange * minRange;
  if (!isTargetable(f, current) || currentDistance > reach * reach || currentDistance < sqrMinRange ||
      !isWithinReach(f, current, position, eye))
    current = {};
  if (!searches) return current;
  Best best = findGrenadeTarget(f, owner, position, range, sqrMinRange, eye);
  if (!current) return best.entity;
  // Compares squared distances, so the present target may be 1.1 times as far away as the new one,
  // or 1.5 times if it is on a lower layer. Against a new one at 5 units on the same layer, it is
  // kept at 5.4 (29.16 < 30.25) and given up at 5.6 (31.36).
  Fixed patience = layerOf(f, current) < best.layer ? 2.25_fp : 1.21_fp;
  return !best.entity || currentDistance < patience * best.sqrDistance ? current : best.entity;
}

void AimGrenades(Frame& f) {
  // An entity with both aimers is aimed once: the grenade aimer supplies the old target, the timer
  // and the range, the mortar only the minimum range, and both receive the result.
  auto aim = [&](EntityRef entity, GrenadeAimer* grenade, MortarAimer* mortar) {
    auto* vertical = f.get<TransformVertical>(entity);
    auto* live = f.get<LiveData>(entity);
    auto* transform = f.get<Transform2D>(entity);
    if (!transform || !vertical || !live) return;
    EntityRef aimed = grenade ? grenade->grenadeAimed : mortar->grenadeAimed;
    bool searches = f.Number >= (grenade ? grenade->reaimGrenade : mortar->reaimGrenade);
    // The dead lose their target without touching the timer, so that they can search at once when
    // they live again.
    if (live->hp == 0) {
      aimed = {};
      searches = false;
    } else
      aimed = aimGrenade(f, aimed, searches, live->myOwner, transform->Position,
                         grenade ? grenade->range : mortar->maxRange, mortar ? mortar->minRange : Fixed(),
                         vertical->Position + 0.5_fp);

    auto store = [&](auto* aimer) {
      if (!aimer) return;
      aimer->grenadeAimed = aimed;
      // The target is checked in each frame, but a new one is looked for only every sixth.
      if (searches) aimer->reaimGrenade = f.Number + 6;
    };
    store(grenade);
    store(mortar);
  };
  for (auto [entity, grenade] : f.each<GrenadeAimer>()) aim(entity, &grenade, f.get<MortarAimer>(entity));
  // Those with both components were handled in the loop above and must not be aimed a second time.
  for (auto [entity, mortar] : f.each<MortarAimer>().without<GrenadeAimer>()) aim(entity, nullptr, &mortar);
}
}  // namespace

bool AutoaimSystem::CheckLineOfSight(const Frame& f, Vec2 from, Vec2 to, Fixed h) {
  Vec2 way = to - from;
  return f.Physics()
      .raycast(from, way.normalized(), way.length(), EngineLayers::LineOfSightCheckMask, HIT_SOLID, {h, h})
      .empty();
}

bool AutoaimSystem::IsBehindRoof(const Frame& f, Vec2 from, Vec2 target, Fixed eye) {
  const GameMapData& map = mapData(f);
  // Where both places give the same building, walls between them do not matter and no ray is cast.
  return map.buildingAt(from) != map.buildingAt(target) && !CheckLineOfSight(f, from, target, eye);
}

void AutoaimSystem::Update(Frame& f) {
  AimGrenades(f);
  for (auto [entity, data, transform, vertical] : f.each<AimData, Transform2D, TransformVertical>()) {
    data.reaimTimer -= f.DeltaTime();
    // Clears only the target: the direction and the trigger stay as they are for whoever sets them
    // without autoaim.
    if (!data.autoAim) {
      data.aimed = {};
      continue;
    }
    auto* live = f.get<LiveData>(entity);
    if (live && live->hp == 0) continue;
    PlayerRef owner = live ? live->myOwner : PlayerRef();
    auto* aimHelper = f.get<AimHelper>(entity);
    Gun gun = gunOf(f, entity);
    Aimer aimer{entity, data, transform, owner, gun, vertical.Position + gun.shootHeight};

    bool isDisguised = aimHelper && aimHelper->IsTransformed();  // a hero in disguise aims at nobody
    if (isDisguised) {
      data.aimed = {};
      // A timer above 0 skips the search below. It is still short enough that, at 60 updates a
      // second, the first frame out of the disguise searches.
      data.reaimTimer = 0.01_fp;
    }
    // Noted before Search winds the timer up again, because pullTrigger needs to know whether this
    // frame had a search.
    bool searches = data.reaimTimer <= 0;
    if (searches) Search(f, aimer);
    else follow(f, aimer);
    pullTrigger(f, aimer, searches);
  }
}

// Whoever aimed at the source now aims at one of its clones, drawn at random. With `canKeep` the source itself may be
// drawn.
void AutoaimSystem::OnEntityDuplicate(Frame& f, EntityRef source, std::span<const EntityRef> clones, bool canKeep) {
  RandomSession& rng = f.RNG(source);
  int count = int(clones.size());
  auto confuse = [&](EntityRef& target) {
    if (target != source) return;
    // canKeep counts as 1 and adds one more lot, which stands for the source. With 3 clones and
    // canKeep, the numbers run from 0 to 3, and 3 leaves the target as it is. Each aimer draws for
    // itself, so they spread over the clones.
    int drawn = rng.nextInt(0, count + canKeep);
    if (drawn < count) target = clones[size_t(drawn)];
  };
  for (auto [entity, aimer] : f.each<AimData>()) confuse(aimer.aimed);
  for (auto [entity, targeting] : f.each<AiTargeting>()) confuse(targeting.AIToFollow);
  // Bots and hero bosses are not given a clone; they lose their target and have to choose anew.
  for (auto [entity, bot] : f.each<PlayerBot>())
    if (bot.targetEntity == source) bot.targetEntity = {};
  for (auto [entity, boss] : f.each<HeroBoss>())
    if (boss.targetEntity == source) boss.targetEntity = {};
}
