// The decisions that the transitions in movers' behaviour graphs ask (Mover.h).

#include "lockstep/machines/Leaves.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/Mover.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/LiveComponents.h"

namespace {
// Each pair of leash and near distances leaves a gap, so that a mover at the border doesn't switch
// back and forth. A drone turns back beyond 12 units from its owner but may hunt again only within
// 9; for servants these are 6 and 4.
constexpr Fixed DRONE_LEASH = 12, DRONE_HUNT = 18, DRONE_NEAR = 9;
constexpr Fixed SERVANT_LEASH = 6, SERVANT_NEAR = 4;
constexpr Fixed PANIC_RADIUS = 5;

// Compares squares to avoid a root. A distance exactly at the limit isn't farther.
bool farther(const Vec2& a, const Vec2& b, Fixed distance) { return sqrDistance(a, b) > distance * distance; }

// Gives an empty reference when the followed entity no longer exists, so callers need only one
// test for both cases.
EntityRef followedBy(const Frame& f, EntityRef entity) {
  auto* targeting = f.get<AiTargeting>(entity);
  return targeting && f.exists(targeting->AIToFollow) ? targeting->AIToFollow : EntityRef();
}

struct IsAliveDecisions {
  bool Decide(Frame& f, EntityRef entity) const {
    auto* live = f.get<LiveData>(entity);
    return live && live->hp > 0;
  }
};

struct StartFollowing {
  bool Decide(Frame& f, EntityRef entity) const { return bool(followedBy(f, entity)); }
};

struct StopFollowingDecision {
  bool Decide(Frame& f, EntityRef entity) const {
    const Vec2 *here = positionOf(f, entity), *there = positionOf(f, followedBy(f, entity));
    // A target that is gone or has no position ends the pursuit at once. This comes before the
    // tutorial's exception, which therefore holds only for a target that can still be found.
    if (!here || !there) return true;
    const auto* tutorial = f.Global().modeSpecific.get<TutorialSpecificData>();
    if (tutorial && tutorial->progress == TutorialProgress::WAIT_BEFORE_GRENADE_STEP) return false;
    const auto* mortar = f.get<MortarAimer>(entity);
    // A mortar also gives up a target that is too near: at a minRange of 4, one at 4 units or
    // less.
    if (mortar && !farther(*here, *there, mortar->minRange)) return true;
    const DetectValues* sight = assetOf<NpcDefinitions>(f).GetDetectionValue(f, entity);
    return !sight || sqrDistance(*here, *there) > sight->working.lostInterestRadiusSqr;
  }
};

struct FinishMovement {
  bool Decide(Frame& f, EntityRef entity) const {
    Mover mover(f, entity);
    if (!mover) return false;
    // A follower must come within 0.1 units of its goal, while a mover that follows nobody is done
    // within 1 unit.
    Fixed near = mover.targeting->AIToFollow ? 0.1_fp : Fixed(1);
    return mover.targeting->moveEnded() || mover.sqrDistanceTo(mover.targeting->AIMainTarget) < near * near;
  }
};

// Looks for living player characters of another team. The circle finds anything on the player
// layer, so the component test drops other bodies. An entity without health data has no owner to
// compare, and sees no enemies.
bool enemyIsNear(Frame& f, EntityRef entity, Fixed radius) {
  const Vec2* here = positionOf(f, entity);
  auto* live = f.get<LiveData>(entity);
  if (!here || !live) return false;
  for (const Hit2D& hit :
       f.Physics().overlap(Shape2D::circle(radius), *here, 0, EngineLayers::PlayerMask, HIT_MOVING)) {
    auto* other = f.get<LiveData>(hit.entity);
    if (other && other->hp > 0 && f.has<PlayerCharacter>(hit.entity) &&
        !CompareHelpers::IsInSameTeam(f, live->myOwner, other->myOwner))
      return true;
  }
  return false;
}

// A mortar starts to flee at half its minimum range and stops only when no enemy is within the
// full range: at a minRange of 4, it starts at 2 and stops beyond 4. Others use 5 units for both.
// A mortar that takes aim finishes that first.
struct StarRunAway {
  bool Decide(Frame& f, EntityRef entity) const {
    auto* mortar = f.get<MortarAimer>(entity);
    if (!IsAliveDecisions().Decide(f, entity) || Mover::isTakingAim(f, entity)) return false;
    return enemyIsNear(f, entity, mortar ? mortar->minRange / 2 : PANIC_RADIUS);
  }
};

struct StopRunAway {
  bool Decide(Frame& f, EntityRef entity) const {
    auto* mortar = f.get<MortarAimer>(entity);
    // Death ends the flight too, as StarRunAway never starts it for the dead.
    return !IsAliveDecisions().Decide(f, entity) || !enemyIsNear(f, entity, mortar ? mortar->minRange : PANIC_RADIUS);
  }
};

// --- Drones, which belong to a character.

const Vec2* droneOwner(const Frame& f, EntityRef entity) {
  auto* drone = f.get<Drone>(entity);
  return drone ? positionOf(f, drone->owner) : nullptr;
}

struct DroneReturnNearOwner {
  bool Decide(Frame& f, EntityRef entity) const {
    auto* targeting = f.get<AiTargeting>(entity);
    // With nobody to follow, the drone goes back however near its owner is. Otherwise only the
    // leash decides, and a missing owner never calls it back.
    if (targeting && !targeting->AIToFollow) return true;
    const Vec2 *here = positionOf(f, entity), *owner = droneOwner(f, entity);
    return here && owner && farther(*here, *owner, DRONE_LEASH);
  }
};

struct DroneCanFollowEnemy {
  bool Decide(Frame& f, EntityRef entity) const {
    const Vec2 *here = positionOf(f, entity), *enemy = positionOf(f, followedBy(f, entity)),
               *owner = droneOwner(f, entity);
    if (!here || !enemy) return false;
    // Both distances are measured from the owner: the enemy must be within 18 units and the drone
    // itself within 9. A drone whose owner has no position may hunt freely.
    return !owner || (!farther(*enemy, *owner, DRONE_HUNT) && !farther(*here, *owner, DRONE_NEAR));
  }
};

// --- NPCs that serve a player: clones, and dead players who rose again on their killer's side.

struct NpcHaveOwnerDecisions {
  bool Decide(Frame& f, EntityRef entity) const {
    auto* live = f.get<LiveData>(entity);
    return live && live->myOwner.valid();
  }
};

struct NpcLostOwner {
  bool Decide(Frame& f, EntityRef entity) const {
    auto* live = f.get<LiveData>(entity);
    // An entity that never had an owner counts as having lost one. The owner must be valid before
    // it serves as an index into playerHolders.
    return !live || !live->myOwner.valid() || f.Global().playerHolders[live->myOwner].state != PlayerState::Live;
  }
};

struct NpcReturnToOwner {
  bool Decide(Frame& f, EntityRef entity) const {
    if (!NpcHaveOwnerDecisions().Decide(f, entity)) return false;
    // Idle servants return at any distance; those with a target return only when they are beyond
    // the leash.
    if (f.has<AiTargeting>(entity) && !followedBy(f, entity)) return true;
    const Vec2 *here = positionOf(f, entity), *owner = positionOf(f, ownerCharacter(f, entity));
    return here && owner && farther(*here, *owner, SERVANT_LEASH);
  }
};

// The farther its gun shoots, the farther from its owner an NPC may hunt.
struct NpcCanFollowEnemy {
  bool Decide(Frame& f, EntityRef entity) const {
    EntityRef followed = followedBy(f, entity);
    if (!followed) return false;
    // Without an owner there is no leash, so any existing target will do.
    if (!NpcHaveOwnerDecisions().Decide(f, entity)) return true;
    const Vec2 *here = positionOf(f, entity), *enemy = positionOf(f, followed),
               *owner = positionOf(f, ownerCharacter(f, entity));
    if (!here || !enemy || !owner) return false;
    // Three quarters of the shooting range are added to the base: with a range of 8, the enemy may
    // be up to 4 + 6 = 10 units from the owner. The NPC itself must still be less than 4 units
    // from the owner, whatever its weapon.
    Fixed leash = SERVANT_NEAR;
    if (auto* weapon = f.get<Weapon>(entity))
      leash += assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon->weaponIndex).shootRange * 3 / 4;
    return !farther(*enemy, *owner, leash) && sqrDistance(*here, *owner) < SERVANT_NEAR * SERVANT_NEAR;
  }
};
}  // namespace

// The strings are the keys under which the types are registered, apart from the types' own names.
// Renaming a struct doesn't change its key, so the two can drift apart.
void addNpcDecisions(Leaves& leaves) {
  leaves.add<IsAliveDecisions>("IsAliveDecisions");
  leaves.add<StartFollowing>("StartFollowing");
  leaves.add<StopFollowingDecision>("StopFollowingDecision");
  leaves.add<FinishMovement>("FinishMovement");
  leaves.add<StarRunAway>("StarRunAway");
  leaves.add<StopRunAway>("StopRunAway");
  leaves.add<DroneReturnNearOwner>("DroneReturnNearOwner");
  leaves.add<DroneCanFollowEnemy>("DroneCanFollowEnemy");
  leaves.add<NpcHaveOwnerDecisions>("NpcHaveOwnerDecisions");
  leaves.add<NpcLostOwner>("NpcLostOwner");
  leaves.add<NpcReturnToOwner>("NpcReturnToOwner");
  leaves.add<NpcCanFollowEnemy>("NpcCanFollowEnemy");
}
