/*
 * Runs the life of bonus crates, from waiting through falling to being opened. Update() handles
 * one big crate per call and creates a new one when none exists; its toFallTimer, hp and
 * DestroyTimer together tell which stage it is in. place() finds a spot and gives it hp, fall()
 * brings it to the ground, and updateOpening() then watches who stands beside it. Small crates go
 * straight to that last step. open() sets hp to 0 and starts DestroyTimer, which keeps a crate
 * from being placed or opened again.
 */
#include "simulation/rules/CrateSystem.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/field/PlayZone.h"
#include "simulation/field/ProximityHelper.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
// A spot with ground above HIGHEST_GROUND is refused, and RETRY_SECONDS is the pause before the
// next try. START_HEIGHT holds only until place() sets the crate PLACED_ABOVE its ground.
constexpr Fixed START_HEIGHT = 30, PLACED_ABOVE = 2, HIGHEST_GROUND = 0.5_fp, RETRY_SECONDS = 2;
constexpr Fixed BIG_REACH = 3, SMALL_REACH = 2;

const DynamicGameobjectDefinition& crateDefinition(const Frame& f) {
  return gameObject(f, "Resources/DB/GameItems/crate-defines");
}

// Creates a crate that only waits. The wait shrinks as the map progresses: with a maximum of 60, a
// minimum of 20 and progress 0.5 it is 40. The battle effect may shorten it further, but never
// below 1. hp isn't set here, since updateBigCrate() takes 0 hp with a negative DestroyTimer to
// mean that the crate has no place yet.
void CreateCrate(Frame& f) {
  const RuntimeConfig& config = f.Config();
  Fixed wait =
      fixed::lerp(config.crateSpawnIntervalMax, config.crateSpawnIntervalMin, PlayZone(f).GetMapTotalProgress());
  if (config.IsBattleEffectActive(BattleEffect::AirdropOfften))
    wait -= assetOf<BattleEffectsConfig>(f).value(BattleEffect::AirdropOfften);
  EntityRef crate = f.create();
  f.add<BonusCrate>(crate, {.toFallTimer = fixed::max(wait, 1)});
  f.add<Transform2D>(crate);
  f.add<TransformVertical>(crate, {START_HEIGHT, crateDefinition(f).height});
  f.add<PooledAsset>(crate, {PooledItem::BonusCrate});
  // npcBoost is in thousandths: 1500 with a crateHp of 200 gives 300.
  f.add<LiveData>(crate, {.maxHP = uint16_t(config.npcBoost * config.crateHp / 1000), .DestroyTimer = -1});
  f.add<OffAreaDamager>(crate);
}

// Holds references to one entity's components, so writes through it change the entity itself.
struct Crate {
  EntityRef entity;
  LiveData& live;
  Transform2D& transform;
  TransformVertical& vertical;
};

// Tries one point per call. It changes the crate only after every check has passed, so on false
// the caller can simply retry later.
bool place(Frame& f, const Crate& crate) {
  Vec2 point;
  if (!PlayZone(f).SafeSpawnPoint(point) || !mapData(f).isOpenToSky(point)) return false;
  Fixed ground = mapData(f).GetHeightForPosition(point, 100, crateDefinition(f).shape.radius());
  if (ground > HIGHEST_GROUND || ProximityHelper::CheckIfSomethingIsNear(f, point) ||
      ProximityHelper::CheckIfPlayerIsNear(f, point))
    return false;
  crate.transform = {point, 0};
  crate.vertical.Position = ground + PLACED_ABOVE;
  // Marks the crate as placed; without hp it would be placed again on the next update.
  crate.live.hp = crate.live.maxHP;
  f.raise(EventCrateSpawnedEvent{point, crate.entity});
  return true;
}

// Lets the crate fall. True once it lies on the ground.
bool fall(Frame& f, const Crate& crate, Fixed& ySpeed) {
  const Shape2D& shape = crateDefinition(f).shape;
  Fixed ground = mapData(f).GetHeightForPosition(crate.transform.Position, crate.vertical.Position, shape.radius());
  // A landed crate leaves here on each later call, so its collider and obstacle are added just
  // once.
  if (crate.vertical.Position <= ground) return true;
  crate.vertical.Position += ySpeed * f.DeltaTime();
  ySpeed -= f.SimulationConfig().fallSpeedUp * f.DeltaTime();
  if (crate.vertical.Position > ground) return false;
  // A step may go below the ground: from 0.3 at speed -12, a step of 0.05 seconds ends at -0.3.
  // Setting the exact ground height makes the check above hold next time.
  crate.vertical.Position = ground;
  f.add<Collider2D>(crate.entity, {.shape = shape, .layer = Layers::OBSTACLE});
  f.add<AvoidanceObstacle>(crate.entity, {.layer = Layers::OBSTACLE, .radius = shape.radius()});
  return true;
}

