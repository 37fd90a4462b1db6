/*
 * Carries out, frame by frame, what placed ability entities do: poles heal, taunt stations draw
 * enemies, turrets fall, used-up traps go away and domes follow, sink and give health or armour.
 * Repeated effects share one pattern, in which a component stores the frame of its next pulse, and
 * the pulse fires when that equals the current frame and moves the number on. A skipped frame
 * would thus silence a pulse for good, so Update has to run in every frame. Healing ends in
 * HealLives and armour in AddKevlar, after a check of distance and life.
 */
#include "simulation/combat/AbilityEntitySystem.h"

#include "simulation/combat/Areas.h"
#include "simulation/combat/FallingHelper.h"
#include "simulation/combat/GadgetConfig.h"
#include "simulation/combat/Healing.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/Summons.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
void updateHealingPoles(Frame& f) {
  for (auto [entity, pole, transform, vertical, gadget, live] :
       f.each<HealingPole, Transform2D, TransformVertical, GadgetIngameItem, LiveData>()) {
    if (live.hp == 0 || pole.healOnFrame != f.Number) continue;
    // Counts on from the frame just reached. The minimum of 1 keeps the next pulse in the future;
    // an interval of 0 would leave it on this frame, which never comes again.
    pole.healOnFrame += std::max(Summons::roundedUp(f, f.Config().healingPoleHealEvery), 1);
    auto heal = uint16_t(withQuality(pole.healHpBase, gadget.quality));
    for (const PlayerHolder& holder : f.players())
      if (CompareHelpers::IsInSameTeam(f, live.myOwner, holder.player))
        AbilityEntitySystem::CheckDistanceAndHeal(f, pole.radius, transform, vertical, heal, 0, holder.character,
                                                  HealType::HealingPole);
  }
}

bool canBeTaunted(const Frame& f, EntityRef entity) {
  return f.has<PlayerCharacter>(entity) || f.has<SimpleNPC>(entity) || f.has<Drone>(entity) || f.has<Zombie>(entity) ||
         f.has<Spiderling>(entity) || f.has<Turret>(entity) || f.has<HeroBoss>(entity);
}

// There are two separate effects: AiTargeting makes the entity walk to the station, AimData makes
// it aim there. Simple NPCs and hero bosses are not steered, and zombies are steered but do not
// have their aim turned.
void taunt(Frame& f, EntityRef entity, EntityRef station, Vec2 position) {
  AiTargeting* targeting = f.get<AiTargeting>(entity);
  if (targeting && !f.has<SimpleNPC>(entity) && !f.has<HeroBoss>(entity)) {
    targeting->AIToFollow = station;
    targeting->AIMainTarget = position;
  }
  AimData* aim = f.get<AimData>(entity);
  const Transform2D* transform = f.get<Transform2D>(entity);
  if (!aim || !transform || f.has<Zombie>(entity)) return;
  aim->aimed = station;
  aim->aimDirection = (position - transform->Position).normalized();
}

void updateTauntStations(Frame& f) {
  // The slowdown is renewed in each frame spent inside the circle, so a length of 2 frames bridges
  // the gap to the next update and ends soon after the entity leaves or the station is gone.
  constexpr int32_t SLOW_FRAMES = 2;
  for (auto [entity, pole, transform, vertical, live] :
       f.each<TauntStationPole, Transform2D, TransformVertical, LiveData>()) {
    if (live.hp == 0) continue;
    const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(live.myOwner);
    uint8_t slow = player ? assetOf<HeroConfigs>(f).GetHeroConfig(*player).tauntSlowsBy(player->perks) : uint8_t(0);
    for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(pole.radius), transform.Position, 0,
                                                EngineLayers::DestroyableMask, HIT_MOVING, Band::of(vertical))) {
      const LiveData* other = f.get<LiveData>(hit.entity);
      // The search can return the station itself as well as things without life data, so both are
      // dropped before the team checks, which read the other's owner.
      if (hit.entity == entity || !other || !canBeTaunted(f, hit.entity) ||
          CompareHelpers::IsInSameTeam(f, live.myOwner, other->myOwner) ||
          !CompareHelpers::CanAimTarget(f, live.myOwner, other->myOwner))
        continue;
      if (slow > 0) SlowDown::AddSlowDown(f, hit.entity, slow, SLOW_FRAMES, entity);
      taunt(f, hit.entity, entity, transform.Position);
    }
  }
}

