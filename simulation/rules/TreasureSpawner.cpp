/*
 * Runs two kinds of coin treasure, gifts that drop from the sky and spiders that come out of the
 * ground and run when hit. They are created without a body or a place, and Update places those
 * that have no hit points once their respawnFrame is reached, so first appearance and return share
 * one path. For spiders, lastHitFrame also times emerging, running and resting.
 */
#include "simulation/rules/TreasureSpawner.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/combat/FallingHelper.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
// Treasures keep at least 20 apart, as 400 is the square of that.
constexpr Fixed APART_SQR = 400, HIGHEST_TREASURE = 0.25_fp;
// Both are counted from lastHitFrame, so the rest itself lasts from second 3 to second 5.
constexpr int RUN_SECONDS = 3, REST_SECONDS = 5;

// Values of the battle effects, in the same order for both kinds of treasure.
enum Setting { COUNT, HIT_COINS, HIT_RATE, DIE_COINS, HP, RESPAWN, PANIC };

Fixed setting(const Frame& f, BattleEffect effect, Setting which) {
  return assetOf<BattleEffectsConfig>(f).value(effect, which);
}

const DynamicGameobjectDefinition& definitionOf(const Frame& f, bool runs) {
  return gameObject(
      f, runs ? "Resources/DB/GameItems/treasuremoving-defines" : "Resources/DB/GameItems/treasuregift-defines");
}

void create(Frame& f, BattleEffect effect) {
  bool runs = effect == BattleEffect::CoinSpider;
  EntityRef treasure = f.create();
  f.add<PooledAsset>(treasure, {runs ? PooledItem::CoinSpider : PooledItem::CoinGift});
  f.add<Transform2D>(treasure);
  f.add<TransformVertical>(treasure, {0, definitionOf(f, runs).height});
  // npcBoost is in thousandths: 200 hit points at 1500 become 300. The current hit points are
  // filled only when the treasure has been placed.
  f.add<LiveData>(treasure,
                  {.maxHP = uint16_t(setting(f, effect, HP).floor() * f.Config().npcBoost / 1000), .DestroyTimer = -1});
  // A frame in the past makes the treasure due at once. The current frame would not do, since
  // equality with it is part of the sign of a spider that has finished emerging.
  f.add<Treasure>(treasure, {.dieCoins = uint8_t(setting(f, effect, DIE_COINS).floor()),
                             .respawnIn = uint16_t(f.frames(setting(f, effect, RESPAWN))),
                             .respawnFrame = f.Number - 1});
  f.add<ShootableTreasure>(treasure, {.dropCoins = uint8_t(setting(f, effect, HIT_COINS).floor()),
                                      .itemType = CommonItemType::Coin,
                                      .dropRate = uint16_t(f.frames(setting(f, effect, HIT_RATE)))});
  // Update tells the kinds apart by MovingTreasure, so a gift must not have it.
  if (!runs) return;
  f.add<MovingTreasure>(treasure, {.panicDistance = setting(f, effect, PANIC)});
  const AgentConfig* agent = f.assets.find<AgentConfig>("Resources/DB/GameItems/treasureAgent");
  f.add<PathFinder>(treasure, {.config = agent ? agent->Id : AssetRef{}});
}

void createAll(Frame& f) {
  for (BattleEffect effect : {BattleEffect::CoinGift, BattleEffect::CoinSpider})
    for (int i = f.Config().IsBattleEffectActive(effect) ? setting(f, effect, COUNT).floor() : 0; i > 0; i--)
      create(f, effect);
}

