#pragma once
// The player's letters. What asks for them brings also what others want of him: friends, invitations, his clan.

#include "framework/core/Scene.h"
#include "game/requests/SocialServices.h"

namespace Corvane::Core {
class ServerModule;
}

namespace QV::Events {
struct InboxChangedEvent {
  bool onlyReaded = false, removed = false, added = false;
};
}  // namespace QV::Events

namespace QV::Meta {
using namespace Corvane::Core;

class PlayerManager;

class InboxManager : public GameManager, public IInbox {
 public:
  void Construct(PlayerManager& playerManager, ServerModule& server, IFriends& friends, IClans& clans);

  const std::vector<std::shared_ptr<Server::DatabaseMessage>>& allMessages() const { return m_Messages; }  // new first
  bool isInboxUnlocked() const { return false; }
  int unreadMessagesOrRewardsAmountSlow() const { return 0; }
  bool canShowUnreadImportantMessage() const { return false; }

  void ReadMessage(Server::DatabaseMessage&) {}
  engine::Task<bool> ClaimMessageRewardsAsync(std::shared_ptr<Server::DatabaseMessage>) { co_return false; }
  void AddMessage(Server::DatabaseMessage) {}  // that came with the reply of a feature

  void GetAllMessages() override;
  void DeleteMessage(const std::string& messageId) override;
  void SetMessageResult(const Server::InboxDataRaw&, const JsonPart&) override {}
  void StopRoutines() override {}

 private:
  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<IFriends> m_Friends;
  engine::Ref<IClans> m_Clans;
  std::vector<std::shared_ptr<Server::DatabaseMessage>> m_Messages;
};

}  // namespace QV::Meta
