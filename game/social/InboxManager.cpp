#include "game/social/InboxManager.h"

#include "engine/core/ComponentClass.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/SocialRequests.h"

namespace QV::Meta {

COMPONENT(InboxManager)

void InboxManager::Construct(PlayerManager& playerManager, ServerModule& server, IFriends& friends, IClans& clans) {
  m_PlayerManager = playerManager;
  m_ServerModule = server;
  m_Friends = friends;
  m_Clans = clans;
}

void InboxManager::GetAllMessages() {
  (void)m_ServerModule->LoadRequest(
      std::make_shared<Server::GetAllMessagesAction>(*this, *m_Friends, *m_Clans, false, false));
}

void InboxManager::DeleteMessage(const std::string& messageId) {
  (void)m_ServerModule->LoadRequest(std::make_shared<Server::DeleteMessageAction>(messageId));
}

}  // namespace QV::Meta
