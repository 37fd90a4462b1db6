/*
 * Measures the time since the last server action that changed data, and sends a
 * StatusRefreshAction when the interval is over. The listener from InitAsync sets the time and
 * DoUpdate clears it, so that later frames don't send the report again.
 */
#include "game/flow/gameflow/StatusUpdater.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/server/ServerModule.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/AccountRequests.h"

namespace QV::Meta {

COMPONENT(StatusUpdater)

engine::Task<> StatusUpdater::InitAsync() {
  hear<ServerAction>([this](const ServerAction& action) {
    if (dynamic_cast<const Server::IDataChangeServerAction*>(&action)) m_LastRefreshTime = engine::Time::unscaledNow();
  });
  co_return;
}

void StatusUpdater::DoUpdate() {
  if (!m_LastRefreshTime || m_ServerModule->isProcessing()) return;
  // Chosen anew on each call: 200 s after a change nothing is due in a battle, but a report is due
  // as soon as the battle is left.
  const double interval = m_GameFlowManager->isInGameState() ? BATTLE_INTERVAL : REFRESH_INTERVAL;
  if (engine::Time::unscaledNow() <= *m_LastRefreshTime + interval) return;
  m_LastRefreshTime.reset();  // the request's own success starts the next interval
  if (m_PlayerManager->waitForPlayerData().isDone())
    (void)m_ServerModule->LoadRequest(std::make_shared<Server::StatusRefreshAction>());
}

}  // namespace QV::Meta
