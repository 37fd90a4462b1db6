/*
 * Leads a slot from NotConnected to NotSpawned, and from Dead back to NotSpawned once its respawn
 * frame comes. Three ways lead into SpawnPlayer: a bot that has a target, a SpawnCommand, and the
 * deadline for those who still wait. It puts the spawn on walkable ground, then revives the old
 * character if that still exists or creates a new one. Commands are read only for slots without a
 * bot, and each type finds its handler by overload.
 */
#include "simulation/rules/PlayerSlots.h"

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/Signals.h"
#include "simulation/rules/CreateHelpers.h"
#include "simulation/rules/DebugCommands.h"

namespace {
// --- Spawning

// Moves the spawn to where one can walk. Places on high ground that has no mesh of its own stay as they are.
void ClampSpawnpointToNavmesh(Frame& f, PlayerHolder& holder) {
  const GameMapData& map = mapData(f);
  uint64_t regions = f.Global().NavMeshRegions;
  // A reference into the holder, so the correction is also what SpawnPlayer uses afterwards.
  Vec2& position = holder.spawnPosition;
  Fixed h = map.GetHeightForPosition(position, fixed::LARGEST, characterDefinition(f).shape.radius());
  const NavMesh& mesh = map.GetNavmesh(f, position, h);
  // Getting the main mesh back for a place above 0.5 means that this high ground has none of its
  // own. Clamping to the main mesh could then pull the spawn off the roof.
  if ((h > 0.5_fp && &mesh == &map.GetMainNavmesh(f)) || mesh.contains(position, regions)) return;
  // If both searches fail, the position stays as it was. The second starts 5 closer to the origin:
  // from (30, 40) it looks around (27, 36).
  std::optional<Vec2> found = mesh.closestPoint(position, 5, regions);
  if (!found)
    found = mesh.closestPoint(position - position.normalized() * 5, 5, regions);  // towards the middle of the map
  if (found) position = *found;
}

void SpawnPlayer(Frame& f, PlayerHolder& holder) {
  const RuntimePlayer* data = f.GetPlayerOrBotData(holder);
  // Reached with NotConnected when the deadline passes before the player has come. From then on
  // the slot has a bot, and updatePlayerSlot no longer reads commands for it.
  if (!holder.bot && (holder.state == PlayerState::NotConnected || !data)) {
    f.logVerified(
        "#CHARACTER# create bot and spawn player character for not connected player or player without player data");
    CreateHelpers::CreateAndInitBot(f, holder);
    // The pointer from above is out of date or null, as the slot now plays with the data of its
    // bot.
    data = f.GetPlayerOrBotData(holder);
  }
  if (!data) return;
  ClampSpawnpointToNavmesh(f, holder);
  // After a death the entity is kept and reset, so references to it stay valid through all lives.
  if (f.exists(holder.character)) {
    CreateHelpers::ResetOnStartSpawn(f, holder, holder.spawnPosition);
  } else {
    CreateHelpers::CreateCharacter(f, holder, holder.spawnPosition, *data);
    if (f.IsVerified) f.logInfo("{0}", std::string_view(data->PrintData(holder.player)));
  }
  if (holder.bot) f.logVerified("Bot for player {0} started spawning character", holder.player);
  // Sent last, so that listeners find the character in place.
  f.signal(&ISignalOnPlayerCharacterSpawned::OnPlayerCharacterSpawned, holder.player);
}

// Lets the dead player spawn again: chooses his spawn position, and moves his dead character there.
void allowRespawn(Frame& f, PlayerHolder& holder) {
  const GameMapData& map = mapData(f);
  holder.spawnPosition = map.GetRandomPointForPlayer(f, holder.spawnAreaIndex, &f.Global().mapData);
  holder.state = PlayerState::NotSpawned;
  // Keeps PlayerCharacterSystem from completing a landing while the player is still choosing his
  // place.
  if (PlayerCharacter* character = f.get<PlayerCharacter>(holder.character)) character->spawnFrame = INT32_MAX;
  if (Transform2D* transform = f.get<Transform2D>(holder.character)) transform->Position = holder.spawnPosition;
  if (TransformVertical* vertical = f.get<TransformVertical>(holder.character))
    vertical->Position = map.GetHeightForPosition(holder.spawnPosition, 100, characterDefinition(f).shape.radius());
  if (PlunderSpecific* plunder = holder.modeData.get<PlunderSpecific>()) plunder->lostCoins = 0;
  f.raise(EventRespawnAllowed{.forPlayer = uint8_t(holder.player.slot()), .character = holder.character});
}

bool wantsToSpawn(Frame& f, const PlayerHolder& holder) {
  PlayerBot* bot = f.get<PlayerBot>(holder.bot);
  // The time is checked before the target is used up, so a bot that is ready too early keeps its
  // target for later.
  if (!bot || !bot->validMainTarget || f.Config().ToPrespawnTime(f, holder) >= 0) return false;
  // One target is good for one spawn; the next life needs a new one.
  bot->validMainTarget = false;
  return true;
}

// --- Commands

void handle(Frame& f, PlayerHolder& holder, const SpawnCommand& command) {
  // After a death this holds only once allowRespawn has run, so a command sent earlier fails here.
  if (holder.state != PlayerState::NotSpawned) {
    f.logError("try spawn player character while have already spawned one force spawn time is {0}",
               f.Config().ToForceSpawn(f, holder));
    return;
  }
  const LiveData* live = f.get<LiveData>(holder.character);
  const bool keepsHeroes = f.Config().gameType == GameType::Tournament;  // from round to round
  if (live && !keepsHeroes && (live->hp > 0 || !f.Config().AllowRespawn()))
    f.logError("#SPAWN# ERROR, spawn for player {0} that already have spawned character {1}", holder.player,
               holder.character);
  const GameMapData& map = mapData(f);
  if (!map.isOpenToSky(command.position)) {
    f.logError("#SPAWN# try spawn inside dead zone");
    return;
  }
  // A command either picks a place, before spawning is allowed, or asks to spawn, afterwards. A command that comes at
  // the wrong time is ignored.
  if (command.doSpawn != (f.Config().ToPrespawnTime(f, holder) < 0)) return;
  // A wrong place doesn't stop the spawn: the position chosen before stays, and the hero appears
  // there.
  if (map.IsInside(command.position) && map.IsInsidePlayerSpawnarea(command.position, holder.spawnAreaIndex))
    holder.spawnPosition = command.position;
  else f.logError("#SPAWN# CHEATING, TRY SPAWN ON WRONG POSITION, CORRECTING");
  if (command.doSpawn) SpawnPlayer(f, holder);
}

void handle(Frame& f, PlayerHolder& holder, const DoAbilityCommand& command) {
  AbilityController::ProcessAbilityCommand(f, holder, command);
}

void handle(Frame& f, PlayerHolder& holder, const UseHookCommand&) {
  PlayerCharacter* character = f.get<PlayerCharacter>(holder.character);
  // The flag was set by the hero system when it last ran, so the roof was in reach then.
  if (!character || !character->canGrappingHook() || character->canHookOnFrame > f.Number) return;
  character->set(PlayerCharacter::USED_GRAPPING_HOOK, true);
  // Blocks a second use at once. When the hook lets go, updateHook sets a later frame, so the full
  // cooldown follows the pull.
  character->canHookOnFrame = f.In(f.Config().hookCooldown);
}

void handle(Frame& f, PlayerHolder& holder, const EnterVehicleCommand& command) {
  VehicleSystem::TryEnterVehicle(f, holder.player, holder.character, command.vehicle);
}
void handle(Frame& f, PlayerHolder& holder, const LeaveVehicleCommand&) {
  VehicleSystem::LeaveVehicle(f, holder.character);
}

void handle(Frame& f, PlayerHolder& holder, const RespawnCommand&) {
  if (holder.state != PlayerState::Dead || !f.Config().AllowRespawn()) return;
  // Modes without this field are skipped at compile time. The frame is the next one, because
  // updatePlayerSlot has already made its test for this frame, and that test asks for an equal
  // number.
  holder.modeData.visit([&](auto& mode) {
    if constexpr (requires { mode.respanwFrame; }) mode.respanwFrame = f.Number + 1;
  });
}

// The other commands are read by the systems that know what to do with them.
template <class Other> void handle(Frame&, PlayerHolder&, const Other&) {}
}  // namespace

