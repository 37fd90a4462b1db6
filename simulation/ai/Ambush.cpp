#include "simulation/ai/Ambush.h"

#include "lockstep/navigation/NavMesh.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Behaviour.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
constexpr int WARNING_SECONDS = 3;

// The kind of zombie for the next step of a wave. As `stepsLeft` counts down, the last kind of the list comes first.
uint8_t kindOfStep(const AmbushEvent::SpawnDefinition& wave, int stepsLeft) {
  for (const auto& node : wave.zombies) {
    if (node.count >= stepsLeft) return node.zombieSkin;
    stepsLeft -= node.count;
  }
  return wave.zombies.back().zombieSkin;
}

void spawnAround(Frame& f, EntityRef character, const ZombieDefinition& kind) {
  Vec2 place =
      f.need<Transform2D>(character).Position + rotate(Vec2::up(), f.RNG().nextFixed(Fixed(), fixed::TWO_PI)) * 5;
  Fixed h = f.need<TransformVertical>(character).Position;
  auto onMesh = mapData(f).GetNavmesh(f, place, h).closestPoint(place, 5, f.Global().NavMeshRegions);
  if (!onMesh) return;
  EntityRef entity = kind.SpawnZombie(f, *onMesh, mapData(f).GetHeightForPosition(*onMesh, h, 0));
  LiveData& live = f.need<LiveData>(entity);
  // The first update of a zombie's behaviour may clear its target. So that update runs here, before the target is set.
  live.hp = 1;  // a behaviour may expect that its zombie is alive
  Behaviour::update(f, entity, f.need<Zombie>(entity).agent);
  live.hp = 0;  // a new zombie has no hit points until FinishSpawn()
  AiTargeting& targeting = f.need<AiTargeting>(entity);
  targeting.AIToFollow = character;
  targeting.AITimer = 1;
}
}  // namespace

void Ambush::Initialize(Frame& f, const AmbushEvent& event) {
  if (!event.toSpawn.empty()) f.addSingle<AmbushEventData>() = {.ambushFrame = f.In(event.firstDuration)};
}

void Ambush::Update(Frame& f, const AmbushEvent& event) {
  auto* ambush = f.single<AmbushEventData>();
  if (!ambush) return;
  const AmbushEvent::SpawnDefinition& wave = event.toSpawn.at(ambush->spawnIndex);
  if (f.In(WARNING_SECONDS) == ambush->ambushFrame) f.raise(EventAmbushWarning{});
  if (f.Number == ambush->ambushFrame) {
    ambush->toSpawn = wave.totalSum();
    ambush->nextOn = 1;
    f.raise(EventAmbushStart{});
  }
  if (ambush->toSpawn == 0 || --ambush->nextOn > 0) return;

  const ZombieDefinition& kind = assetOf<NpcDefinitions>(f).zombies.at(kindOfStep(wave, ambush->toSpawn));
  for (auto [character, player, live, transform, vertical] :
       f.each<PlayerCharacter, LiveData, Transform2D, TransformVertical>())
    if (live.hp > 0) spawnAround(f, character, kind);
  ambush->nextOn = uint16_t(f.updateRate() / 10);
  if (--ambush->toSpawn > 0) return;
  ambush->ambushFrame = f.In(f.RNG().nextInt(event.minBetween, event.maxBetween));
  if (ambush->spawnIndex + 1u < event.toSpawn.size()) ambush->spawnIndex++;
}
