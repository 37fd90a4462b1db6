/*
 * Moves an entity up or down for one frame and fires its pending land effects when it touches
 * down. A positive fallSpeed points downwards, a negative one is a rise. AddLandEffect stores
 * flags on the entity; FallUpdate has them applied on landing and then removed, so they work once.
 */
#include "simulation/combat/FallingHelper.h"

#include "simulation/combat/HeroConfigs.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WeaponComponents.h"

static void applyLandEffects(Frame& f, EntityRef entity) {
  const LandEffects* effects = f.get<LandEffects>(entity);
  if (!effects) return;
  const LiveData* live = f.get<LiveData>(entity);
  if (live && live->hp) {
    std::optional<Hero> hero = Hero::of(f, entity);
    if (hero && has(effects->effectType, FallEndEffects::LandGrenadePerk))
      assetOf<HeroConfigs>(f).GetHeroConfig(hero->player).onLandEffect(f, *hero);
    if (Weapon* weapon = f.get<Weapon>(entity); weapon && has(effects->effectType, FallEndEffects::ReloadOnLand))
      weapon->ammo = 0;
  }
  // Reached for a dead entity too, whose effects lapse unused.
  f.remove<LandEffects>(entity);
}

void FallingHelper::FallUpdate(Frame& f, EntityRef entity, const Transform2D& transform, TransformVertical& vertical,
                               FallData& fall, Fixed checkRadius, bool denyFall, Fixed hLimit) {
  const GameMapData& map = mapData(f);
  Fixed ground = map.GetHeightForPosition(transform.Position, vertical.Position, checkRadius);
  // The limit is a floor just for an entity already at or above it.
  if (vertical.Position >= hLimit) ground = fixed::max(ground, hLimit);
  if (vertical.Position < ground) {
    vertical.Position = ground;
    fall.fallSpeed = fixed::min(fall.fallSpeed, 0);
  }
  if ((ground >= vertical.Position || denyFall) && fall.fallSpeed >= 0) return;

  Fixed ceiling = map.GetMaxYForPosition(transform.Position, ground, vertical.Height, checkRadius);
  // The max keeps a ceiling lower than the ground from pushing the entity into the ground. At
  // speed -5 and a step of 0.1, height 1 becomes 1.5, or 1.2 under a ceiling of 1.2.
  vertical.Position = fixed::min(vertical.Position - fall.fallSpeed * f.DeltaTime(), fixed::max(ground, ceiling));
  if (ground < vertical.Position) {
    fall.fallSpeed += f.SimulationConfig().fallSpeedUp * f.DeltaTime();
    return;
  }
  fall.fallSpeed = 0;
  vertical.Position = ground;
  applyLandEffects(f, entity);
}

void FallingHelper::AddLandEffect(Frame& f, EntityRef entity, FallEndEffects effect) {
  f.add<LandEffects>(entity).effectType |= effect;
}