// Finds a place on low ground with no other treasure near by.
std::optional<Vec2> findPlace(Frame& f, EntityRef treasure, bool runs, Fixed& ground) {
  Vec2 point = mapData(f).mapAreaDefinition.GetRandomPointInside(f.RNG(), &f.Global().mapData);
  auto place = mapData(f).GetMainNavmesh(f).closestPoint(point, 5, f.Global().NavMeshRegions);
  if (!place) return std::nullopt;
  // All other treasures count, whatever their hit points, at the position in their transform.
  for (auto [other, data, transform] : f.each<Treasure, Transform2D>())
    if (other != treasure && sqrDistance(transform.Position, *place) < APART_SQR) return std::nullopt;
  ground = mapData(f).GetHeightForPosition(*place, fixed::LARGEST, definitionOf(f, runs).shape.radius());
  // A failure needs no handling by the callers: the treasure stays due, and Update tries another
  // random point in the next frame.
  return ground > HIGHEST_TREASURE ? std::nullopt : place;
}

void addBody(Frame& f, EntityRef treasure, bool runs) {
  f.add<Collider2D>(treasure, {.shape = definitionOf(f, runs).shape, .layer = Layers::DEVICE});
  f.add<Body2D>(treasure, {.mass = 1000, .drag = 10});
}

void dropGift(Frame& f, EntityRef treasure, LiveData& live, Transform2D& transform, TransformVertical& vertical) {
  Fixed ground;
  auto place = findPlace(f, treasure, false, ground);
  // A gift comes from above, so a roof over the place rules it out.
  if (!place || !mapData(f).isOpenToSky(*place)) return;
  transform = {*place, f.RNG().nextFixed(0, fixed::TWO_PI)};
  vertical.Position = ground + 20;
  // This starts the fall; land then moves the gift in each frame until its speed is 0.
  f.add<FallData>(treasure).fallSpeed = 25;
  addBody(f, treasure, false);
  f.add<AvoidanceObstacle>(treasure, {.layer = Layers::OBSTACLE, .radius = definitionOf(f, false).shape.radius()});
  // Without hit points the gift would still be due and would be dropped anew in the next frame.
  live.hp = live.maxHP;
}

// The spider begins to come out of the ground, which takes a second.
void emerge(Frame& f, EntityRef treasure, Treasure& data, MovingTreasure& spider, Transform2D& transform,
            TransformVertical& vertical) {
  Fixed ground;
  auto place = findPlace(f, treasure, true, ground);
  if (!place) return;
  transform = {*place, f.RNG().nextFixed(0, fixed::TWO_PI)};
  vertical.Position = ground;
  spider.targetPosition = *place;
  // Setting both to the same frame marks the spider as emerging. Begun in frame 100 at 30 frames
  // per second, both are 130: until then it is not due, and in frame 130 Update finishes it. Its
  // hit points stay 0 meanwhile.
  spider.lastHitFrame = data.respawnFrame = f.Number + f.updateRate();
  f.raise(EventNPCSpawned{
      .entity = treasure, .position = *place, .h = ground, .enemyType = EntityTypes::CoinSpider, .variant = 0});
}

void finishEmerging(Frame& f, EntityRef treasure, LiveData& live, MovingTreasure& spider) {
  addBody(f, treasure, true);
  if (PathFinder* finder = f.get<PathFinder>(treasure)) {
    // Drops any path from an earlier life before the agents start to move the spider.
    finder->stop();
    f.add<SteeringAgent>(treasure);
    f.add<AvoidanceAgent>(treasure);
  }
  live.hp = live.maxHP;
  // Half of the minimum, so that subtracting it from the frame number does not overflow.
  spider.lastHitFrame = INT32_MIN / 2;  // long ago: the spider wanders off at once, without a rest
}

void headFor(Frame& f, EntityRef treasure, MovingTreasure& spider, Vec2 target, Fixed speed) {
  spider.targetPosition = target;
  if (PathFinder* finder = f.get<PathFinder>(treasure)) finder->setTarget(f, target, mapData(f).GetMainNavmesh(f));
  if (SteeringAgent* steering = f.get<SteeringAgent>(treasure)) steering->maxSpeed = speed;
}

