/*
 * Creates the solid and the triggering objects of the map from its data, once at the start of the
 * match and again for each round. Barrels and small crates share createObstacle, which gives them
 * health and makes walkers avoid them, while jump pads are triggers without health. Barrels also
 * close regions of the navigation mesh, through a bit mask in the global state that is reopened
 * when they explode.
 */
#include "simulation/rules/MapObjects.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/Frame.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

// Something solid that can be destroyed, and that walkers go around.
static EntityRef createObstacle(Frame& f, const DynamicGameobjectDefinition& definition, Vec2 position, Fixed rotation,
                                Fixed h, int hp, PlayerRef owner) {
  // The boost is in thousandths: 2000 turns 300 health into 600.
  auto health = uint16_t(f.Config().npcBoost * hp / 1000);
  EntityRef entity = f.create();
  f.add<Transform2D>(entity, {position, rotation});
  f.add<TransformVertical>(entity, {h, definition.height});
  f.add<Collider2D>(entity, {.shape = definition.shape, .layer = Layers::OBSTACLE});
  f.add<LiveData>(entity, {.hp = health, .maxHP = health, .DestroyTimer = -1, .myOwner = owner});
  f.add<AvoidanceObstacle>(entity, {.layer = Layers::OBSTACLE, .radius = definition.shape.radius()});
  return entity;
}

void createBarrels(Frame& f) {
  const GameMapData& map = mapData(f);
  const DynamicGameobjectDefinition& definition = gameObject(f, "Resources/DB/GameItems/barrel-physic");
  // Every region starts open, which also drops what the last round left closed; the loop then
  // clears one bit per barrel that has a region.
  f.Global().NavMeshRegions = ~uint64_t(0);
  for (size_t i = 0; i < map.barrels.size(); i++) {
    const BarrelData& data = map.barrels[i];
    if (data.regionIndex >= 0)
      f.Global().NavMeshRegions &= ~(uint64_t(1) << data.regionIndex);  // nobody walks there until the barrel is gone
    Fixed h = map.GetHeightForPosition(data.barrelPosition, data.hPos, definition.shape.radius());
    EntityRef barrel = createObstacle(f, definition, data.barrelPosition, 0, h, f.Config().barrelHp,
                                      data.isBig ? owner::WORLD : owner::NONE);
    // The index leads back to the map's entry, where the explosion looks up the region to open.
    f.add<Barrel>(barrel, {.index = uint8_t(i)});
  }
}

void createJumpPads(Frame& f) {
  // Pads of the last round are removed first, so they don't pile up and their usages start afresh.
  for (auto [pad, data] : f.each<JumpPad>()) f.destroy(pad);
  const std::vector<Circle>& pads = mapData(f).jumpPads;
  for (size_t i = 0; i < pads.size(); i++) {
    EntityRef pad = f.create();
    f.add<Transform2D>(pad, {.Position = pads[i].center});
    // The second number is a height, not the upper edge: from 1 to 3 gives 2.
    f.add<TransformVertical>(pad, {pads[i].hDown, pads[i].hTop - pads[i].hDown});
    f.add<Collider2D>(pad, {.shape = Shape2D::circle(pads[i].radius), .layer = Layers::TRAP, .isTrigger = true});
    f.add<JumpPad>(pad, {.id = uint8_t(i), .usage = f.Config().jumppadUsages});
  }
}

void createSmallCrates(Frame& f) {
  // Only a negative number turns the crates off; with 0 they still stand there.
  if (f.Config().smallCrateItems < 0) return;
  const DynamicGameobjectDefinition& definition = gameObject(f, "Resources/DB/GameItems/small-crate");
  for (const Spawnpoint& place : mapData(f).smallCratePositions) {
    EntityRef crate = createObstacle(f, definition, place.center, place.rotation, 0, f.Config().crateHp, owner::NONE);
    f.add<PooledAsset>(crate, {PooledItem::SmallCrate});
    f.add<SmallCrate>(crate);
  }
}
