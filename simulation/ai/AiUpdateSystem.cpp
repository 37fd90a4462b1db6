/*
 * Runs the per-frame work of clones, drones, grenade throwers, mortars and placed devices.
 * Update() first lets living clones and drones act through their behaviour agents, with each drone
 * healing right after its own step, then handles throws and shells, and last lets devices fall.
 * The throwing code keeps its timing in the components, as absolute frame numbers compared with
 * f.Number. Apart from Update(), the waypoint signal tells an entity's AiTargeting that its walk
 * is over.
 */
#include "simulation/ai/AiUpdateSystem.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/ai/NpcLife.h"
#include "simulation/combat/AbilityEntitySystem.h"
#include "simulation/combat/FallingHelper.h"
#include "simulation/combat/GrenadeCreator.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/heroes/Sarah.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
// A drone heals its owner and his team. A hero boss's drone heals all hero bosses.
void lookAfterFriends(Frame& f, EntityRef drone, PlayerRef owner) {
  const AbilityEntitySystem::Care care = AbilityEntitySystem::careNow(f, drone);
  // Care is empty when there is nothing to give now, and the search for friends is skipped.
  if (!care) return;
  const HeroConfigs& heroes = assetOf<HeroConfigs>(f);
  auto help = [&](EntityRef target) {
    AbilityEntitySystem::CheckDistanceAndHeal(f, heroes.of<SarahConfig>(owner == owner::HERO_BOSS).effectArea,
                                              f.need<Transform2D>(drone), f.need<TransformVertical>(drone), care.heal,
                                              care.kevlar, target, HealType::PerkMediDrone);
  };
  if (owner == owner::HERO_BOSS)
    for (auto [boss, component] : f.each<HeroBoss>()) help(boss);
  for (const PlayerHolder& holder : f.players())
    if (CompareHelpers::IsInSameTeam(f, owner, holder.player)) help(holder.character);
}

// Passed along with the grenade or shell; a thrower that is no SimpleNPC counts as skin 0.
int8_t skinOf(const Frame& f, EntityRef entity) {
  auto* npc = f.get<SimpleNPC>(entity);
  return npc ? int8_t(npc->skin) : int8_t(0);
}

void throwGrenades(Frame& f) {
  for (auto [entity, hand, aimer, live, transform, vertical] :
       f.each<GrenadeThrower, GrenadeAimer, LiveData, Transform2D, TransformVertical>()) {
    if (live.hp == 0) continue;
    // While there is no target, the throw is pushed ahead, so that a new target gets framesToThrow
    // frames before the grenade comes. With framesToThrow 30 and the last frame without a target
    // being 100, the throw comes at 130 at the earliest. The max keeps a longer wait left from the
    // last throw.
    if (!f.exists(aimer.grenadeAimed)) hand.nextFrame = std::max(hand.nextFrame, f.Number + hand.framesToThrow);
    if (hand.nextFrame > f.Number) continue;
    GrenadeCreator::ThrowGrenade(f,
                                 {.owner = live.myOwner,
                                  .source = entity,
                                  .position = transform.Position,
                                  .h = vertical.Position,
                                  .radius = hand.explodeRadius,
                                  .damage = hand.damage,
                                  .type = GrenadeType::NpcFakeGadget,
                                  .sourceSpecific = skinOf(f, entity)},
                                 hand.explodeTime);
    hand.nextFrame = f.Number + hand.minFramesBetween;
    f.raise(EventGreadeThrown{entity});
  }
}

// A mercenary with a mortar stands still for framesToThrow frames, and fires the shell when half of them have passed.
void fireMortars(Frame& f) {
  Fixed now = f.Number;
  for (auto [entity, hand, mortar, live] : f.each<GrenadeThrower, MortarAimer, LiveData>()) {
    if (live.hp == 0 || mortar.ThrowDelayFrames > now) continue;
    // With framesToThrow 40 and minFramesBetween 200, a target seen at frame 100 sets the end of
    // aiming to 140 and the shot to 120. The shell leaves at 120, and the next aiming can start at
    // 320. During aiming neither branch below runs, so losing the target doesn't call off the
    // shot.
    bool isAiming = mortar.AimToTargetFrames >= now;
    if (!isAiming && f.exists(mortar.grenadeAimed)) {
      mortar.AimToTargetFrames = f.Number + hand.framesToThrow;
      hand.nextFrame = f.Number + hand.framesToThrow / 2;
    } else if (!isAiming) {
      mortar.AimToTargetFrames = 0;
      // Without a target, the shot stays ahead of the current frame, so the check below ends the
      // turn.
      hand.nextFrame = f.Number + hand.framesToThrow;
    }
    if (hand.nextFrame > f.Number) continue;
    GrenadeCreator::MortarThrowGrenade(f, entity, GrenadeType::MortarNpc, skinOf(f, entity));
    mortar.ThrowDelayFrames = f.Number + hand.minFramesBetween;
  }
}

// How far a device that a hero has placed reaches to the sides.
Fixed footprint(const Frame& f, EntityRef entity) {
  auto half = [](Vec2 extents) { return (extents.x + extents.y) / 2; };
  if (auto* collider = f.get<Collider2D>(entity))
    return collider->shape.kind == Shape2D::BOX ? half(collider->shape.extents) : collider->shape.radius();
  auto* shield = f.get<BulletShield>(entity);
  return shield ? shield->halfSize / 2 : Fixed();
}

// FallData alone is not enough: only entities with one of the five device components below are
// moved here.
void dropDevices(Frame& f) {
  // Characters, and whatever walks by itself, fall in their own systems.
  for (auto [entity, fall, transform, vertical] :
       f.each<FallData, Transform2D, TransformVertical>().without<PlayerCharacter, AiTargeting>())
    if (f.has<HealingPole>(entity) || f.has<InvisibilityPole>(entity) || f.has<TauntStationPole>(entity) ||
        f.has<BulletShield>(entity) || f.has<Trap>(entity))
      FallingHelper::FallUpdate(f, entity, transform, vertical, fall, footprint(f, entity));
}
}  // namespace

void AiUpdateSystem::Update(Frame& f) {
  for (auto [entity, clone, live] : f.each<PlayerClone, LiveData>())
    if (live.hp > 0) NpcLife::live(f, entity, clone.agent);
  for (auto [entity, drone, live] : f.each<Drone, LiveData>()) {
    if (live.hp == 0) continue;
    // The drone acts before it heals, so the distance to friends is measured from where it stands
    // after its step.
    NpcLife::live(f, entity, drone.agent);
    lookAfterFriends(f, entity, live.myOwner);
  }
  // The switch also stops the timers from being pushed ahead. A thrower that has a target and
  // whose nextFrame has passed throws in the first frame after it is turned off.
  if (!f.Global().debugSettings.noShoot()) {
    throwGrenades(f);
    fireMortars(f);
  }
  dropDevices(f);
}

// Waypoints along the way are ignored. At the last one, the main target becomes the place where
// the entity stands, so that no goal is left ahead of it, and MOVE_ENDED records the arrival.
void AiUpdateSystem::OnNavMeshWaypointReached(Frame& f, EntityRef entity, Vec2, int waypointFlags, bool&) {
  auto* targeting = f.get<AiTargeting>(entity);
  auto* transform = f.get<Transform2D>(entity);
  if (!(waypointFlags & NavigationListener::LAST_WAYPOINT) || !targeting || !transform) return;
  targeting->AIMainTarget = transform->Position;
  targeting->set(AiTargeting::MOVE_ENDED, true);
}
