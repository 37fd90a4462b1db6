// Leaves that only the graph of a hero boss has: they choose whom the boss hunts, and his path there. HeroBossSystem
// moves him along it.

#include "lockstep/machines/Leaves.h"
#include "lockstep/navigation/NavMesh.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/NavmeshHelperClass.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/combat/heroes/Zoe.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/WorldComponents.h"

namespace {
// Frames from one look around to the next: FIGHTING while the boss has a target, SEARCHING while he has none.
constexpr int LOOKS_EACH_FIGHTING = 120, LOOKS_EACH_SEARCHING = 15;

// Adding the entity's index shifts the turns, so that several bosses don't all look around in the
// same frame. With index 7 and a period of 15 it is true in frames 8, 23, 38 and so on.
bool isTurn(const Frame& f, EntityRef entity, int period) { return (f.Number + entity.index) % period == 0; }

// Both values together make HeroBossPath see no walk in progress, so it plans anew at its next
// update. The old points and `moveTarget` stay in place, but a negative `pathIndex` tells
// GetWeaponMovePos to draw a fresh direction.
void reset(HeroBoss& boss) {
  boss.pathIndex = -1;
  boss.usedPathPoints = 0;
}

// The present target is tested at every update, so one that dies, hides or climbs is dropped at
// once; the scan for a better one runs only on the boss's turn. With a target 8 away the score to
// beat is 64 / 4 = 16, so another must be nearer than 4.
struct HeroBossPickTarget {
  void Update(Frame& f, EntityRef entity) const {
    auto* boss = f.get<HeroBoss>(entity);
    auto* transform = f.get<Transform2D>(entity);
    if (!boss || !transform) return;
    EntityRef best;
    Fixed bestScore = fixed::LARGEST;
    if (IsValid(f, boss->targetEntity)) {
      best = boss->targetEntity;
      // The distances are squared: a new target must be less than half as far away as the present one.
      bestScore = sqrDistance(f.need<Transform2D>(best).Position, transform->Position) / 4;
    }
    // The period depends on `best`, not on `targetEntity`: a boss whose target has just become
    // invalid already searches at the quick pace.
    if (isTurn(f, entity, best ? LOOKS_EACH_FIGHTING : LOOKS_EACH_SEARCHING))
      for (auto [other, place, live] : f.each<Transform2D, LiveData>()) {
        if (other == boss->targetEntity || !(f.has<PlayerCharacter>(other) || f.has<PlayerClone>(other)) ||
            !IsValid(f, other))
          continue;
        Fixed score = sqrDistance(place.Position, transform->Position);
        if (score < bestScore) {
          best = other;
          bestScore = score;
        }
      }
    // This must come before the assignment below, which would hide the change. A boss who keeps
    // his target keeps his path as well.
    if (best != boss->targetEntity) reset(*boss);
    boss->targetEntity = best;
  }

 private:
  // A target higher than 0.5 doesn't count, nor does one without an owner. The hide cloud is
  // tested from the side of the boss, who has an owner value of his own.
  static bool IsValid(Frame& f, EntityRef target) {
    auto* place = f.get<Transform2D>(target);
    auto* vertical = f.get<TransformVertical>(target);
    auto* live = f.get<LiveData>(target);
    return place && vertical && live && live->myOwner.valid() && vertical->Position <= 0.5_fp &&
           AimHelper::IsTargetable(f, f.get<AimHelper>(target), *live) &&
           !AimHelper::IsInHideCloud(f, place->Position, vertical->Position, owner::HERO_BOSS);
  }
};

// Plans for the entity that the boss controls, such as a drone, if it has a place, and else for
// the boss himself; the path is kept in HeroBoss either way. A new plan is made when the old path
// is used up, when the target has moved by more than 1 since the last plan, or on the boss's turn.
// Without a target the goal is a random point.
struct HeroBossPath {
  bool useWeaponDistance = false;  // stays at a distance from which it shoots well
  FIELDS(useWeaponDistance)

  void Update(Frame& f, EntityRef entity) const {
    auto* boss = f.get<HeroBoss>(entity);
    auto* manager = f.get<PlayerAbilityManager>(entity);
    // The generator is required here because GetWeaponMovePos fetches it without a check of its
    // own.
    if (!boss || !manager || !f.has<RandomGenerator>(entity)) return;
    EntityRef walker = f.has<Transform2D>(manager->controlledEntity) ? manager->controlledEntity : entity;
    auto* place = f.get<Transform2D>(walker);
    auto* vertical = f.get<TransformVertical>(walker);
    if (!place || !vertical) return;
    const NavMesh& navmesh = mapData(f).GetNavmesh(f, place->Position, vertical->Position);
    auto* target = f.get<Transform2D>(boss->targetEntity);
    bool isWalking = boss->pathIndex >= 0 && boss->pathIndex < boss->usedPathPoints;
    if (isWalking && !isTurn(f, entity, LOOKS_EACH_FIGHTING) &&
        (!target || sqrDistance(target->Position, boss->targetPos) <= 1))
      return;

    Vec2 goal;
    if (target) {
      // Has to be set before the call to GetWeaponMovePos, which measures its ring from
      // `targetPos`. It is also the mark against which later updates measure how far the target
      // has moved.
      boss->targetPos = target->Position;
      goal = useWeaponDistance ? GetWeaponMovePos(f, entity, *boss, place->Position) : boss->targetPos;
      if (!NavmeshHelperClass::ClampAndSetToMesh(f, navmesh, goal)) {
        f.logVerified("#HEROBOSS-PATH# {0} can not find path target position for {1}", f.Number, goal);
        return giveUp(*boss);
      }
    } else if (!mapData(f).GetRandomPointOnMainNavmesh(f, goal)) return;
    ComputePath(f, *boss, place->Position, navmesh, goal);
  }

