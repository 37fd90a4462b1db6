/*
 * Runs the frame of a match: OnInit sets up the map objects, the mode's data, the zone and the
 * player slots, and Update then drives rounds, damage and slots frame by frame. The rounds hang on
 * roundStartFrame in the global map data: cleanUp runs in a frame before it, startRound in that
 * very frame. After the round checks, Update hurts whoever is outside the zone, moves the zone on,
 * sets off barrels and finally handles each player's slot. Players' own data may come later
 * through OnPlayerDataSet, so slots begin with placeholder teams that it replaces.
 */
#include "simulation/rules/MainGameSystem.h"

#include <algorithm>

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/EndGame.h"
#include "simulation/combat/Healing.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/PlayZone.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/CreateHelpers.h"
#include "simulation/rules/DominanceSpecificSystem.h"
#include "simulation/rules/MapObjects.h"
#include "simulation/rules/PlayerSlots.h"

namespace {
// --- The start

void startMode(Frame& f) {
  const RuntimeConfig& rules = f.Config();
  ModeSpecificData& mode = f.Global().modeSpecific;
  // The dominance rules run as a system of their own, so other game types switch it off here.
  if (rules.gameType != GameType::TeamDominance) f.SystemDisable<DominanceSpecificSystem>();
  if (rules.gameType == GameType::Tournament)
    mode.tournamentData() = {.round = 1, .totalRounds = uint8_t(PlayZone::GetTotalRounds(f))};
  if (rules.gameType == GameType::Teambattle) mode.teamBattle().round = 1;
  // Update compares this frame with the current one for equality, so the time limit takes effect
  // in exactly one frame.
  if (auto* hunt = rules.modeData.as<HeadHunterModeData>()) mode.timeLimited().endFrame = f.In(hunt->duration);
}

// Selects the member of `mode` that the game type uses. For game types that aren't listed, their own systems do this.
void startPlayerMode(const Frame& f, ModeSpecificPlayerData& mode) {
  // The calls look idle, but each is made for its side effect of selecting the member.
  switch (f.Config().gameType) {
    case GameType::TeamDeathmatch: mode.teamDeathmatch(); break;
    case GameType::Teambattle: mode.teamBattle(); break;
    case GameType::Survival: mode.surviveSpecific(); break;
    case GameType::Payload: mode.payload(); break;
    case GameType::HeadHunter:
      if (f.Config().AllowRespawn()) mode.teamHeadhunter();
      break;
    default: break;
  }
}

// Draws the offset only when there are at least as many areas as teams. With three areas and two
// teams it draws, with one area it leaves the offset as it was.
void dealSpawnAreas(Frame& f) {
  auto areas = int(mapData(f).playerSpawnAreasByTeam.size());
  GameType type = f.Config().gameType;
  bool random = type == GameType::Teambattle || (type == GameType::HeadHunter && f.Config().IsTeamGame());
  if (random && areas > 0 && areas >= f.Config().GetTeamCount(f))
    f.Global().firstRoundTeamOffset = uint8_t(f.RNG().nextInt(0, areas));
}

// True for a bot that replaces a player who dropped out while the match loaded. Its team is the one that lacks a
// player, which is known only once all others have sent their data. So such a bot is created only when its hero spawns.
bool isStandIn(const Frame& f, size_t slot) {
  const std::vector<BotPreset>& bots = f.Config().bots;
  // A team number from MAX_PLAYERS upwards stands for no team, such as 255. The size check comes
  // before the lookup, because a slot may have no preset.
  return f.Config().IsTeamGame() && slot < bots.size() && bots[slot].playerData.teamId >= MAX_PLAYERS;
}

void startPlayer(Frame& f, int slot) {
  const RuntimeConfig& rules = f.Config();
  PlayerHolder& holder = f.Global().playerHolders[slot];
  holder.allowCrafingFrame = f.Number;
  holder.state = PlayerState::NotConnected;  // until the player's data arrives
  startPlayerMode(f, holder.modeData);
  const std::vector<Vec2>& places = rules.modeData.playerPrespawnsPositions;
  // A place given by the configuration wins; slots beyond the end of that list get a random point.
  holder.spawnPosition =
      size_t(slot) < places.size() ? places[size_t(slot)] : mapData(f).GetRandomPointForPlayer(f, -1, nullptr);
  if (slot < rules.botStartIndex || isStandIn(f, size_t(slot))) return;
  CreateHelpers::CreateAndInitBot(f, holder);
  holder.state = rules.gameType == GameType::Survival ? PlayerState::MissSpawnTime : PlayerState::NotSpawned;
}

// Clears all slots before it starts the first player, so creating a bot can't meet leftovers in a
// higher slot. In a game of two teams each player begins with team 2, which OnPlayerDataSet
// replaces.
void startPlayers(Frame& f) {
  bool teams = f.Config().IsTeamGame();
  for (int slot = 0; slot < MAX_PLAYERS; slot++) {
    PlayerHolder& holder = f.Global().playerHolders[slot] = {};
    holder.player = slot;
    // Until a player's team is known, he has the number of a team that doesn't exist.
    holder.team = uint8_t(slot >= f.PlayerCount() ? NO_TEAM : teams ? f.Config().GetTeamCount(f) : slot);
    // In a team game the place is unknown until the data arrives; otherwise everybody is alone in
    // his team and has place 0.
    holder.inTeamIndex = teams ? 255 : 0;
    holder.spawnAreaIndex = 255;
  }
  for (int slot = 0; slot < f.PlayerCount(); slot++) startPlayer(f, slot);
}

// --- Rounds

void cleanUp(Frame& f) {
  f.logVerified("#GAME# preinit round on {0}", f.Number);
  EndGame::PreinitGame(f);  // first: it wakes resting systems, which wouldn't hear the signal to clean up
  // The children go first, since they are reached through the trap's own list.
  for (auto [entity, trap] : f.each<Trap>()) {
    for (EntityRef child : trap.childTraps) f.destroy(child);
    f.destroy(entity);
  }
  for (auto [entity, live] : f.each<LiveData>())
    if (f.has<ControllableEntity>(entity) || f.has<Vehicle>(entity)) f.destroy(entity);
  for (PlayerHolder& holder : f.players()) {
    // Vehicles and controllable entities were destroyed just above, so characters must let go of
    // them. This has to happen before the slot forgets its character below.
    if (PlayerCharacter* character = f.get<PlayerCharacter>(holder.character)) character->mount = {};
    if (PlayerAbilityManager* manager = f.get<PlayerAbilityManager>(holder.character)) manager->controlledEntity = {};
    // A tournament keeps each player's state and character; in other modes the slot is emptied for
    // a new spawn.
    if (f.Config().gameType == GameType::Tournament) continue;
    holder.state = PlayerState::Dead;
    holder.character = {};
  }
  // Sent last, so listeners find the slots already reset.
  f.signal(&ISignalOnCleanLastRound::OnCleanLastRound);
  f.raise(EventRoudCleaned{});
}

void startRound(Frame& f) {
  f.logVerified("#GAME# start round on {0}", f.Number);
  // The counters were set to 1 by startMode, so the first call after that makes them 2.
  if (auto* tournament = f.Global().modeSpecific.get<TournamentSpecificData>()) tournament->round++;
  if (auto* battle = f.Global().modeSpecific.get<TeamBattleGame>()) battle->round++;
  EndGame::SetGameRestarted(f);
  createBarrels(f);
  createJumpPads(f);
  createSmallCrates(f);
  PlayZone(f).InitMap();
  CreateHelpers::InitPlayersForRound(f);
  // Listeners hear of the round only after its map objects, zone and players have been dealt with.
  f.signal(&ISignalOnPrepareNextRound::OnPrepareNextRound);
  f.raise(EventStartNewRound{});
}

// --- Damage by the zone and by barrels

// Despite its name, this is true for a bonus crate that hasn't begun to fall. The zone doesn't damage such a crate.
bool isOnItsWayDown(const Frame& f, EntityRef entity) {
  const BonusCrate* crate = f.get<BonusCrate>(entity);
  // With a cratePrepareTimer of 60 this holds at -59 but no longer at -60.
  return crate && crate->toFallTimer > -f.Config().cratePrepareTimer;
}

// Hurts once a second, and more with each second spent outside.
void hurtOutsideZone(Frame& f) {
  // A hit that is due in this frame. Hits are gathered first and dealt later, so they can be
  // sorted and a death can't disturb the loop over the components.
  struct Due {
    EntityRef victim;
    uint16_t damage;
    int health;
  };
  std::vector<Due> due;
  const std::vector<uint16_t>& storm = f.Config().stormDamage;
  PlayZone zone(f);
  for (auto [entity, outside, live, transform] : f.each<OffAreaDamager, LiveData, Transform2D>()) {
    if (live.hp == 0 || isOnItsWayDown(f, entity)) continue;
    // Coming back inside clears both counters, so the next stay outside starts with a full second
    // of grace and the lowest step of damage.
    if (zone.IsInSafeGround(transform.Position) && !mapData(f).IsInsideOffmapPart(transform.Position)) {
      outside = {};
      continue;
    }
    // At 60 frames a second the first 59 frames outside only count up and the 60th hurts.
    if (++outside.damageTimer < f.updateRate() || storm.empty()) continue;
    outside.damageTimer = 0;
    // Stops at the last step of the list. With storm damage of 5, 10 and 20 the hits are 5, 10,
    // 20, 20 and so on. The list isn't empty here, so the index below stays in range.
    outside.damagedTimes = uint8_t(std::min<size_t>(outside.damagedTimes + 1u, storm.size()));
    Fixed damage = storm[outside.damagedTimes - 1u];
    if (f.Config().IsBattleEffectActive(BattleEffect::SuperDangerZone))
      damage *= assetOf<BattleEffectsConfig>(f).value(BattleEffect::SuperDangerZone);
    due.push_back({entity, uint16_t(damage.floor()), live.hp + live.kevlar});
  }
  // The weakest first: of the last two players, the one with more health outlives the other, whatever their order in
  // the frame.
  std::ranges::stable_sort(due, {}, &Due::health);
  for (const Due& hit : due) {
    Spot middle = middleOf(f, hit.victim);
    DamageDealer::DealDamage(f, {.damage = hit.damage,
                                 .position = middle.position,
                                 .h = middle.h,
                                 .target = hit.victim,
                                 .source = owner::OFF_AREA,
                                 .type = DamageType::OffArea});
  }
}

void explodeBarrels(Frame& f) {
  for (auto [entity, barrel, transform, vertical] : f.each<Barrel, Transform2D, TransformVertical>()) {
    if (!barrel.needExplode) continue;
    // Cleared before the explosion, so one request gives one explosion.
    barrel.needExplode = false;
    // npcBoost counts in thousandths: with a boost of 1500 a barrel damage of 200 becomes 300.
    DamageDealer::Explode(f, {.position = transform.Position,
                              .h = vertical.Position,
                              .radius = f.SimulationConfig().barrelExplodeRadius,
                              .damage = uint16_t(f.Config().npcBoost * f.Config().barrelDamage / 1000),
                              .source = owner::WORLD,
                              .sourceEntity = entity,
                              .ownerEntity = entity});
    const std::vector<BarrelData>& barrels = mapData(f).barrels;
    int region = barrel.index < barrels.size() ? barrels[barrel.index].regionIndex : -1;
    // Sets the bit that createBarrels cleared; for region 3 that is bit 3.
    if (region >= 0) f.Global().NavMeshRegions |= uint64_t(1) << region;  // walkers may pass there now
  }
}
}  // namespace

