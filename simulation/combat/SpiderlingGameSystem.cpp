/*
 * Runs the spiderlings, small summons that walk to an enemy and blow up. CreateSpiderling builds
 * the entity from the common parts in Summons and stores the boosted damage, the first active
 * frame and the behaviour agent in its Spiderling component. Update then lets each living one
 * fall, waits for its start frame, moves it through its behaviour and looks for enemies close by.
 * The first one found sets off the explosion, which leaves a dead entity behind until its
 * DestroyTimer runs out.
 */
#include "simulation/combat/SpiderlingGameSystem.h"

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/FallingHelper.h"
#include "simulation/combat/Summons.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Behaviour.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"

namespace {
bool meetsEnemy(Frame& f, const Transform2D& transform, const TransformVertical& vertical, PlayerRef owner) {
  // The search covers half a unit above and below the spiderling's own height, so an enemy on a
  // roof or a ledge overhead doesn't set it off.
  Band reach{vertical.Position - 0.5_fp, vertical.Position + 0.5_fp};
  for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(f.Config().spiderlingExplodeRange), transform.Position, 0,
                                              EngineLayers::PlayerAndEnemyMask, HIT_MOVING, reach)) {
    const LiveData* live = f.get<LiveData>(hit.entity);
    if (live && live->hp > 0 && CompareHelpers::IsShootableEnemy(f, live->myOwner, owner)) return true;
  }
  return false;
}

void explode(Frame& f, EntityRef entity, LiveData& live, uint16_t damage, const Transform2D& transform,
             const TransformVertical& vertical) {
  // Zero hp makes Update skip the entity from now on, so it can't explode a second time in the
  // frames before it is destroyed.
  live.hp = 0;
  live.DestroyTimer = f.In(3);
  const PlayerAbilityItem* summoned = f.get<PlayerAbilityItem>(entity);
  if (PlayerAbilityManager* manager = summoned ? f.get<PlayerAbilityManager>(summoned->owner) : nullptr)
    manager->ReportEntityDestroyed(f);
  // Without a collider the entity also drops out of the query in Update. Owner and position are
  // still needed below, so LiveData and the transforms stay.
  f.remove<Body2D>(entity);
  f.remove<Collider2D>(entity);
  DamageDealer::Explode(f, {.position = transform.Position,
                            .h = vertical.Position,
                            .radius = f.SimulationConfig().baseExplosionRadius,
                            .damage = damage,
                            .source = live.myOwner,
                            .sourceEntity = entity,
                            .ownerEntity = entity});
  Summons::tellEnd(f, entity, EntityTypes::Spiderling, transform.Position, vertical.Position);
}
}  // namespace

EntityRef SpiderlingGameSystem::CreateSpiderling(Frame& f, const Hero& hero, const NewSpiderling& spiderling) {
  const DynamicGameobjectDefinition& definition = gameObject(f, "Resources/DB/GameItems/spiderling-physic");
  auto at = Summons::near(f, hero, rotate(Vec2::up(), spiderling.rotation) * 2, spiderling.rotation,
                          definition.shape.radius());
  EntityRef entity = Summons::create(f, at, definition, PooledItem::Spiderling, Layers::SMALL_NPC, 5);
  // Whole frames, rounded down: at 30 updates a second, 500 ms give 15 frames. The delay is added
  // to the end of life as well as to the start, so waiting doesn't shorten the hunt.
  int32_t delay = f.updateRate() * spiderling.startDelayms / 1000;
  f.add<LiveData>(entity, {.hp = spiderling.hp,
                           .maxHP = spiderling.hp,
                           .DestroyTimer = spiderling.dieFrame + delay,
                           .myOwner = hero.owner});
  if (spiderling.isGadget) f.add<GadgetIngameItem>(entity, {GadgetType::Spiderling, spiderling.quality});
  f.add<FriendlyNoBlock>(entity);
  Summons::addMover(f, entity, hero.rng, spiderling.speed, "Resources/DB/GameItems/spiderlingAgent");
  f.need<AiTargeting>(entity).set(AiTargeting::NEED_MOVE, true);
  // The boost is worked out once, here. What changes for the hero later has no effect on a
  // spiderling that already runs.
  uint16_t damage =
      f.ApplyDamageBoost(spiderling.damage, DamageType::Explosion, EntityTypes::Spiderling, hero.player, hero.owner,
                         spiderling.isGadget ? DamageSourceType::Gadget : DamageSourceType::Other);
  f.add<Spiderling>(entity,
                    {.damage = damage, .startFrame = f.Number + delay, .agent = Behaviour::start(f, "spiderling")});
  return entity;
}

void SpiderlingGameSystem::Update(Frame& f) {
  for (auto [entity, spiderling, fall, transform, vertical, live, collider] :
       f.each<Spiderling, FallData, Transform2D, TransformVertical, LiveData, Collider2D>()) {
    if (live.hp == 0) continue;
    // Falling comes before the check of the start frame, so that a spiderling can land while it
    // still waits.
    FallingHelper::FallUpdate(f, entity, transform, vertical, fall, collider.shape.radius());
    if (f.Number < spiderling.startFrame) continue;
    Behaviour::update(f, entity, spiderling.agent);
    if (meetsEnemy(f, transform, vertical, live.myOwner))
      explode(f, entity, live, spiderling.damage, transform, vertical);
  }
}