void wander(Frame& f, EntityRef treasure, MovingTreasure& spider) {
  int32_t sinceHit = f.Number - spider.lastHitFrame;
  PathFinder* finder = f.get<PathFinder>(treasure);
  // The test for equality stops the spider once, in the frame in which its run ends.
  if (sinceHit == RUN_SECONDS * f.updateRate() && finder) finder->stop();
  Vec2 point;
  // The order matters: a random point is drawn only when the rest is over.
  if (sinceHit <= REST_SECONDS * f.updateRate() || !mapData(f).GetRandomPointOnMainNavmesh(f, point)) return;
  // A frame up to three seconds ahead makes walks differ in length. At 30 frames per second, a
  // draw of 40 lets the spider walk for up to 130 frames and pick its next point after 190.
  spider.lastHitFrame = f.Number + f.RNG().nextInt(0, RUN_SECONDS * f.updateRate());
  // The same setting gives the distance and the speed of a flight: with 8, the spider flees at 8
  // and strolls at 2.
  headFor(f, treasure, spider, point, setting(f, BattleEffect::CoinSpider, PANIC) / 4);
}

void land(Frame& f, EntityRef treasure, const Transform2D& transform, TransformVertical& vertical) {
  FallData* fall = f.get<FallData>(treasure);
  // Only a falling gift has FallData, so spiders and landed gifts leave here.
  if (!fall) return;
  FallingHelper::FallUpdate(f, treasure, transform, vertical, *fall, definitionOf(f, false).shape.radius());
  if (fall->fallSpeed != 0) return;
  // Removing the component ends the fall and ensures that the landing is reported only once.
  f.remove<FallData>(treasure);
  f.raise(EventTreasureLanded{treasure, transform.Position, vertical.Position});
}
}  // namespace

void TreasureSpawner::OnInit(Frame& f) {
  createAll(f);
  bool any = f.Config().IsBattleEffectActive(BattleEffect::CoinGift) ||
             f.Config().IsBattleEffectActive(BattleEffect::CoinSpider);
  // With neither effect active nothing was created above, so the updates can be switched off.
  if (!any) f.SystemDisable<TreasureSpawner>();
}

// Between rounds, all that has hit points is destroyed. So the treasures are made anew.
void TreasureSpawner::OnPrepareNextRound(Frame& f) { createAll(f); }

void TreasureSpawner::Update(Frame& f) {
  for (auto [entity, treasure, live, transform, vertical] :
       f.each<Treasure, LiveData, Transform2D, TransformVertical>()) {
    MovingTreasure* spider = f.get<MovingTreasure>(entity);
    bool due = live.hp == 0 && treasure.respawnFrame <= f.Number;
    // The order of the cases matters. A spider that finishes emerging is due as well, so that case
    // must be tested before emerge, which would start the second over again.
    if (!spider && due) dropGift(f, entity, live, transform, vertical);
    else if (spider && due && treasure.respawnFrame == f.Number && spider->lastHitFrame == treasure.respawnFrame)
      finishEmerging(f, entity, live, *spider);
    else if (spider && due) emerge(f, entity, treasure, *spider, transform, vertical);
    else if (spider && live.hp > 0) wander(f, entity, *spider);
    land(f, entity, transform, vertical);
  }
}

void TreasureSpawner::OnTreasureHit(Frame& f, EntityRef treasure, Vec2 direction) {
  MovingTreasure* spider = f.get<MovingTreasure>(treasure);
  const Transform2D* transform = f.get<Transform2D>(treasure);
  if (!spider || !transform) return;
  // Restarts the clock that wander reads: the spider runs for three seconds, then rests until the
  // fifth.
  spider->lastHitFrame = f.Number;
  // From (2, 3), a direction of (1, 0) and a panic distance of 8 lead to (10, 3). That point may
  // be off the navmesh, so the nearest point on it is looked up for the path.
  Vec2 target = transform->Position + direction * spider->panicDistance;
  auto place = mapData(f).GetMainNavmesh(f).closestPoint(target, spider->panicDistance, f.Global().NavMeshRegions);
  if (place) headFor(f, treasure, *spider, *place, setting(f, BattleEffect::CoinSpider, PANIC));
  else f.logVerified("#GIFT# failed to find final position for {0}: should be {1}", treasure, target);
  spider->targetPosition = target;
}
