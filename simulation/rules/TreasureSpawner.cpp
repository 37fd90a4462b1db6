#include "simulation/rules/TreasureSpawner.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/GameMapData.h"

void TreasureSpawner::ProcessRunAwayHit(Frame& f, EntityRef treasure, Vec2 direction) {
  auto* moving = f.get<MovingTreasure>(treasure);
  auto* transform = f.get<Transform2D>(treasure);
  if (!moving || !transform) return;
  moving->lastHitFrame = f.Number;
  moving->targetPosition = transform->Position + direction * moving->panicDistance;

  if (auto* pathFinder = f.get<PathFinder>(treasure)) {
    const NavMesh& mesh = mapData(f).GetMainNavmesh(f);
    if (auto reachable = mesh.closestPoint(moving->targetPosition, moving->panicDistance, f.Global().NavMeshRegions))
      pathFinder->setTarget(f, *reachable, mesh);
    else
      f.LogInfo("#GIFT# failed to find final position for {0}: should be {1}", treasure, moving->targetPosition);
  }
  if (auto* steering = f.get<SteeringAgent>(treasure))
    steering->maxSpeed = assetOf<BattleEffectsConfig>(f).value(BattleEffect::CoinSpider, 6);
}
