#pragma once
// Who the player is in the chats, and what they tell of others.

#include "game/requests/ConnectionManager.h"

namespace Corvane::Core {
class PlayerLogin;
}
namespace QV::Meta {
class PlayerManager;
}

namespace QV {

class ChatSession : public Corvane::Core::GameManager, public IChatSession {
 public:
  void Construct(Corvane::Core::PlayerLogin& login, Meta::PlayerManager& playerManager);

  std::string playerId() const override;
  std::string token() const override;
  std::map<std::string, std::string> chatCard() const override { return {}; }
  int clanRank() const override { return 0; }
  bool isChatBanned() const override { return true; }  // nobody sees the chat yet
  void UpdateFromChat(const CoreChatMessage&) override {}

 private:
  engine::Ref<Corvane::Core::PlayerLogin> m_Login;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
};

}  // namespace QV