 private:
  // Drops the target along with the path, as it can't be reached from here. HeroBossPickTarget
  // then searches at the quick pace, and may choose the same target again.
  static void giveUp(HeroBoss& boss) {
    reset(boss);
    boss.targetEntity = {};
  }

  // A new place on a ring round the target. The boss mostly keeps circling in the same direction.
  static Vec2 GetWeaponMovePos(Frame& f, EntityRef entity, const HeroBoss& boss, Vec2 walker) {
    RandomSession& rng = f.need<RandomGenerator>(entity).RNG;
    auto* weapon = f.get<Weapon>(entity);
    // A boss without a weapon circles as if his range were 3.
    Fixed range = weapon ? assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon->weaponIndex).shootRange : Fixed(3);
    Vec2 direction = (walker - boss.targetPos).normalized();
    bool turnsRight;
    // The side on which the last goal lies, seen from the target, tells which way the boss was
    // circling. `moveTarget` still holds that goal, since reset doesn't clear it. Without a walk
    // in progress, or when the draw gives 1, the direction is tossed anew.
    if (boss.pathIndex < 0 || rng.nextInt(1, 5) < 2) turnsRight = rng.nextFraction() < 0.5_fp;
    else turnsRight = signedAngle(direction, boss.moveTarget - boss.targetPos) < 0;
    // The distance is 0.55 to 0.95 of the range, so 5.5 to 9.5 for a range of 10. The angle runs
    // from 1/3 radian, about 19 degrees, to 45 degrees, so that a step round the target is neither
    // tiny nor a run past him.
    Fixed part = 0.75_fp + rng.nextFixed(-0.2_fp, 0.2_fp), angle = rng.nextFixed(Fixed::ratio(1, 3), fixed::QUARTER_PI);
    return boss.targetPos + rotate(direction, turnsRight ? -angle : angle) * range * part;
  }

  static void ComputePath(const Frame& f, HeroBoss& boss, Vec2 start, const NavMesh& navmesh, Vec2 goal) {
    constexpr Fixed SAME_PLACE = 0.01_fp;  // squared
    std::vector<Vec2> corners;
    const PathResult result = navmesh.findPath(start, goal, f.Global().NavMeshRegions, corners);
    // A partial path is good enough: the boss walks as far as it leads. Only results beyond
    // Partial, or a path without corners, make him give up.
    if (result > PathResult::Partial || corners.empty()) {
      f.logVerified("#HEROBOSS-PATH# {0} failed find path from {1} to {2} because {3}", f.Number, start, goal,
                    std::string(text(result)));
      return giveUp(boss);
    }
    reset(boss);
    // The end of the path found, which may fall short of `goal`, and which is kept even if not all
    // corners fit into `pathPoints`.
    boss.moveTarget = corners.back();
    Vec2 last = start;
    for (Vec2 corner : corners) {
      // A path longer than the array is cut off. The boss walks its first part, and Update plans
      // the rest once those points are used up.
      if (size_t(boss.usedPathPoints) == boss.pathPoints.size()) break;
      // Corners within 0.1 of the start or of the last kept one are left out. If that drops all of
      // them, no points remain and the next update plans again.
      if (sqrDistance(corner, last) <= SAME_PLACE) continue;
      boss.pathPoints[size_t(boss.usedPathPoints++)] = last = corner;
    }
  }
};

// Leaves `targetEntity` alone, so the boss goes on hunting the same target along a new path.
struct ResetHeroBossPath {
  void Update(Frame& f, EntityRef entity) const {
    if (auto* boss = f.get<HeroBoss>(entity)) reset(*boss);
  }
};

// The boss blows up the drone that he steers, once it is near enough to his target.
struct HeroBossZoe {
  void Update(Frame& f, EntityRef entity) const {
    auto* boss = f.get<HeroBoss>(entity);
    std::optional<Hero> hero = Hero::of(f, entity);
    if (!boss || !hero) return;
    auto* drone = f.get<Transform2D>(hero->manager.controlledEntity);
    auto* target = f.get<Transform2D>(boss->targetEntity);
    const ZoeConfig& zoe = assetOf<HeroConfigs>(f).of<ZoeConfig>(true);
    // With an explosion radius of 6 the drone must come nearer than 2, so the target is well
    // inside the blast and not at its edge.
    if (drone && target && distance(drone->Position, target->Position) < zoe.explosionRadius / 3)
      zoe.StopAbility(f, *hero);
  }
};

struct ActiveAbilityDecision {
  PlayerAbility playerAbility{};
  FIELDS(playerAbility)

  bool Decide(Frame& f, EntityRef entity) const {
    auto* manager = f.get<PlayerAbilityManager>(entity);
    return manager && manager->HaveActive(playerAbility);
  }
};

// Asks for the controlled entity and not for an active ability, so the answer is yes as long as
// that entity exists.
struct ActiveZoeAbilityDecision {
  bool Decide(Frame& f, EntityRef entity) const {
    auto* manager = f.get<PlayerAbilityManager>(entity);
    return manager && f.exists(manager->controlledEntity);
  }
};
}  // namespace

void addHeroBossLeaves(Leaves& leaves) {
  leaves.add<HeroBossPickTarget>("HeroBossPickTarget");
  leaves.add<HeroBossPath>("HeroBossPath");
  leaves.add<ResetHeroBossPath>("ResetHeroBossPath");
  leaves.add<HeroBossZoe>("HeroBossZoe");
  leaves.add<ActiveAbilityDecision>("ActiveAbilityDecision");
  leaves.add<ActiveZoeAbilityDecision>("ActiveZoeAbilityDecision");
}
