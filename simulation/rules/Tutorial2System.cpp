/*
 * Runs a match in which the player first plays alone and the bots join for the last minute. The
 * global modeSpecific data shows the phase: Tutorial2Data while waiting for the player to spawn,
 * then PlunderSpecificData once StartRealGame has run. Update picks its branch by which of the two
 * it finds. Until the real game starts, the systems for zombies, NPCs and items are off, and
 * holdBots has to be repeated every frame.
 */
#include "simulation/rules/Tutorial2System.h"

#include "lockstep/navigation/NavMesh.h"
#include "simulation/ai/NpcLife.h"
#include "simulation/ai/SimpleNPCSystem.h"
#include "simulation/ai/ZombieNpcSystem.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/WeaponUpgradingSystem.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/PlunderSystem.h"
#include "simulation/rules/TakeableItemSpawnSystem.h"

namespace {
constexpr int LAST_MINUTE = 60;

// Needs Tutorial2Data to be in place, so it must be called before StartRealGame. Later, Update
// raises the event directly.
void UpdateStep(Frame& f, Tutorial2Progress step) {
  Tutorial2Data& script = f.Global().modeSpecific.tutorial2Data();
  Tutorial2Progress old = std::exchange(script.progress, step);
  f.raise(EventTutorial2Progress{old, step});
}

void StartRealGame(Frame& f) {
  // The end frame set in OnInit is handed on, so the time spent waiting for the spawn is part of
  // the match.
  PlunderSystem::DoInit(f, f.Global().modeSpecific.tutorial2Data().endFrame);
  f.SystemEnable<ZombieNpcSystem>();
  f.SystemEnable<SimpleNPCSystem>();
  f.SystemEnable<TakeableItemSpawnSystem>();
  f.SystemEnable<PlunderSystem>();
  f.Global().zombieData.spawnTimer = 1;
  f.raise(EventGlobalDataTypeChanged{});
}

// Keeps the bots from spawning: when its botReactionTimer runs out, a bot sets validMainTarget, and then it spawns.
void holdBots(Frame& f) {
  for (auto [entity, bot] : f.each<PlayerBot>()) {
    bot.validMainTarget = false;
    bot.botReactionTimer = fixed::LARGEST;
  }
}

// The bots may spawn now, at places around the player.
void SpawnBots(Frame& f) {
  auto* player = f.get<Transform2D>(f.Global().playerHolders[0].character);
  // Without a living character to go by, the bots gather around the origin.
  Vec2 center = player ? player->Position : Vec2();
  for (int slot = 1; slot < f.PlayerCount(); slot++) {
    PlayerHolder& holder = f.Global().playerHolders[slot];
    auto* bot = f.get<PlayerBot>(holder.bot);
    if (!bot) continue;
    bot->validMainTarget = false;
    // Runs out after a single frame, which undoes holdBots.
    bot->botReactionTimer = f.DeltaTime();
    // Slots 1, 2 and 3 get 135, 225 and 315 degrees, a quarter turn apart. If the navmesh has no
    // open point there, the holder keeps its old spawnPosition.
    Vec2 direction = rotate(Vec2::right(), fixed::HALF_PI + fixed::QUARTER_PI + (slot - 1) * fixed::HALF_PI);
    if (auto place = mapData(f).GetMainNavmesh(f).closestPoint(center + direction * 5, 5, f.Global().NavMeshRegions))
      holder.spawnPosition = *place;
  }
}

void layCoins(Frame& f, const PlunderingGameModeConstants& plunder) {
  for (Vec2 place : plunder.coinPrespawnsPositions)
    if (EntityRef coin =
            ItemSpawning::TrySpawnIndexedItem(f, place, 0.1_fp, ItemSpawning::indexOf(CommonItemType::Coin)))
      f.need<TakeableItem>(coin).set(TakeableItem::NEED_UI_HINT);
}

// Until the zombies' own system runs, zombies on the map only finish their spawn, fall to the ground and stand there.
void holdZombies(Frame& f) {
  // Otherwise the zombies would be moved on twice per frame.
  if (f.SystemIsEnabledSelf<ZombieNpcSystem>()) return;
  // A zombie with a toSpawn of 3 and no hp is counted down on two frames and finished on the
  // third.
  for (auto [entity, zombie, live] : f.each<Zombie, LiveData>()) {
    if (live.hp > 0) {
      NpcLife::fall(f, entity);
      if (auto* body = f.get<Body2D>(entity)) body->velocity = {};
    } else if (zombie.toSpawn > 0 && --zombie.toSpawn == 0) ZombieDefinition::FinishSpawn(f, entity);
  }
}
}  // namespace

void Tutorial2System::OnInit(Frame& f) {
  if (f.Config().gameType != GameType::Tutorial2) return f.SystemDisable<Tutorial2System>();
  holdBots(f);
  f.SystemDisable<ZombieNpcSystem>();
  f.SystemDisable<SimpleNPCSystem>();
  f.SystemDisable<TakeableItemSpawnSystem>();
  f.SystemDisable<WeaponUpgradingSystem>();
  auto* plunder = f.Config().modeData.as<PlunderingGameModeConstants>();
  if (!plunder) return;
  layCoins(f, *plunder);
  f.Global().modeSpecific.tutorial2Data() = {.endFrame = f.In(plunder->duration)};
}

void Tutorial2System::Update(Frame& f) {
  int lastMinute = LAST_MINUTE * f.updateRate();
  if (auto* game = f.Global().modeSpecific.get<PlunderSpecificData>()) {
    // At 60 updates a second, bots are held while more than 3600 frames are left, let go at
    // exactly 3600, and left alone after that.
    if (game->endFrame - f.Number > lastMinute) holdBots(f);
    if (game->endFrame - f.Number != lastMinute) return;
    f.raise(EventTutorial2Progress{Tutorial2Progress::PlayAlone, Tutorial2Progress::PlayWithEnemies});
    return SpawnBots(f);
  }
  auto* script = f.Global().modeSpecific.get<Tutorial2Data>();
  if (script && script->progress == Tutorial2Progress::WaitForSpawn) {
    // The player still hasn't spawned with less than a minute left, so PlayAlone is skipped and
    // the game starts with the bots.
    if (script->endFrame - f.Number == lastMinute - 1) {
      UpdateStep(f, Tutorial2Progress::PlayWithEnemies);
      StartRealGame(f);
      return SpawnBots(f);
    }
    holdBots(f);
    auto* live = f.get<LiveData>(f.Global().playerHolders[0].character);
    if (live && live->hp > 0) {
      UpdateStep(f, Tutorial2Progress::PlayAlone);
      StartRealGame(f);
    }
  }
  holdZombies(f);
}
