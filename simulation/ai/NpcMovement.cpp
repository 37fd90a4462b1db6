// Actions that move a mover (Mover.h). A state needs two of them: one that chooses where to go, and MoveToPosAction,
// which sets the speed and turns the body. Actions that keep a mover near its owner do both.

#include "lockstep/machines/Leaves.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/Mover.h"
#include "simulation/ai/NavmeshHelperClass.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
constexpr Fixed OTHER_LEVEL = 0.5_fp;  // a target farther up or down is out of reach

struct MoveToPosAction {
  Fixed speed = 1;  // a factor of the mover's own speed
  FIELDS(speed)

  void Update(Frame& f, EntityRef entity) const {
    Mover mover(f, entity);
    if (!mover) return;
    mover.setSpeed(mover.targeting->moveSpeed * speed);
    mover.face();
    if (mover.isTakingAim()) mover.finder->stop();
  }
};

struct NoMoveAction {
  void Update(Frame& f, EntityRef entity) const {
    Mover mover(f, entity);
    if (!mover) return;
    if (auto* body = f.get<Body2D>(entity)) body->velocity = {};
    mover.face();
  }
};

struct Prey {
  const Transform2D* transform;
  const TransformVertical* vertical;
  bool isVisible = false;

  Prey(const Frame& f, EntityRef entity)
      : transform(f.get<Transform2D>(entity)), vertical(f.get<TransformVertical>(entity)) {
    auto* live = f.get<LiveData>(entity);
    isVisible = transform && vertical && live && AimHelper::IsTargetable(f, f.get<AimHelper>(entity), *live);
  }
  bool isOnLevelOf(const Mover& mover, Vec2 place) const {
    return fixed::abs(mapData(mover.f).GetHeightForPosition(place, mover.vertical->Position, 0) - vertical->Position) <=
           OTHER_LEVEL;
  }
};

struct FollowTargetAction {
  Fixed followDistance;  // 0: right up to the target
  FIELDS(followDistance)

  void Update(Frame& f, EntityRef entity) const {
    Mover mover(f, entity);
    if (!mover || !mover.targeting->AIToFollow) return;
    Prey prey(f, mover.targeting->AIToFollow);
    PlayerRef owner = f.has<LiveData>(entity) ? mover.owner() : owner::ZOMBIES;
    if (!prey.isVisible || AimHelper::IsInHideCloud(f, prey.transform->Position, prey.vertical->Position, owner))
      return mover.loseInterest();

    AiTargeting& targeting = *mover.targeting;
    targeting.AITimer -= f.DeltaTime();
    if (targeting.AITimer > 0 && goesOn(mover, prey)) return;

    Vec2 goal = prey.transform->Position;
    if (followDistance > 0) goal += (mover.transform->Position - goal).normalized() * (followDistance / 2);
    if (!prey.isOnLevelOf(mover, goal)) return mover.loseInterest();
    startAgain(mover, goal);
    mover.goTo(goal);
    targeting.set(AiTargeting::NEED_MOVE, false);
    targeting.AITimer = mover.rng.nextFixed(0.25_fp, 0.5_fp);
  }

 private:
  bool goesOn(const Mover& mover, const Prey& prey) const {
    Fixed speed = mover.targeting->moveSpeed, reach = followDistance + speed * mover.f.DeltaTime();
    return !mover.isAt(mover.targeting->AIMainTarget, speed) ||
           (followDistance > 0 && mover.sqrDistanceTo(prey.transform->Position) <= reach * reach);
  }

  // A path finder at rest ignores a new target that is near its last one. If the mover is far from such a goal, this
  // makes its own place the last target, so that the path finder accepts the goal.
  static void startAgain(Mover& mover, Vec2 goal) {
    auto* config = mover.f.assets.find<AgentConfig>(mover.finder->config);
    if (mover.finder->isActive || !config) return;
    Fixed limit = config->distanceLimit * config->distanceLimit;
    if (mover.sqrDistanceTo(goal) > limit && sqrDistance(mover.finder->target, goal) <= limit)
      mover.goTo(mover.transform->Position);
  }
};