void updatePlayerSlot(Frame& f, PlayerHolder& holder) {
  bool present = !(f.GetPlayerInputFlags(holder.player) & PLAYER_NOT_PRESENT);
  // A slot takes at most one of these two steps in a frame. The respawn asks for the exact frame,
  // so it is allowed once per death.
  if (holder.state == PlayerState::NotConnected && present) holder.state = PlayerState::NotSpawned;
  else if (holder.state == PlayerState::Dead && f.Config().AllowRespawn() &&
           f.Number == f.Config().GetRespawnFrame(holder))
    allowRespawn(f, holder);

  if (holder.bot) {
    if (holder.state == PlayerState::NotSpawned && wantsToSpawn(f, holder)) SpawnPlayer(f, holder);
  } else if (const Command* command = f.GetPlayerCommand(holder.player)) {
    // A command type without a handler of its own ends in the empty template, so a new one
    // compiles but does nothing here.
    std::visit([&](const auto& known) { handle(f, holder, known); }, *command);
    if (isDebugCommand(*command)) runDebugCommand(f, holder, *command);
  }

  // Read after bots and commands, so that a state changed by a spawn above counts and the deadline
  // doesn't spawn the same hero twice. NotConnected is included to fill the slots of absent
  // players.
  bool waits = holder.state == PlayerState::NotSpawned || holder.state == PlayerState::NotConnected;
  if (!waits || !f.Config().IsForceSpawnFrame(f, holder)) return;
  SpawnPlayer(f, holder);
  f.logVerified("#SPAWN# force spawn character for player {0}", holder.player);
}
