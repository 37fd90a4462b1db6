/*
 * Brings tokens into the match in two ways. Update scatters a first lot over the map and then adds
 * single ones at an interval, while the handlers of ScavangeHuntSystem roll a chance whenever
 * something dies. Both ways share the token's item index, and the countdown lives in the single
 * ScavengeHuntSpawner, which Initialize must create before Update does anything.
 */
#include "simulation/rules/ScavengeHunt.h"

#include "simulation/combat/ItemSpawning.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/ProximityHelper.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
constexpr int32_t NOT_PRESPAWNED = -1;
constexpr int TOKEN = int(CommonItemType::ScavengeToken);

// Tries one random point only and gives up if something or a player is near, so callers must
// expect false.
bool placeToken(Frame& f) {
  Vec2 position = mapData(f).mapAreaDefinition.GetRandomPointInside(f.RNG());
  return !ProximityHelper::CheckIfSomethingIsNear(f, position) && !ProximityHelper::CheckIfPlayerIsNear(f, position) &&
         ItemSpawning::TrySpawnIndexedItem(f, position, 0, TOKEN);
}

void prespawn(Frame& f, const ScavengeHuntEvent& event) {
  // The number of tries is bounded so that a crowded map cannot hold up the tick: for 10 tokens
  // there are at most 20 tries, and fewer tokens may result.
  for (int attempt = 0, placed = 0; attempt < 2 * event.prespawn && placed < event.prespawn; attempt++)
    placed += placeToken(f);
  f.addSingle<ScavengeHuntSpawner>().framesToNextCheck = event.spawnInterval;
}

void tryDrop(Frame& f, RandomSession& rng, int percent, Vec2 killDirection, Place place) {
  // A chance of zero never drops anything, but the roll still advances the generator. Skipping it
  // would change all later draws from that generator.
  if (rng.nextInt(0, 100) >= percent) return;
  Vec2 direction = ItemSpawning::towardsKiller(rng, killDirection);
  ItemSpawning::TryThrowIndexedItem(f, rng, TOKEN,
                                    {place.transform->Position, place.vertical->Position, direction, 2, {}});
}

// The dead entity's own generator decides; without one nothing drops.
void tryDrop(Frame& f, EntityRef dead, int percent, Vec2 killDirection, Place place) {
  if (RandomGenerator* own = f.get<RandomGenerator>(dead)) tryDrop(f, own->RNG, percent, killDirection, place);
}

int chanceOf(const std::vector<uint8_t>& chances, const ItemDropGroup& drops, int skin) {
  // A skin without a group, or a group beyond the end of the list, has a chance of zero.
  int group = drops.SkinToIndex(skin);
  return group >= 0 && size_t(group) < chances.size() ? chances[size_t(group)] : 0;
}
}  // namespace

void ScavengeHunt::Initialize(Frame& f) { f.addSingle<ScavengeHuntSpawner>().framesToNextCheck = NOT_PRESPAWNED; }

void ScavengeHunt::Update(Frame& f, const ScavengeHuntEvent& event) {
  ScavengeHuntSpawner* spawner = f.single<ScavengeHuntSpawner>();
  if (!spawner) return;
  if (spawner->framesToNextCheck == NOT_PRESPAWNED) prespawn(f, event);
  // The check comes when the counter is at 1, so an interval of 100 means one check in exactly 100
  // updates. The first lot starts the same countdown.
  if (spawner->framesToNextCheck-- >= 2) return;
  // The limit holds back only this timed token; prespawn does not look at it. A failed try is not
  // repeated before the next interval.
  if (f.Global().spawnerInfos.spawnedCommonItems[TOKEN] < event.maxSpawned) placeToken(f);
  spawner->framesToNextCheck = event.spawnInterval;
}

// The quality of a token is the amount that it adds.
void ScavengeHunt::ProcessTaken(Frame& f, PlayerRef player, int quality) {
  uint16_t& collected = f.Global().playerHolders[player].collectedScavenge;
  collected = uint16_t(collected + quality);
}

void ScavangeHuntSystem::OnCrateDie(Frame& f, BonusCrate*, Vec2 killDirection, PlayerBot*, Place place, PlayerRef) {
  // Big crates draw from crateRNG, which their ordinary loot uses too, so the order of the two
  // systems affects both results.
  tryDrop(f, f.Global().crateRNG, f.Config().scavengeEvent()->bigCrateChance, killDirection, place);
}

void ScavangeHuntSystem::OnSmallCrateDie(Frame& f, SmallCrate*, Vec2 killDirection, PlayerBot*, Place place,
                                         PlayerRef) {
  tryDrop(f, f.RNG(), f.Config().scavengeEvent()->smallCrateChance, killDirection, place);
}

void ScavangeHuntSystem::OnNPCDie(Frame& f, EntityRef npc, Vec2 killDirection, Place place, int, PlayerRef) {
  const SimpleNPC* mercenary = f.get<SimpleNPC>(npc);
  tryDrop(f, npc,
          mercenary ? chanceOf(f.Config().scavengeEvent()->merceneryChances, f.Config().mercenaryDrops, mercenary->skin)
                    : 0,
          killDirection, place);
}

void ScavangeHuntSystem::OnZombieDie(Frame& f, EntityRef entity, Zombie* zombie, Vec2 killDirection, Place place, int,
                                     PlayerRef) {
  tryDrop(f, entity, chanceOf(f.Config().scavengeEvent()->zombieChances, f.Config().zombieDrops, zombie->skin),
          killDirection, place);
}

void ScavangeHuntSystem::OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData*, Vec2 forceVector, Place place, int,
                                              PlayerRef) {
  tryDrop(f, entity, f.Config().scavengeEvent()->playerChance, forceVector, place);
}

// A new round gets its own first lot, and the countdown starts again.
void ScavangeHuntSystem::OnPrepareNextRound(Frame& f) { prespawn(f, *f.Config().scavengeEvent()); }
