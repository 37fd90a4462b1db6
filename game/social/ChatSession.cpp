#include "game/social/ChatSession.h"

#include "engine/core/ComponentClass.h"
#include "framework/accounts/PlayerLogin.h"
#include "game/flow/player/PlayerManager.h"

namespace QV {

COMPONENT(ChatSession)

void ChatSession::Construct(Corvane::Core::PlayerLogin& login, Meta::PlayerManager& playerManager) {
  m_Login = login;
  m_PlayerManager = playerManager;
}

std::string ChatSession::playerId() const { return m_PlayerManager->data.playerId(); }
std::string ChatSession::token() const { return m_Login->loginData.GetLogin().token; }

}  // namespace QV
