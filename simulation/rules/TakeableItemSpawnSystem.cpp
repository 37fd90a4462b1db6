/*
 * Supplies the map with items from timers and counters that live in the frame's spawnerInfos.
 * InitAll resets that state at the start and before each round; the next Update only loads the
 * number of items to prespawn, and later ones run the full-area, coin surge, coin grid and spawn
 * point steps in a fixed order. All steps draw from the same f.RNG(), so adding, dropping or
 * moving a draw changes every result after it.
 */
#include "simulation/rules/TakeableItemSpawnSystem.h"
#include "simulation/field/ProximityHelper.h"

#include "simulation/combat/ItemSpawning.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/field/PlayZone.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"

namespace {
// Marks toPrespawn as not loaded yet. A configured prespawnedFullArea must not have this value, or
// Update would return early in every frame.
constexpr uint8_t NOT_STARTED = 255;
constexpr int ANY_ITEM = -1, COIN = ItemSpawning::indexOf(CommonItemType::Coin);
constexpr Fixed GRID_STEP = 5, NO_POINTS = 1000, PLACE_TAKEN = 0.25_fp;

// NoPlace means that the drawn point was unusable; Refused means that the item itself could not be
// spawned. Only spawnEvery treats the two differently.
enum class Spawned { Yes, NoPlace, Refused };

Fixed effectValue(const Frame& f, BattleEffect effect, size_t number) {
  return assetOf<BattleEffectsConfig>(f).value(effect, number);
}

// The surge wins if both effects are active, because both keep their state in special1Timer and
// special1Count.
bool isGridActive(const Frame& f) {
  return f.Config().IsBattleEffectActive(BattleEffect::CoinsInGrid) &&
         !f.Config().IsBattleEffectActive(BattleEffect::CoinsSurge);
}

// waitFrom is the index of the lower bound of the waiting time, and the upper bound follows it: 0
// reads values 0 and 1, 2 reads values 2 and 3.
void planGrid(Frame& f, size_t waitFrom) {
  TakeableSpawnerInfos& info = f.Global().spawnerInfos;
  auto wait = [&] {
    return f.RNG().nextFixed(effectValue(f, BattleEffect::CoinsInGrid, waitFrom),
                             effectValue(f, BattleEffect::CoinsInGrid, waitFrom + 1));
  };
  // The waiting time is drawn first for a round's first grid of coins, and last for all others. Keep this order: all
  // devices must draw the same random numbers.
  if (waitFrom == 0) info.special1Timer = wait();
  // The upper bound of nextInt is exclusive, so this gives 0 to 3. Together with the SPECIAL1 flag
  // it selects the start and the two directions in updateCoinGrid.
  info.specialIndex = uint8_t(f.RNG().nextInt(0, 4));
  info.set(TakeableSpawnerInfos::SPECIAL1, f.RNG().nextInt(0, 2) == 0);
  if (waitFrom != 0) info.special1Timer = wait();
}

void InitAll(Frame& f) {
  TakeableSpawnerInfos& info = f.Global().spawnerInfos;
  info.commonTimer = 2;
  info.fullAreaTimer = f.Config().fullAreaSpawnEverySecond;
  info.toPrespawn = NOT_STARTED;
  if (isGridActive(f)) planGrid(f, 0);
  info.spawnedGadgets = {};
  info.spawnedCommonItems = {};
}

// Spawns an item at a random place on the map, within the zone if asked, and never beside a player.
Spawned FullareaSpawn(Frame& f, bool inZone, int forceIndex) {
  Vec2 position;
  if (!inZone) position = mapData(f).mapAreaDefinition.GetRandomPointInside(f.RNG());
  else if (!PlayZone(f).SafeSpawnPoint(position)) return Spawned::NoPlace;
  // The place is tested before an item is drawn, so a bad place uses up no draw from the
  // probabilities.
  if (ProximityHelper::CheckIfSomethingIsNear(f, position) || ProximityHelper::CheckIfPlayerIsNear(f, position))
    return Spawned::NoPlace;

  int index = forceIndex >= 0 ? forceIndex : f.Config().fullSpawnProbabilities.GetRandomItemIndex(f.RNG());
  // The range test has to come first, as the overspawn check needs a valid index.
  if (index >= ItemSpawning::INDEX_COUNT || !ItemSpawning::PassOverspawnCheck(f, index)) return Spawned::Refused;
  if (!ItemSpawning::TrySpawnIndexedItem(f, position, 0, index)) return Spawned::Refused;
  f.Global().debugStats.spawnedItems++;
  return Spawned::Yes;
}

// Runs the timer down and spawns an item. A refusal means that there are enough such items, so the next try waits
// longer.
void spawnEvery(Frame& f, Fixed& timer, Fixed seconds, int forceIndex) {
  timer -= f.DeltaTime();
  // With 10 seconds, a success or a bad place waits 10 again, and a refusal waits 20.
  if (timer <= 0) timer = FullareaSpawn(f, true, forceIndex) == Spawned::Refused ? seconds * 2 : seconds;
}

void updateFullArea(Frame& f) {
  TakeableSpawnerInfos& info = f.Global().spawnerInfos;
  // Prespawning tries once per frame over the whole map, and a failed try is repeated in the next
  // frame. The full-area timer stands still until it is done.
  if (info.toPrespawn > 0) {
    if (FullareaSpawn(f, false, ANY_ITEM) == Spawned::Yes) info.toPrespawn--;
  } else if (info.has(TakeableSpawnerInfos::CAN_FULL_SPAWN)) {
    spawnEvery(f, info.fullAreaTimer, f.Config().fullAreaSpawnEverySecond, ANY_ITEM);
  }
}

void updateCoinSurge(Frame& f) {
  if (!f.Config().IsBattleEffectActive(BattleEffect::CoinsSurge)) return;
  TakeableSpawnerInfos& info = f.Global().spawnerInfos;
  Fixed every = effectValue(f, BattleEffect::CoinsSurge, 1);
  // The opening burst adds at most one coin per frame, anywhere on the map, until the count is
  // reached. Each success restarts the timer, which then goes on to spawn coins within the zone
  // without counting them.
  if (info.special1Count < effectValue(f, BattleEffect::CoinsSurge, 0) &&
      FullareaSpawn(f, false, COIN) == Spawned::Yes) {
    info.special1Count++;
    info.special1Timer = every;
  }
  spawnEvery(f, info.special1Timer, every, COIN);
}

// Lays lines of coins over the map, beginning at one of its corners: one coin in each frame.
void updateCoinGrid(Frame& f) {
  if (!isGridActive(f)) return;
  TakeableSpawnerInfos& info = f.Global().spawnerInfos;
  Fixed before = info.special1Timer;
  info.special1Timer -= f.DeltaTime();
  // Comparing the timer before and after the step raises the event in just the one frame that
  // crosses 3. Once below, the timer keeps falling while the coins are laid, so the event is not
  // repeated.
  if (before > 3 && info.special1Timer <= 3) f.raise(EventCoinsInGridNear{});
  if (info.special1Timer > 0) return;

  const GameMapData& map = mapData(f);
  Vec2 start, first, second;
  map.mapAreaDefinition.GetGridValues(info.specialIndex, info.has(TakeableSpawnerInfos::SPECIAL1), start, first,
                                      second);
  auto place = [&] {
    // The + 1 keeps the coins one step away from the start: counts of 2 and 0 give 15 along the
    // first direction and 5 along the second.
    return start + first * GRID_STEP * (info.special1Count + 1) + second * GRID_STEP * (info.special2Count + 1);
  };
  Vec2 position = place();
  // Beyond the end of a line, the next line begins in the same frame. If its first point is
  // outside too, the grid is finished.
  if (!map.IsInside(position)) {
    info.special1Count = 0;
    info.special2Count++;
    position = place();
  }
  if (map.IsInside(position)) {
    // A point off the navmesh gets no coin but is still counted, otherwise the grid would stop
    // there for good.
    if (map.GetMainNavmesh(f).contains(position, f.Global().NavMeshRegions))
      ItemSpawning::TrySpawnIndexedItem(f, position, 0, COIN);
    info.special1Count++;
    return;
  }
  info.special1Count = info.special2Count = 0;
  planGrid(f, 2);
}

void updateSpawnPoints(Frame& f) {
  TakeableSpawnerInfos& info = f.Global().spawnerInfos;
  const GameMapData& map = mapData(f);
  info.commonTimer -= f.DeltaTime();
  if (info.commonTimer > 0) return;
  if (map.weaponSpawnPoints.empty() && map.bonusSpawnPoints.empty()) {
    info.commonTimer = NO_POINTS;
    return;
  }
  bool weapons = f.RNG().nextInt(0, 4) == 0;
  // Weapon points are chosen in one of four draws, and either list stands in for the other if that
  // is empty. Both being empty is ruled out above, so the index drawn below is valid.
  const auto& points = (weapons && !map.weaponSpawnPoints.empty()) || map.bonusSpawnPoints.empty()
                           ? map.weaponSpawnPoints
                           : map.bonusSpawnPoints;
  const Spawnpoint& point = points[size_t(f.RNG().nextInt(0, int(points.size())))];
  Vec2 position = point.GetRamdomInside(f.RNG());
  if (ProximityHelper::CheckIfSomethingIsNear(f, position, point.height) ||
      ProximityHelper::CheckIfPlayerIsNear(f, position)) {
    info.commonTimer = PLACE_TAKEN;
    return;
  }
  int index = f.Config().itemSpawnProbabilities.GetRandomItemIndex(f.RNG());
  if (index < ItemSpawning::INDEX_COUNT && ItemSpawning::PassOverspawnCheck(f, index) &&
      ItemSpawning::TrySpawnIndexedItem(f, position, point.height, index))
    f.Global().debugStats.spawnedItems++;
  // Unlike a taken place, a refused item waits the full interval.
  info.commonTimer = f.Config().itemSpawnEverySecond;
}
}  // namespace

