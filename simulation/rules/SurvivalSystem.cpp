/*
 * Keeps the score of the survival mode and lets the survivor summon heroes. Slot 0 is the survivor
 * and the slots after him are the heroes. A hero goes from Dead to MissSpawnTime when his wait is
 * over, and SpawnHero turns that into NotSpawned at his command. Deaths reach Score or the player
 * handler, and either may end the game, but only once, because both look at gameEnded first.
 */
#include "simulation/rules/SurvivalSystem.h"

#include "simulation/combat/EndGame.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"

namespace {
constexpr uint16_t TO_KILL = 50;
constexpr PlayerRef SURVIVOR = 0;

// Victory and defeat both end here with the same SURVIVOR in the event. The place is that of the
// last death.
void end(Frame& f, Place place) {
  EndGame::SetGameEnded(f);
  f.raise(EventGameEnd{SURVIVOR, place.transform->Position, place.vertical->Position});
}

void refillTeamBoosts(Frame& f, const PlayerHolder& holder) {
  // The team is an index into teamBoosts, so a number out of range must be left out.
  if (holder.team < MAX_PLAYERS) f.Global().teamBoosts[holder.team].Refill(f, holder.team);
}
}  // namespace

void SurvivalSystem::OnInit(Frame& f) {
  if (f.Config().gameType != GameType::Survival) return f.SystemDisable<SurvivalSystem>();
  f.Global().modeSpecific.surviveGame().toKill = TO_KILL;
}

void SurvivalSystem::Update(Frame& f) {
  auto players = f.players();
  if (players[0].state == PlayerState::Live && f.GetPlayerCommand<SpawnFriendlyHeroCommand>(SURVIVOR)) SpawnHero(f);
  // A hero waits more than five seconds: at 30 updates a second, one who died in frame 1000 is
  // free again in frame 1151. As the command is handled above, he can be summoned from the next
  // update on.
  for (PlayerHolder& friendly : players.subspan(1))
    if (friendly.state == PlayerState::Dead &&
        friendly.modeData.surviveSpecific().dieFrame + 5 * f.updateRate() < f.Number)
      friendly.state = PlayerState::MissSpawnTime;  // can be summoned again
}

void SurvivalSystem::SpawnHero(Frame& f) {
  auto friends = f.players().subspan(1);
  auto hero = std::find_if(friends.begin(), friends.end(),
                           [](const PlayerHolder& holder) { return holder.state == PlayerState::MissSpawnTime; });
  // With no hero free, the command has no effect.
  if (hero == friends.end()) return;
  if (const Transform2D* survivor = f.get<Transform2D>(f.players()[0].character)) {
    Fixed angle = f.RNG().nextFixed(0, fixed::TWO_PI), distance = f.RNG().nextFixed(Fixed(2), Fixed(4));
    Vec2 point = survivor->Position + rotate(Vec2::up(), angle) * distance;
    // The point lies 2 to 4 away from the survivor in a random direction and is moved onto the
    // navmesh. If no near point is found there, the raw point is used.
    hero->spawnPosition =
        mapData(f).GetMainNavmesh(f).closestPoint(point, 5, f.Global().NavMeshRegions).value_or(point);
  }
  hero->state = PlayerState::NotSpawned;
  if (PlayerBot* bot = f.get<PlayerBot>(hero->bot)) bot->validMainTarget = true;
}

void SurvivalSystem::Score(Frame& f, Place place) {
  SurviveGame* game = f.Global().modeSpecific.get<SurviveGame>();
  // The check for zero keeps the unsigned counter from wrapping round.
  if (f.Global().gameEnded || !game || game->toKill == 0) return;
  if (--game->toKill == 0) end(f, place);
}

// Any dead zombie or mercenary counts, whoever killed it.
void SurvivalSystem::OnZombieDie(Frame& f, EntityRef, Zombie*, Vec2, Place place, int, PlayerRef) { Score(f, place); }
void SurvivalSystem::OnNPCDie(Frame& f, EntityRef, Vec2, Place place, int, PlayerRef) { Score(f, place); }

void SurvivalSystem::OnPlayerCharacterDie(Frame& f, EntityRef, LiveData* liveData, Vec2, Place place, int, PlayerRef) {
  if (!liveData->myOwner.valid()) return;
  refillTeamBoosts(f, f.Global().playerHolders[liveData->myOwner]);
  // The death of a summoned hero only refills the boosts; the game goes on.
  if (liveData->myOwner == SURVIVOR && !f.Global().gameEnded) end(f, place);
}

// A summoned hero brings the weapon upgrades that the survivor has earned.
void SurvivalSystem::OnPlayerCharacterSpawned(Frame& f, PlayerRef player) {
  const PlayerHolder& spawned = f.Global().playerHolders[player];
  refillTeamBoosts(f, spawned);
  // The team number is also the slot of the team's leader. He is left out here, since he would
  // copy his weapon onto itself.
  if (player.slot() == spawned.team || spawned.team >= MAX_PLAYERS) return;
  const Weapon* earned = f.get<Weapon>(f.Global().playerHolders[spawned.team].character);
  Weapon* weapon = f.get<Weapon>(spawned.character);
  if (earned && weapon)
    assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon->weaponIndex).CopyUpgrades(*weapon, *earned);
}