void removeSpentTraps(Frame& f) {
  for (auto [entity, trap, gadget] : f.each<Trap, GadgetIngameItem>()) {
    // A trap with no hits left stays until two frames after onFrame: with onFrame 100 it goes in
    // frame 102 at the earliest.
    if (trap.remainingHits != 0 || f.Number < trap.onFrame + 2) continue;
    // The parts go first, since the list of them is in the trap's own component and is lost with
    // it. The gadget type is likewise read for the signal before the trap is destroyed.
    for (EntityRef part : trap.childTraps) f.destroy(part);
    f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, gadget.gadgetType);
    f.destroy(entity);
  }
}

Vec2 ComputeNewFollowPos(const Frame& f, const FollowTarget& follow, Vec2 position) {
  const Transform2D* target = f.get<Transform2D>(follow.toFollow);
  if (!target) return position;
  Fixed away = distance(target->Position, position);
  // Moves by speed times frame time: 4 away, with speed 3 and a frame of 0.1 seconds, it comes 0.3
  // closer. Within 0.5 it stays put, which also keeps the division away from zero.
  return away > 0.5_fp ? position + (target->Position - position) / away * (follow.speed * f.DeltaTime()) : position;
}

// The next height of something that sinks slowly until it floats `offset` above the ground.
Fixed SlowFallDown(const Frame& f, Vec2 position, Fixed h, Fixed offset) {
  // Works with the lower end, h - offset, and adds the offset again at the end. With h 5, offset
  // 1, ground 0, fallSpeedUp 9 and a frame of 0.1 seconds, the lower end goes from 4 to 3.7 and
  // the result is 4.7. Ground that is level with the lower end or above it leaves the height
  // alone, so nothing is lifted.
  Fixed ground = mapData(f).GetHeightForPosition(position, h - offset, 0);
  if (ground >= h - offset) return h;
  return fixed::max(ground, h - offset - f.SimulationConfig().fallSpeedUp * f.DeltaTime() * Fixed::ratio(1, 3)) +
         offset;
}

// Reading the power also uses up the pulse: a second call for the same entity in one frame returns
// 0. Pulses are a tenth of a second apart, and at least one frame, as the whole-number division
// gives 0 below 10 updates a second.
template <class Area> uint16_t powerNow(Frame& f, EntityRef entity) {
  Area* area = f.get<Area>(entity);
  if (!area || area->healOnFrame != f.Number) return 0;
  area->healOnFrame += std::max(f.updateRate() / 10, 1);
  return area->power;
}

void HealOrKevlarInSphere(Frame& f, const ShieldSphere& sphere, uint16_t heal, uint16_t kevlar,
                          const PlayerHolder& holder) {
  const LiveData* live = f.get<LiveData>(holder.character);
  const Transform2D* transform = f.get<Transform2D>(holder.character);
  const TransformVertical* vertical = f.get<TransformVertical>(holder.character);
  if (!live || live->hp == 0 || !transform || !vertical) return;
  Fixed up = vertical->Middle() - sphere.hPos;
  // Measured from the middle of the body and including height, as for the damage boosts of domes;
  // exactly on the rim counts as outside.
  if (sqrDistance(transform->Position, sphere.position) + up * up >= f.Config().abilityShieldSphereRadiusSqr()) return;
  Heal gift{.who = holder.character,
            .amount = f.ApplyHealBoost(heal, nullptr, holder.player),
            .source = HealType::PerkSphereShield,
            .origin = holder.player,
            .spot = {transform->Position, sphere.hPos},
            .isContinuous = true};
  if (heal > 0) {
    HealLives(f, gift);
    gift.spot.position.y -= 1;  // armour's number shows below that of health
  }
  // The same record is reused with the plain kevlar amount, because the heal boost applies to
  // health alone.
  gift.amount = kevlar;
  if (kevlar > 0) AddKevlar(f, gift);
}

