// Actions that choose whom a mover hunts, or where it strolls while there is nobody to hunt.

#include "lockstep/machines/Leaves.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/ai/Mover.h"
#include "simulation/ai/NavmeshHelperClass.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/field/PlayZone.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WeaponComponents.h"

namespace {
// A target whose collider has a lower layer number counts as if it were a bit nearer.
Fixed GetDistModifier(uint8_t layer1, uint8_t layer2) {
  // The factor is meant for squared distances. 72817 / 65536 is about 1.11, the inverse of 0.9, so
  // a lower layer gains about as much as a higher one loses; on the distance itself that is only
  // about 5 percent.
  return layer1 == layer2 ? Fixed(1) : layer1 < layer2 ? 0.9_fp : Fixed::fromRaw(72817);
}

// Holds the search that both picking actions share. followLayers comes from the behaviour data and
// decides which layers the physics query looks at.
struct PickTargetBase {
  uint32_t followLayers = EngineLayers::PlayerAndEnemyMask;
  FIELDS(followLayers)

 protected:
  // Expects a mover that has been tested, as both callers do. Returns an empty reference if nobody
  // qualifies.
  EntityRef PickBest(Mover& mover) const {
    constexpr uint8_t LAST_LAYER = 18;
    Frame& f = mover.f;
    // A taunt pole that is already being followed keeps the mover's attention without any test of
    // distance or sight.
    if (f.has<TauntStationPole>(mover.targeting->AIToFollow)) return mover.targeting->AIToFollow;
    const DetectValues* sight = assetOf<NpcDefinitions>(f).GetDetectionValue(f, mover.entity);
    if (!sight) return {};

    EntityRef best;
    uint8_t bestLayer = LAST_LAYER;
    Fixed bestScore = fixed::LARGEST;
    // The query uses the larger, loud radius, since canHunt can narrow it to the quiet one only
    // after it knows whether the target has just fired.
    for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(sight->working.detectRadiusLoud),
                                                mover.transform->Position, 0, followLayers, HIT_MOVING)) {
      if (!canHunt(mover, hit.entity, sight->working.detectRadiusBase)) continue;
      Fixed far = mover.sqrDistanceTo(*positionOf(f, hit.entity));
      uint8_t layer = f.need<Collider2D>(hit.entity).layer;
      // Suppose the best so far is on layer 9 at a squared distance of 100. One on layer 8 at 110
      // wins, as 0.9 * 110 = 99, but one on layer 10 at 95 loses, as 1.11 * 95 is about 105. On a
      // tie the earlier hit stays.
      if (GetDistModifier(layer, bestLayer) * far >= bestScore) continue;
      best = hit.entity;
      bestLayer = layer;
      // Stores the plain squared distance, because the modifier holds only for one pair of layers
      // and is worked out anew for the next candidate.
      bestScore = far;
    }
    return best;
  }

 private:
  // Whether the mover may hunt the target: it is in sight and not on a roof, and if it is far away, it has just fired.
  static bool canHunt(const Mover& mover, EntityRef target, Fixed quietRadius) {
    Frame& f = mover.f;
    auto* transform = f.get<Transform2D>(target);
    auto* vertical = f.get<TransformVertical>(target);
    auto* live = f.get<LiveData>(target);
    auto* aimHelper = f.get<AimHelper>(target);
    // The null tests must come first, as the later conditions read live. A missing aimHelper is
    // allowed here and only means that the target isn't loud.
    if (!transform || !vertical || !live || !CompareHelpers::CanAimTarget(f, mover.owner(), live->myOwner) ||
        !AimHelper::IsTargetable(f, aimHelper, *live))
      return false;
    // Compares the target's height with the ground below it, looked up from the mover's own
    // height. A difference of more than 0.5 puts it on another level.
    if (fixed::abs(vertical->Position -
                   mapData(f).GetHeightForPosition(transform->Position, mover.vertical->Position, 0)) > 0.5_fp)
      return false;

    Fixed far = mover.sqrDistanceTo(transform->Position);
    // A shot is heard for one second: at 60 updates a second, one fired in frame 100 counts up to
    // and including frame 160.
    bool isLoud = aimHelper && aimHelper->lastShootFrame + f.updateRate() >= f.Number;
    if (far > quietRadius * quietRadius && !isLoud) return false;
    auto* mortar = f.get<MortarAimer>(mover.entity);
    // A mortar also refuses whoever stands closer than its minRange.
    if (mortar && far < mortar->minRange * mortar->minRange) return false;
    return !AimHelper::IsInHideCloud(f, transform->Position, vertical->Position, mover.owner());
  }
};

// Hunts the best target. Without one, the mover walks to a random place.
struct PickTargetAction : PickTargetBase {
  void Update(Frame& f, EntityRef entity) const {
    Mover mover(f, entity);
    if (!mover) return;
    AiTargeting& targeting = *mover.targeting;
    targeting.AITimer -= f.DeltaTime();
    if (targeting.AITimer > 0) return;
    // The next search is due after 0.1 to 0.25 seconds whether or not this one succeeds.
    targeting.AITimer = mover.rng.nextFixed(0.1_fp, 0.25_fp);
    if (EntityRef best = PickBest(mover)) targeting.AIToFollow = best;
    else mover.goAnywhere();
  }
};

