#include "simulation/combat/AbilityController.h"

#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
// The best of all domes of a team that the point lies in.
uint8_t bestSphereBoost(Frame& f, Vec2 position, Fixed h, uint8_t team, uint8_t ShieldSphere::*percent) {
  uint8_t best = 0;
  for (auto [entity, sphere] : f.each<ShieldSphere>()) {
    if (!sphere.owner.valid() || f.Global().playerHolders[sphere.owner].team != team) continue;
    Fixed up = sphere.hPos - h;
    if (sqrDistance(sphere.position, position) + up * up < f.Config().abilityShieldSphereRadiusSqr())
      best = std::max(best, sphere.*percent);
  }
  return best;
}
}  // namespace

uint8_t AbilityController::AddFriendlySphereDamageBoost(Frame& f, Vec2 position, Fixed h, uint8_t team) {
  return bestSphereBoost(f, position, h, team, &ShieldSphere::friendlyBoostPercent);
}

uint8_t AbilityController::AddToEnemySphereDamageBoost(Frame& f, Vec2 position, Fixed h, uint8_t team) {
  return bestSphereBoost(f, position, h, team, &ShieldSphere::enemyBoostPercent);
}

EntityRef AbilityController::CreateHideCloud(Frame& f, PlayerRef owner, Vec2 position,
                                             const TransformVertical& vertical, Fixed duration, Fixed radius) {
  EntityRef cloud = f.create();
  f.add<PooledAsset>(cloud, {PooledItem::HideCloud});
  f.add<LimitedLiveObject>(cloud, {.dieFrame = f.In(duration)});
  f.add<HideingCloud>(cloud, {.owner = owner, .hPos = vertical.Middle(), .radius = radius, .position = position});
  return cloud;
}