// Called when somebody has stayed long enough. The opener must have Transform2D and LiveData. The
// signal gets a null bot when the opener has no valid owner. EventKilled is raised as well, with
// NOT_KILLED as its source to tell this from a real kill.
template <class Signal> void open(Frame& f, const Crate& crate, EntityRef opener, EntityTypes type, Signal&& signal) {
  crate.live.hp = 0;
  crate.live.DestroyTimer = f.In(3);
  f.remove<Collider2D>(crate.entity);
  Vec2 direction = (crate.transform.Position - f.need<Transform2D>(opener).Position).normalized();
  PlayerRef owner = f.need<LiveData>(opener).myOwner;
  signal(direction, owner.valid() ? f.get<PlayerBot>(f.Global().playerHolders[owner].bot) : nullptr,
         Place{&crate.transform, &crate.vertical}, owner);
  f.raise(EventKilled{
      .killDirection = direction,
      .hitPosition = crate.transform.Position,
      .hitH = crate.vertical.Position,
      .toKill = crate.entity,
      .killedType = type,
      .killedEntityData = 0,
      .damageData = {
          .damageCategory = DamageType::OffArea, .sourceTypeCode = sourceCode::NOT_KILLED, .origin = owner}});
}

// Whoever came first opens the crate, unless he leaves or dies. `box` is the crate's own component.
template <class Box, class Signal> void updateOpening(Frame& f, const Crate& crate, Box& box, Fixed reach,
                                                      Fixed seconds, EntityTypes type, Signal&& signal) {
  auto near = f.Physics().overlap(Shape2D::circle(reach), crate.transform.Position, 0, EngineLayers::PlayerMask,
                                  HIT_KINEMATICS | HIT_DYNAMICS, Band::of(crate.vertical));
  auto isAlive = [&](EntityRef entity) {
    const LiveData* live = f.get<LiveData>(entity);
    return live && live->hp > 0;
  };
  bool stays =
      std::any_of(near.begin(), near.end(), [&](const Hit2D& hit) { return hit.entity == box.takeingPlayer; }) &&
      isAlive(box.takeingPlayer);
  if (stays) {
    // Seconds are compared as frames: 3 seconds at 60 updates per second need 180 frames. While he
    // stays, nobody else can take over.
    if (f.Number - box.startTakeFrame >= seconds * f.updateRate()) open(f, crate, box.takeingPlayer, type, signal);
    return;
  }
  // Leaving discards the time already spent, so someone who comes back starts from zero.
  box.takeingPlayer = {};
  for (const Hit2D& hit : near) {  // of several who come at once, the last one in this list opens it
    const TransformVertical* vertical = f.get<TransformVertical>(hit.entity);
    if (!f.has<PlayerCharacter>(hit.entity) || !isAlive(hit.entity) || !vertical ||
        !Band::of(*vertical).overlaps(Band::of(crate.vertical)))
      continue;
    box.takeingPlayer = hit.entity;
    box.startTakeFrame = f.Number;
  }
}

void updateBigCrate(Frame& f) {
  const RuntimeConfig& config = f.Config();
  // With these settings an existing big crate is frozen too, not just the creation of new ones.
  if (config.IsBattleEffectActive(BattleEffect::NoAirdrop) || config.bigCrateItems < 0 ||
      config.crateSpawnIntervalMin <= 0 || config.crateSpawnIntervalMax <= 0)
    return;
  bool any = false;
  for (auto [entity, box, live, transform, vertical] : f.each<BonusCrate, LiveData, Transform2D, TransformVertical>()) {
    // Ends the loop at a second crate, so only the first is updated.
    if (std::exchange(any, true)) break;
    Crate crate{entity, live, transform, vertical};
    box.toFallTimer -= f.DeltaTime();
    if (box.toFallTimer > 0) break;
    // A failed try sets the timer back to 2 seconds, so the check below also stops this update.
    if (live.hp == 0 && live.DestroyTimer < 0 && !place(f, crate)) box.toFallTimer = RETRY_SECONDS;
    // The timer runs on below zero to measure the pause after placing. With a cratePrepareTimer of
    // 3, a crate placed at about 0 starts to fall once the timer is below -3.
    if (box.toFallTimer >= -config.cratePrepareTimer || live.hp == 0 || !fall(f, crate, box.ySpeed)) break;
    updateOpening(f, crate, box, BIG_REACH, config.crateOpenDuration, EntityTypes::BonusCrate,
                  [&](auto... about) { f.signal(&ISignalOnCrateDie::OnCrateDie, &box, about...); });
  }
  // An opened crate still counts while its entity exists, so the next wait starts only after it is
  // gone.
  if (!any) CreateCrate(f);
}
}  // namespace

void CrateSystem::Update(Frame& f) {
  updateBigCrate(f);
  for (auto [entity, box, live, transform, vertical] : f.each<SmallCrate, LiveData, Transform2D, TransformVertical>()) {
    // An opened crate has 0 hp and must not be opened a second time.
    if (live.hp == 0) continue;
    updateOpening(f, {entity, live, transform, vertical}, box, SMALL_REACH, f.Config().smallCrateOpenDuration,
                  EntityTypes::SmallCrate,
                  [&](auto... about) { f.signal(&ISignalOnSmallCrateDie::OnSmallCrateDie, &box, about...); });
  }
}

void CrateSystem::OnCleanLastRound(Frame& f) {
  for (auto [entity, crate] : f.each<BonusCrate>()) f.destroy(entity);
  for (auto [entity, crate] : f.each<SmallCrate>()) f.destroy(entity);
}
