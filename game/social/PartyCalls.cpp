/*
 * Gives a connection the player's id and token, and passes a friend's use of the join code on to
 * the GameFlowManager. This one object stands in as inbox, friends and clans for the request it
 * sends.
 */
#include "game/social/PartyCalls.h"

#include "engine/core/ComponentClass.h"
#include "framework/accounts/PlayerLogin.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/SocialRequests.h"

namespace QV {

COMPONENT(PartyCalls)

void PartyCalls::Construct(Corvane::Core::ServerModule& server, Corvane::Core::PlayerLogin& login,
                           Meta::PlayerManager& playerManager, GameFlowManager& gameFlow) {
  m_ServerModule = server;
  m_Login = login;
  m_PlayerManager = playerManager;
  m_GameFlowManager = gameFlow;
}

std::string PartyCalls::playerId() const { return m_PlayerManager->data.playerId(); }
// Read from the login at each call, so a later connection gets the token that is current then.
std::string PartyCalls::token() const { return m_Login->loginData.GetLogin().token; }

// The two false values leave out the friends and friend requests, which this class would ignore
// anyway.
void PartyCalls::GetAllMessages() {
  (void)m_ServerModule->LoadRequest(std::make_shared<Server::GetAllMessagesAction>(*this, *this, *this, false, false));
}
void PartyCalls::DeleteMessage(const std::string& messageId) {
  (void)m_ServerModule->LoadRequest(std::make_shared<Server::DeleteMessageAction>(messageId));
}
void PartyCalls::OnPlayerAcceptJoinCode(const std::string& playerId) {
  (void)m_GameFlowManager->OnPlayerAcceptJoinCode(playerId);
}

}  // namespace QV