void TakeableItemSpawnSystem::OnInit(Frame& f) { InitAll(f); }

void TakeableItemSpawnSystem::Update(Frame& f) {
  // This must come before updateFullArea, which would take the marker for 255 items still to
  // prespawn.
  if (f.Global().spawnerInfos.toPrespawn == NOT_STARTED) {
    f.Global().spawnerInfos.toPrespawn = f.Config().prespawnedFullArea;
    return;
  }
  updateFullArea(f);
  updateCoinSurge(f);
  updateCoinGrid(f);
  updateSpawnPoints(f);
}

void TakeableItemSpawnSystem::OnCleanLastRound(Frame& f) {
  f.logVerified("#GAME# cleaning takeablesystem");
  // The items are destroyed without lowering any counters; InitAll clears those as a whole.
  for (auto [entity, item] : f.each<TakeableItem>()) f.destroy(entity);
}

// Gadgets that players carry into the next round count towards the most that may be in play.
void TakeableItemSpawnSystem::OnPrepareNextRound(Frame& f) {
  f.logVerified("#GAME# prepare takeablesystem");
  // InitAll sets the gadget counters to zero, so it has to run before the carried gadgets are
  // counted.
  InitAll(f);
  for (const PlayerHolder& holder : f.players()) {
    const PlayerAbilityManager* manager = f.get<PlayerAbilityManager>(holder.character);
    if (holder.state != PlayerState::NotSpawned || !manager) continue;
    for (const GadgetCommonData& slot : manager->takenGadgets)
      if (slot.gadgetType != GadgetType::NOABILITY) f.Global().spawnerInfos.spawnedGadgets[size_t(slot.gadgetType)]++;
  }
}

bool TakeableItemSpawnSystem::DebugSpawnItem(Frame& f, Vec2 position, Fixed h, ItemType itemType, int itemCode) {
  // A code out of range is replaced by a random one: with a count of 4, 2 stays 2, while -1 and 7
  // are drawn anew from 0 to 3.
  auto codeWithin = [&](int count) { return itemCode < 0 || itemCode >= count ? f.RNG().nextInt(0, count) : itemCode; };
  if (itemType == ItemType::CommonItem) return bool(ItemSpawning::TrySpawnIndexedItem(f, position, h, codeWithin(4)));
  if (itemType != ItemType::Gadget) return false;
  const auto gadget = GadgetType(codeWithin(GADGET_TYPES));
  return bool(ItemSpawning::TrySpawnIndexedItem(f, position, h, ItemSpawning::indexOf(gadget)));
}
