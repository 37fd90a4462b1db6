/*
 * Turns what an action wants into writes to an entity's components: a goal goes to AiTargeting and
 * the path finder together, a speed to the steering agent, a facing to the transform. The
 * constructor looks the components up once and keeps plain pointers, which the methods mostly use
 * without a check, so callers test the Mover before they use it. Steering isn't part of that test
 * and is checked where it is needed.
 */
#include "simulation/ai/Mover.h"

#include "simulation/ai/NavmeshHelperClass.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WeaponComponents.h"

Mover::Mover(Frame& f, EntityRef entity)
    : f(f),
      entity(entity),
      targeting(f.get<AiTargeting>(entity)),
      transform(f.get<Transform2D>(entity)),
      vertical(f.get<TransformVertical>(entity)),
      finder(f.get<PathFinder>(entity)),
      steering(f.get<SteeringAgent>(entity)),
      rng(f.RNG(entity)) {}

PlayerRef Mover::owner() const {
  auto* live = f.get<LiveData>(entity);
  return live ? live->myOwner : PlayerRef();
}

bool Mover::isAt(Vec2 point, Fixed speed) const {
  Fixed step = speed * f.DeltaTime();
  return sqrDistanceTo(point) <= step * step;
}

const NavMesh& Mover::ground() const { return mapData(f).GetNavmesh(f, transform->Position, vertical->Position); }

void Mover::goTo(Vec2 point) {
  // FinishMovement reports true as long as this flag is set, so a new goal has to clear it.
  targeting->set(AiTargeting::MOVE_ENDED, false);
  targeting->AIMainTarget = point;
  finder->setTarget(f, point, ground());
}

void Mover::goAnywhere() {
  Vec2 point;
  // The point comes from the main mesh, then moves to the mesh for the mover's own height. If
  // either step fails, the old goal stays and the much shorter timer brings the next try sooner.
  bool found =
      mapData(f).GetRandomPointOnMainNavmesh(f, point) && NavmeshHelperClass::ClampAndSetToMesh(f, ground(), point);
  if (found) goTo(point);
  targeting->AITimer = found ? rng.nextFixed(0.75_fp, Fixed(1)) : rng.nextFixed(0.05_fp, 0.1_fp);
}

void Mover::stay() {
  targeting->AIMainTarget = transform->Position;
  finder->stop();
}

void Mover::endMove() {
  if (auto* body = f.get<Body2D>(entity)) body->velocity = {};
  stay();
  targeting->set(AiTargeting::MOVE_ENDED, true);
  // Without movement, leftover steering velocity can't turn the body.
  face(false);
}

void Mover::loseInterest() {
  targeting->AITimer = 0;
  targeting->AIToFollow = {};
  targeting->set(AiTargeting::MOVE_ENDED, true);
  finder->stop();
}

void Mover::setSpeed(Fixed speed) {
  if (!steering) return;
  // The count is a percentage: at 30, a speed of 4 becomes 4 * (1 - 0.3) = 2.8.
  int slowed = SlowDown::UpdateAndCount(f, entity, f.Config().maxSlowDown);
  steering->maxSpeed = slowed ? speed * (1 - Fixed::ratio(slowed, 100)) : speed;
}

bool Mover::isTakingAim(const Frame& f, EntityRef entity) {
  auto* mortar = f.get<MortarAimer>(entity);
  // AimToTargetFrames is compared with the current frame number, so it is the frame at which
  // aiming ends, not a duration.
  return mortar && Fixed(f.Number) < mortar->AimToTargetFrames;
}

void Mover::face(bool inMovement) {
  constexpr Fixed SLOWEST = 0.05_fp;  // the square of the lowest speed at which the character looks where it moves
  auto lookTo = [this](Vec2 direction) { transform->Rotation = signedAngle(Vec2::up(), direction); };
  auto* shooter = f.get<Shooter>(entity);
  auto* aim = f.get<AimData>(entity);
  auto* manager = f.get<PlayerAbilityManager>(entity);
  // The order sets the priority: shooting, then an active HammerTime, then a grenade's target, and
  // walking last. A zero aim direction falls through, as it gives no angle.
  if (shooter && aim && shooter->shooting()) return lookTo(aim->aimDirection);
  if (manager && aim && manager->HaveActive(PlayerAbility::HammerTime) && aim->aimDirection != Vec2())
    return lookTo(aim->aimDirection);

  if (isTakingAim())
    if (auto* body = f.get<Body2D>(entity)) body->velocity = {};
  auto* grenadier = f.get<GrenadeAimer>(entity);
  auto* mortar = f.get<MortarAimer>(entity);
  // The mortar's target counts only if there is no GrenadeAimer, even when the grenadier has no
  // target.
  EntityRef aimed = grenadier ? grenadier->grenadeAimed : mortar ? mortar->grenadeAimed : EntityRef();
  if (auto* target = positionOf(f, aimed)) return lookTo(*target - transform->Position);
  if (inMovement && steering && steering->velocity.sqrLength() >= SLOWEST) lookTo(steering->velocity);
}

const Vec2* positionOf(const Frame& f, EntityRef entity) {
  auto* transform = f.get<Transform2D>(entity);
  return transform ? &transform->Position : nullptr;
}

EntityRef ownerCharacter(const Frame& f, EntityRef entity) {
  auto* live = f.get<LiveData>(entity);
  // The owner is checked first because it is the index into playerHolders.
  return live && live->myOwner.valid() ? f.Global().playerHolders[live->myOwner].character : EntityRef();
}