// Fights from a distance that suits its weapon, and changes place now and then.
struct FollowOrMoveAroundAction {
  Fixed minDistance;  // when the enemy comes nearer than this to the mover's chosen place, the mover chooses another
  bool canStay = false;
  FIELDS(minDistance, canStay)

  void Update(Frame& f, EntityRef entity) const {
    Mover mover(f, entity);
    if (!mover) return;
    AiTargeting& targeting = *mover.targeting;
    Prey prey(f, targeting.AIToFollow);
    if (!prey.isVisible) return mover.loseInterest();

    targeting.AITimer -= f.DeltaTime();
    bool isThere = mover.isAt(targeting.AIMainTarget, targeting.moveSpeed);
    if (targeting.AITimer > 0 && (canStay || !isThere) &&
        sqrDistance(prey.transform->Position, targeting.AIMainTarget) >= minDistance * minDistance)
      return;

    std::optional<Vec2> point = PickPointToMove(mover, prey);
    if (!point) return mover.loseInterest();
    mover.goTo(*point);
    targeting.AITimer = mover.rng.nextFixed(0.25_fp, 0.5_fp);
  }

 private:
  static Fixed aimDistance(const Frame& f, EntityRef entity) {
    if (auto* weapon = f.get<Weapon>(entity))
      return assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon->weaponIndex).shootRange;
    if (auto* attack = f.get<AttackData>(entity)) return attack->range;
    if (f.has<GrenadeAimer>(entity)) return f.Config().grenadeAimRadius;
    if (auto* mortar = f.get<MortarAimer>(entity)) return mortar->maxRange;
    return 9;
  }

  std::optional<Vec2> PickPointToMove(Mover& mover, const Prey& prey) const {
    Vec2 center = prey.transform->Position;
    if (!prey.isOnLevelOf(mover, center)) return std::nullopt;
    TargetDistanceValues limits = assetOf<NpcDefinitions>(mover.f).GetTargetDistanceLimits(mover.f, mover.entity);
    Fixed range = aimDistance(mover.f, mover.entity), nearest = limits.targetDistanceMin * range,
          farthest = limits.targetDistanceMax * range;
    Fixed now = mover.sqrDistanceTo(center);
    if (canStay && now >= nearest * nearest && now <= farthest * farthest) return mover.targeting->AIMainTarget;

    Vec2 away = (mover.transform->Position - center).normalized();
    int side = mover.rng.nextFraction() < 0.5_fp ? -1 : 1;
    Fixed angle;
    for (int attempt = 0; attempt < 5; attempt++) {
      angle += side * mover.rng.nextFixed(Fixed::ratio(1, 3), fixed::QUARTER_PI);
      Fixed part = mover.rng.nextFixed(limits.targetDistanceMin, limits.targetDistanceMax);
      Vec2 direction = rotate(away, angle);
      Vec2 point = center + direction * part * range;
      if (ClampAndCheck(mover, prey, point)) return point;
      if (part <= limits.targetDistanceMin * 4 / 3) continue;
      point = center + direction * nearest;
      if (ClampAndCheck(mover, prey, point)) return point;
    }
    return std::nullopt;
  }

  // Moves the point onto the mesh. False if no mesh is near, or if something stands between the point and the target.
  static bool ClampAndCheck(const Mover& mover, const Prey& prey, Vec2& point) {
    if (!NavmeshHelperClass::ClampAndSetToMesh(mover.f, mover.ground(), point)) return false;
    Vec2 way = prey.transform->Position - point;
    for (const Hit2D& hit : mover.f.Physics().raycast(
             point, way.normalized(), way.length(), EngineLayers::BulletCheckMask, HIT_SOLID, Band::of(*prey.vertical)))
      if (hit.isStatic() || (hit.entity != mover.entity && hit.entity != mover.targeting->AIToFollow)) return false;
    return true;
  }
};

