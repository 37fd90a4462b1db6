#pragma once
// The player's letters. The request for them also brings news of his friends, invitations to parties, and his clan.
//
//   for (const auto& letter : m_InboxManager->allMessages()) rows.push_back(letter);
//   m_InboxManager->ReadMessage(*letter);
//   const bool isClaimed = co_await m_InboxManager->ClaimMessageRewardsAsync(letter);

#include "framework/content/tables/ConstantTables.h"
#include "game/flow/events/IDueAtHome.h"
#include "game/flow/player/PlayerPart.h"
#include "game/requests/SocialServices.h"

namespace QV::Events {
struct InboxChangedEvent {
  // onlyReaded: a letter was read or claimed, but none was added or removed.
  bool onlyReaded = false, removed = false, added = false;
};
}  // namespace QV::Events

namespace QV::Meta {

class FriendsManager;

struct MessageArchiveDataRaw {
  std::map<std::string, Server::DatabaseMessage> messages;  // by their ids
  int64_t nextGlobalMessageCheck = 0;                       // when the server wants to be asked again; 0: it doesn't
  FIELDS(messages, nextGlobalMessageCheck)
};

class InboxManager : public GameManager,
                     public PlayerPart<InboxManager, Server::InboxDataRaw>,
                     public IInbox,
                     public IDueAtHome {
 public:
  using GameManager::disposables;
  using Letter = std::shared_ptr<Server::DatabaseMessage>;  // a window may hold one that is gone
  NEEDS(m_ServerModule, m_Tables, m_FriendsManager, m_ClanManager)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  const std::vector<Letter>& allMessages() const { return m_Messages; }  // the newest first
  bool isInboxUnlocked() const;                                          // the player has played enough battles
  int unreadMessagesOrRewardsAmountSlow() const;
  bool canShowUnreadImportantMessage() const;  // such a letter opens by itself

  void ReadMessage(Server::DatabaseMessage& message);
  engine::Task<bool> ClaimMessageRewardsAsync(Letter message);  // false: there was nothing to claim, or it failed

  void GetAllMessages() override { (void)askServer(); }
  void DeleteMessage(const std::string& messageId) override;  // deletes it on the server only
  void SetMessageResult(const Server::InboxDataRaw& inbox, const JsonPart& archive) override;
  void stopAsking() override { stopRoutines(); }

  DueOrder order() const override { return DueOrder::Letter; }
  bool isDue() const override { return canShowUnreadImportantMessage(); }
  engine::Task<bool> Show() override;

 protected:
  void OnLoaded() override;
  bool shouldLoadNull() const override { return true; }

 private:
  struct Archive : DataAccessObject<Archive, MessageArchiveDataRaw> {
    const MessageArchiveDataRaw& data() const { return m_RawData; }
    bool shouldLoadNull() const override { return true; }  // null: the archive (letters to all players) is empty
    void LoadObject(const AnyRecord& data) override {
      data ? DataAccessObject::LoadObject(data) : Load(MessageArchiveDataRaw());
    }
  };
  int64_t now() const { return int64_t(m_PlayerManager->serverTime.currentTimeStamp()); }
  void AddMessage(const Server::DatabaseMessage& message);
  engine::Task<> askServer();
  engine::Routine CheckInMenuRoutine();
  void check();  // starts CheckInMenuRoutine anew
  int64_t CheckExpired();
  bool merge(const MessageArchiveDataRaw& archive, const Server::InboxDataRaw& inbox);
  bool add(const Server::DatabaseMessage& message);
  void keepFor(Server::DatabaseMessage& message, MessagesConfigIds days) const;

  Archive m_Archive;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<FriendsManager> m_FriendsManager;
  engine::Ref<IClans> m_ClanManager;
  std::vector<Letter> m_Messages;
  int64_t m_NextGlobalMessageTime = 0;  // when the server wants to be asked; 0: it doesn't
  bool m_IsNewsWaiting = false;         // askServer() was called during a request, so another request follows
};

}  // namespace QV::Meta
