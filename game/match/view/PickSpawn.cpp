#include "game/match/view/PickSpawn.h"

#include "engine/core/ComponentClass.h"
#include "game/match/hub/Units.h"
#include "simulation/model/Commands.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Game {

COMPONENT(PickSpawn)

void PickSpawn::Construct(PlayerCamera& camera, MatchRunner& runner) {
  m_PlayerCamera = &camera;
  runner.ViewUpdated.add(this, [this](const Moment& moment) { OnUpdateGame(moment); });
}

void PickSpawn::SkipSpawnPick(EntityRef character, PlayerRef player, uint8_t team, PlayerRef nextToSpectate) {
  m_PlayerCamera->Reset();
  m_PlayerCamera->ShowForPlayer(character, player, true, team, false);
  m_PlayerCamera->playerToSpectate = nextToSpectate;
  m_PlayerCamera->object().setActive(true);
  Hide();
}

void PickSpawn::OnUpdateGame(const Moment& moment) {
  if (!m_IsPicking || !moment.local.valid()) return;
  const PlayerHolder& holder = moment.now.Global().playerHolders[moment.local];
  if (!moment.now.exists(holder.character)) return spawn(moment, holder);
  m_PlayerCamera->SetPlayerAndActivate(moment.local, false);
  m_PlayerCamera->ShowForPlayer(holder.character, moment.local, true, holder.team, false);
  Hide();
}

// A place is known from the start; he lands there as soon as the match allows it.
void PickSpawn::spawn(const Moment& moment, const PlayerHolder& holder) {
  if (holder.state != PlayerState::NotSpawned) return;
  m_PlayerCamera->object().setPosition(toWorld(holder.spawnPosition));
  m_PlayerCamera->SetPlayerAndActivate(moment.local, false);
  if (holder.bot || moment.now.Number - m_AskedOn < moment.now.UpdateRate() / 2) return;
  m_AskedOn = moment.now.Number;
  moment.game.SendCommand(CommandFactories(moment.now.Config()).write(SpawnCommand{holder.spawnPosition, true}));
}

}  // namespace QV::Game