void MainGameSystem::OnInit(Frame& f) {
  const RuntimeConfig& rules = f.Config();
  f.logInfo("#INIT# game started with seed {0} and run with fps {1} for {2} players on frame {3}", rules.Seed,
            f.updateRate(), f.PlayerCount(), f.Number);
  f.logInfo("#INIT# battle effects {0} and {1}", rules.effect1, rules.effect2);
  f.logInfo("#INIT# NPC boost {0}", int(rules.npcBoost));
  // Makes the map part of the frame's state, so devices with different maps get different
  // checksums.
  f.Global().mapData.mapHash = mapData(f).hash;
  createBarrels(f);
  createJumpPads(f);
  createSmallCrates(f);
  for (int index : mapData(f).modeSpecificColliders) f.Physics().switchStatic(index, true);
  for (TeamBoosts& boosts : f.Global().teamBoosts) boosts.Reset();
  if (rules.gameType == GameType::Tutorial) return;  // the tutorial has its own start

  f.Global().mapData.roundStartFrame = f.Number;
  f.Global().gameEnded = false;
  startMode(f);
  PlayZone(f).InitMap();
  dealSpawnAreas(f);
  // Comes last, so the bots it creates find the mode's data, the zone and the spawn area offset in
  // place.
  startPlayers(f);
}