void updateSpheres(Frame& f) {
  for (auto [entity, sphere] : f.each<ShieldSphere>()) {
    if (const FollowTarget* follow = f.get<FollowTarget>(entity))
      sphere.position = ComputeNewFollowPos(f, *follow, sphere.position);
    // The dome is moved and lowered before anyone is healed, so the distance check uses its place
    // in this frame.
    sphere.hPos = SlowFallDown(f, sphere.position, sphere.hPos, sphere.toGround);
    const AbilityEntitySystem::Care care = AbilityEntitySystem::careNow(f, entity);
    if (!care) continue;
    for (const PlayerHolder& holder : f.players())
      if (CompareHelpers::IsInSameTeam(f, sphere.owner, holder.player))
        HealOrKevlarInSphere(f, sphere, care.heal, care.kevlar, holder);
  }
}
}  // namespace

// Takes both pulses at once, so call it once per entity and frame and pass the result around. An
// entity without one of the areas gets 0 for that part.
AbilityEntitySystem::Care AbilityEntitySystem::careNow(Frame& f, EntityRef entity) {
  return {powerNow<HealingArea>(f, entity), powerNow<AddKevlarArea>(f, entity)};
}

void AbilityEntitySystem::Update(Frame& f) {
  updateHealingPoles(f);
  updateTauntStations(f);
  for (auto [entity, turret, transform, vertical, fall, collider] :
       f.each<Turret, Transform2D, TransformVertical, FallData, Collider2D>())
    FallingHelper::FallUpdate(f, entity, transform, vertical, fall, collider.shape.radius());
  removeSpentTraps(f);
  updateSpheres(f);
  for (auto [entity, path, live] : f.each<DamagePathSpawner, LiveData>()) DamagePath::DoUpdate(f, entity);
}

void AbilityEntitySystem::CheckDistanceAndHeal(Frame& f, Fixed radius, const Transform2D& transform,
                                               const TransformVertical& vertical, uint16_t baseLives,
                                               uint16_t baseKevlar, EntityRef target, HealType healType) {
  const LiveData* live = f.get<LiveData>(target);
  const Transform2D* place = f.get<Transform2D>(target);
  const TransformVertical* height = f.get<TransformVertical>(target);
  // Height and flat distance are tested apart, so the reach is a cylinder: up to 2 above or below,
  // and up to and including the radius to the side. The domes use a ball instead.
  if (!live || live->hp == 0 || !place || !height || fixed::abs(height->Position - vertical.Position) > 2 ||
      distance(place->Position, transform.Position) > radius)
    return;
  Heal heal{.who = target,
            .amount = f.ApplyHealBoost(baseLives, nullptr, live->myOwner),
            .source = healType,
            .origin = live->myOwner,
            .spot = {place->Position, height->Middle()},
            .isContinuous = true};
  if (baseLives > 0) HealLives(f, heal);
  heal.amount = baseKevlar;
  if (baseKevlar > 0) AddKevlar(f, heal);
}

// When a hero dies, his hiding clouds and shield domes disappear two seconds later at the latest.
void AbilityEntitySystem::OnPlayerCharacterDie(Frame& f, EntityRef, LiveData* liveData, Vec2, Place, int, PlayerRef) {
  if (f.Global().gameEnded) return;
  auto shorten = [&](PlayerRef owner, LimitedLiveObject& limited) {
    // Taking the minimum can only bring the end nearer: a cloud with 5 seconds left is cut to 2,
    // and one with 1 second left keeps it.
    if (owner == liveData->myOwner) limited.dieFrame = std::min(limited.dieFrame, f.In(2));
  };
  for (auto [entity, cloud, limited] : f.each<HideingCloud, LimitedLiveObject>()) shorten(cloud.owner, limited);
  for (auto [entity, sphere, limited] : f.each<ShieldSphere, LimitedLiveObject>()) shorten(sphere.owner, limited);
}
