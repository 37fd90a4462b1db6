#pragma once
// Hears at once when a friend comes with the player's code, and opens a party for him. The rest of what the server
// tells of friends, letters and clans is for their own services.

#include "game/requests/ConnectionManager.h"

namespace Corvane::Core {
class PlayerLogin;
class ServerModule;
}  // namespace Corvane::Core
namespace QV::Meta {
class PlayerManager;
}

namespace QV {
class GameFlowManager;

class PartyCalls : public Corvane::Core::GameManager,
                   public IChatSession,
                   public IInbox,
                   public IFriends,
                   public IClans {
 public:
  void Construct(Corvane::Core::ServerModule& server, Corvane::Core::PlayerLogin& login,
                 Meta::PlayerManager& playerManager, GameFlowManager& gameFlow);

  std::string playerId() const override;
  std::string token() const override;
  std::map<std::string, std::string> chatCard() const override { return {}; }
  int clanRank() const override { return 0; }
  bool isChatBanned() const override { return true; }  // nobody sees the chat yet
  void UpdateFromChat(const CoreChatMessage&) override {}

  void GetAllMessages() override;
  void DeleteMessage(const std::string& messageId) override;
  void SetMessageResult(const Server::InboxDataRaw&, const JsonPart&) override {}
  void StopRoutines() override {}

  void OnPlayerAcceptJoinCode(const std::string& playerId) override;
  void ForceRefreshFriends() override {}
  void LoadFriends(const JsonPart&) override {}
  void LoadRequests(const JsonPart&) override {}
  void PartyInviteReceived(const std::string&) override {}

  void GetJoinRequests() override {}
  void LoadJoinRequests(const JsonPart&) override {}
  void ForceRefreshClanData(bool) override {}
  void MarkChanged(int) override {}
  void SetNextWarCheck(int64_t) override {}

 private:
  engine::Ref<Corvane::Core::ServerModule> m_ServerModule;
  engine::Ref<Corvane::Core::PlayerLogin> m_Login;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  engine::Ref<GameFlowManager> m_GameFlowManager;
};

}  // namespace QV
