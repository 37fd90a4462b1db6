/*
 * Drives a timed burst of zombies around one character. Start stores the character and the end
 * frame in the global debug stats and enables the system, which OnInit had switched off; Update
 * then places pairs of zombies until the end frame and disables the system again. As that state is
 * global, a second Start replaces the character and the end frame of the first.
 */
#include "simulation/ai/ZombieOverhelmSpawner.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Behaviour.h"
#include "simulation/model/FixedAsset.h"

static bool spawn(Frame& f, const SpawnGroup& group, EntityRef character, Vec2 center, int offset) {
  Vec2 place = center + Vec2{f.RNG().nextInt(-7, 7), offset};
  const NavMesh& mesh = mapData(f).GetMainNavmesh(f);
  // The wanted place may lie off the walkable area, so it is moved to the nearest mesh point; if
  // none is found, nothing is created and the caller may try again.
  auto onMesh = mesh.closestPoint(place, 5, f.Global().NavMeshRegions);
  if (!onMesh) return false;
  EntityRef entity = assetOf<NpcDefinitions>(f).SpawnRandomZombie(f, *onMesh, 0, group);
  ZombieDefinition::FinishSpawn(f, entity);
  AiTargeting& targeting = f.need<AiTargeting>(entity);
  targeting.moveingFlags = 0;
  targeting.AIMainTarget = center + Vec2{f.RNG().nextInt(-3, 3), 0};
  f.need<PathFinder>(entity).setTarget(f, *onMesh, mesh);
  Behaviour::update(f, entity, f.need<Zombie>(entity).agent);
  // Set after the behaviour's first update, so that whatever this update writes to these two
  // fields does not last.
  targeting.AIToFollow = character;
  targeting.AITimer = 1;
  return true;
}

void ZombieOverhelmSpawner::OnInit(Frame& f) { f.SystemDisable<ZombieOverhelmSpawner>(); }

void ZombieOverhelmSpawner::Start(Frame& f, EntityRef character) {
  f.Global().debugStats.endOverhelmFrame = f.In(10);
  f.Global().debugStats.overhelmCharacter = character;
  f.SystemEnable<ZombieOverhelmSpawner>();
}

void ZombieOverhelmSpawner::Update(Frame& f) {
  DebugStats& stats = f.Global().debugStats;
  if (f.Number >= stats.endOverhelmFrame) return f.SystemDisable<ZombieOverhelmSpawner>();
  auto* transform = f.get<Transform2D>(stats.overhelmCharacter);
  const SpawnData* now = assetOf<NpcDefinitions>(f).GetSpawnData(f);
  if (f.Number < stats.nextOverhelmFrame || !transform || !now || now->zmbies.possibles.empty()) return;
  Vec2 center = transform->Position;
  for (int offset : {15, -15})
    if (spawn(f, now->zmbies, stats.overhelmCharacter, center, offset))
      stats.nextOverhelmFrame = f.Number + f.updateRate() / 2;
}
