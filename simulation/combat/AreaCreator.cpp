/*
 * Builds the entity of a damage area: SpawnElementArea gives it a place, a trigger collider, its
 * damage and the frame on which it ends, and SpawnAfterExplosion first works out the heights from
 * the type of damage.
 */
#include "simulation/combat/AreaCreator.h"

#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"

EntityRef AreaCreator::SpawnElementArea(Frame& f, const Shape2D& shape, const NewArea& area) {
  EntityRef entity = f.create();
  f.add<Transform2D>(entity, {area.position, area.rotation});
  f.add<TransformVertical>(entity, {area.minH, area.height});
  f.add<Collider2D>(
      entity, {.shape = shape, .layer = Layers::DAMAGE_AREA, .isTrigger = true, .callbacks = Collider2D::TRIGGER});
  f.add<DamageArea>(entity, {.damageOriginCode = area.damageOriginCode,
                             .damageType = area.damageType,
                             .damage = area.damage,
                             .owner = area.owner});
  f.add<LimitedLiveObject>(entity, {.dieFrame = f.Number + area.framesDuration});
  f.add<PooledAsset>(entity, {PooledItem::DamageArea});
  return entity;
}

// Overwrites minH and height in its own copy of the area, so the caller need not set them. With
// radius 3 at height 1, gas starts at -2 and is 6 high. Fire starts at the map's height for the
// position, anything else at h, and both are 0.1 high.
EntityRef AreaCreator::SpawnAfterExplosion(Frame& f, Fixed radius, Fixed h, NewArea area) {
  bool isGas = area.damageType == DamageType::Poison;
  area.minH = isGas                                    ? h - radius
              : area.damageType == DamageType::Burning ? mapData(f).GetHeightForPosition(area.position, h, 0.01_fp)
                                                       : h;
  area.height = isGas ? radius * 2 : 0.1_fp;
  return SpawnElementArea(f, Shape2D::circle(radius), area);
}