// Looks once a second whether there is a better target.
struct RepickTargetAction : PickTargetBase {
  void Update(Frame& f, EntityRef entity) const {
    // Adding the index spreads the searches over the second. At 60 updates a second, the entity
    // with index 7 looks in frames 53, 113 and so on.
    if ((f.Number + entity.index) % f.updateRate() != 0) return;
    Mover mover(f, entity);
    if (!mover) return;
    AiTargeting& targeting = *mover.targeting;
    const DetectValues* sight = assetOf<NpcDefinitions>(f).GetDetectionValue(f, entity);
    const Vec2* followed = positionOf(f, targeting.AIToFollow);
    // A followed target this near is kept, even if a better one is about. The radius is stored as
    // a square already, so it is compared directly.
    if (sight && followed && mover.sqrDistanceTo(*followed) <= sight->working.forceInterestRadiusSqr) return;
    EntityRef best = PickBest(mover);
    // Finding nobody leaves the old target in place; forgetting it is not done here.
    if (!best || best == targeting.AIToFollow) return;
    targeting.AIToFollow = best;
    // With the timer at 0, actions that wait for it are due at once.
    targeting.AITimer = 0;
  }
};

// The mover strolls. Outside the safe zone, it walks towards the zone. Inside, the function `canStay` decides, perhaps
// by chance, whether the mover just stays and looks round.
template <class CanStay> void stroll(Frame& f, EntityRef entity, CanStay&& canStay) {
  Mover mover(f, entity);
  // The timer is only read here, not counted down; the stroll waits until no more than one frame's
  // time is left.
  if (!mover || mover.targeting->AITimer > f.DeltaTime()) return;
  Transform2D& transform = *mover.transform;
  PlayZone zone(f);
  // A mover flagged NEED_MOVE is treated as if it were outside, so it walks even when canStay
  // would let it rest.
  bool isInside = !mover.targeting->needMove() && zone.IsInMapCircle(transform.Position, 0);
  if (isInside && canStay(mover.rng)) {
    transform.Rotation += mover.rng.nextFixed(-fixed::QUARTER_PI, fixed::QUARTER_PI);
    return mover.stay();
  }

  Fixed turn = mover.rng.nextFixed(-fixed::QUARTER_PI, fixed::QUARTER_PI);
  int distance = mover.rng.nextInt(9, 15);
  // The walk goes 9 to 14 units ahead, since nextInt excludes its upper bound, within 45 degrees
  // of the present heading.
  Vec2 target = transform.Position + rotate(Vec2::up(), transform.Rotation + turn) * distance;
  // A mover that is outside or must move may keep its random point if that lies in the next safe
  // area. Otherwise the point is replaced by one towards safety, give or take 0.25 radians.
  if (!isInside && !zone.IsInNextSafeArea(target))
    target =
        transform.Position +
        rotate(zone.ToSafeDirectionNormalized(transform.Position), mover.rng.nextFixed(-0.25_fp, 0.25_fp)) * distance;
  if (!mapData(f).IsValidPointInside(target)) {
    // Turns away from the map's border, so that the next attempt heads elsewhere: a turn of 20
    // degrees to one side becomes 60 degrees to the other.
    transform.Rotation -= 3 * turn;
    return mover.stay();
  }
  // Without a reachable point, the mover's own position becomes its target. AITimer is left alone,
  // so the next call can try again without a wait.
  if (!NavmeshHelperClass::ClampAndSetToMesh(f, mover.ground(), target)) {
    transform.Rotation -= turn;
    mover.targeting->AIMainTarget = transform.Position;
    return;
  }
  // The flag is cleared only once there is somewhere to go; the early returns above leave it set.
  mover.targeting->set(AiTargeting::NEED_MOVE, false);
  mover.goTo(target);
}

struct RandomTargetAction {
  void Update(Frame& f, EntityRef entity) const {
    // Draws 0, 1 or 2, so a mover inside the zone rests two times out of three.
    stroll(f, entity, [](RandomSession& rng) { return rng.nextInt(0, 3) != 0; });
  }
};
// Doesn't rest by choice, but still stops when the chosen point lies outside the map.
struct RandomTargetMoveAction {
  void Update(Frame& f, EntityRef entity) const {
    stroll(f, entity, [](RandomSession&) { return false; });
  }
};

struct InitAiTimerAction {
  void Update(Frame& f, EntityRef entity) const {
    if (auto* targeting = f.get<AiTargeting>(entity)) targeting->AITimer = 0;
  }
};
struct ResetFollowingAction {
  void Update(Frame& f, EntityRef entity) const {
    if (auto* targeting = f.get<AiTargeting>(entity)) targeting->AIToFollow = {};
  }
};
struct LogAction {
  std::string label;
  FIELDS(label)
  void Update(Frame& f, EntityRef entity) const {
    f.logInfo("#AI# log action {0} on {1} in frame {2}", label, entity, f.Number);
  }
};
}  // namespace

void addNpcTargets(Leaves& leaves) {
  leaves.add<PickTargetAction>("PickTargetAction");
  leaves.add<RepickTargetAction>("RepickTargetAction");
  leaves.add<RandomTargetAction>("RandomTargetAction");
  leaves.add<RandomTargetMoveAction>("RandomTargetMoveAction");
  leaves.add<InitAiTimerAction>("InitAiTimerAction");
  leaves.add<ResetFollowingAction>("ResetFollowingAction");
  leaves.add<LogAction>("LogAction");
}