void MainGameSystem::Update(Frame& f) {
  int32_t roundStart = f.Global().mapData.roundStartFrame;
  if (f.Number < roundStart && f.Config().IsCleanAllFrame(f)) cleanUp(f);
  if (f.Number == roundStart) startRound(f);
  auto* timed = f.Global().modeSpecific.get<TimeLimitedGame>();
  if (timed && timed->endFrame == f.Number) EndGame::CheckEndHeadhunters(f, {}, -1, true);
  // Stands below the round checks, so cleaning and restarting still work while the game counts as
  // ended.
  if (f.Global().gameEnded) return;

  // Measures players against the zone as it stood before this frame's UpdateMap.
  hurtOutsideZone(f);
  PlayZone(f).UpdateMap();
  explodeBarrels(f);
  for (PlayerHolder& holder : f.players()) updatePlayerSlot(f, holder);
}

void MainGameSystem::ResetMap(Frame& f) {
  if (f.Global().gameEnded) return;
  PlayZone(f).InitMap();
  f.raise(EventMapResetted{});
}

void MainGameSystem::OnPlayerDataSet(Frame& f, PlayerRef player) {
  PlayerHolder& holder = f.Global().playerHolders[player];
  const RuntimePlayer& entry = *f.GetPlayerData(player);
  f.logInfo("#INIT# data of {0} on frame {1}: team game {2}, team {3}, place {4}", player, f.Number,
            f.Config().IsTeamGame(), entry.teamId, entry.inteamIndex);
  // A team number out of range is ignored, and the slot keeps its placeholder. A bot's slot keeps
  // the team it has.
  bool teamExists = entry.teamId < f.Config().GetTeamCount(f);
  if (f.Config().IsTeamGame() && teamExists && !holder.bot) {
    holder.team = entry.teamId;
    holder.inTeamIndex = entry.inteamIndex;
    CreateHelpers::FixSpawnAreaForTeam(f, holder);
  }
  // Needs the team chosen above, so it must follow the assignment.
  f.WriteTeamBoost(entry, holder.team);
  if (holder.bot) f.logError("#INIT# data of {0}, whose slot a bot plays", player);
  f.raise(EventPlayerDataSet{.forPlayer = player});
}
