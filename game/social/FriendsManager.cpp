#include "game/social/FriendsManager.h"

#include "engine/core/ComponentClass.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/PlayerManager.h"

namespace QV::Meta {

COMPONENT(FriendsManager)

void FriendsManager::Construct(PlayerManager& playerManager, ServerModule& server, GameFlowManager* gameFlow) {
  m_PlayerManager = playerManager;
  m_ServerModule = server;
  m_GameFlowManager = gameFlow;
}

bool FriendsManager::isSocialFeatureUnlocked() const {
  return m_GameFlowManager && m_GameFlowManager->inviteButtonEnabled();
}

void FriendsManager::OnPlayerAcceptJoinCode(const std::string& playerId) {
  if (m_GameFlowManager) (void)m_GameFlowManager->OnPlayerAcceptJoinCode(playerId);
}

}  // namespace QV::Meta