// Keeps a mover two or three units from its owner, and changes its place there now and then. From far away, it comes
// straight to the owner. False when there is no place for it.
bool stayBeside(Mover& mover, Vec2 owner, Fixed leash, Fixed widestTurn) {
  constexpr Fixed FAR = 9;
  AiTargeting& targeting = *mover.targeting;
  bool isOnItsWay = !targeting.moveEnded() && !mover.isAt(targeting.AIMainTarget, targeting.moveSpeed);
  if (isOnItsWay && sqrDistance(targeting.AIMainTarget, owner) <= leash * leash) return true;
  Fixed distance = mover.rng.nextFixed(Fixed(2), Fixed(3));
  Vec2 direction = (mover.transform->Position - owner).normalized();
  if (mover.sqrDistanceTo(owner) <= FAR * FAR)
    direction = rotate(direction, mover.rng.nextFixed(-widestTurn, widestTurn));
  Vec2 point = owner + direction * distance;
  bool found = NavmeshHelperClass::ClampAndSetToMesh(mover.f, mover.ground(), point);
  if (found) mover.goTo(point);
  else mover.endMove();
  return found;
}

struct DroneMoveNearOwnerAction {
  static constexpr Fixed NEAR = 6;

  Fixed returnSpeedMult = 1;  // factor of its own speed while its owner isn't near
  Fixed floatNearSpeed = 1;
  FIELDS(returnSpeedMult, floatNearSpeed)

  void Update(Frame& f, EntityRef entity) const {
    Mover mover(f, entity);
    auto* drone = f.get<Drone>(entity);
    const Vec2* owner = drone ? positionOf(f, drone->owner) : nullptr;
    if (!mover || !owner) return;
    if (!stayBeside(mover, *owner, NEAR, fixed::QUARTER_PI)) return;
    mover.face(false);
    Fixed speed =
        mover.targeting->moveSpeed * (mover.sqrDistanceTo(*owner) <= NEAR * NEAR ? floatNearSpeed : returnSpeedMult);
    if (mover.isAt(mover.targeting->AIMainTarget, speed)) return mover.endMove();
    if (mover.steering) mover.steering->maxSpeed = speed;
  }
};

struct NpcKeepNearOwner {
  static constexpr Fixed NEAR = 4;

  Fixed slowSpeed = 1, fastSpeed = 1;  // factors of the mover's own speed
  FIELDS(slowSpeed, fastSpeed)

  void Update(Frame& f, EntityRef entity) const {
    Mover mover(f, entity);
    const Vec2* owner = positionOf(f, ownerCharacter(f, entity));
    if (!mover || !owner) return;
    if (!stayBeside(mover, *owner, NEAR, fixed::HALF_PI)) return;
    Vec2 target = mover.targeting->AIMainTarget;
    Fixed speed = mover.targeting->moveSpeed * (mover.sqrDistanceTo(*owner) > NEAR * NEAR ? fastSpeed
                                                : mover.sqrDistanceTo(target) > 9         ? Fixed(1)
                                                                                          : slowSpeed);
    if (mover.isAt(target, speed)) return mover.endMove();
    mover.setSpeed(speed);
    mover.face();
  }
};

struct NpcRunAway {
  void Update(Frame& f, EntityRef entity) const {
    constexpr int CALM_FRAMES = 75;  // frames until the mercenary throws again
    Mover mover(f, entity);
    if (!mover) return;
    if (auto* mortar = f.get<MortarAimer>(entity)) {
      mortar->ThrowDelayFrames = f.Number + CALM_FRAMES;
      mortar->grenadeAimed = {};
    }
    AiTargeting& targeting = *mover.targeting;
    targeting.AITimer -= f.DeltaTime();
    if (targeting.AITimer > 0) return;
    targeting.AIToFollow = {};
    mover.goAnywhere();
  }
};
}  // namespace

void addNpcMovement(Leaves& leaves) {
  leaves.add<MoveToPosAction>("MoveToPosAction");
  leaves.add<NoMoveAction>("NoMoveAction");
  leaves.add<FollowTargetAction>("FollowTargetAction");
  leaves.add<FollowOrMoveAroundAction>("FollowOrMoveAroundAction");
  leaves.add<DroneMoveNearOwnerAction>("DroneMoveNearOwnerAction");
  leaves.add<NpcKeepNearOwner>("NpcKeepNearOwner");
  leaves.add<NpcRunAway>("NpcRunAway");
}
