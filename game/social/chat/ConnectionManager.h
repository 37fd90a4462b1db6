#pragma once
// Keeps the socket open while the player is in the menu, opens it again when it was lost, turns the server's pushes
// into refreshes, and owns the chat.

#include "framework/modules/Scene.h"
#include "game/requests/ChatChannels.h"
#include "game/requests/SocialServices.h"

namespace QV {

// What ConnectionManager needs to know of the player.
struct IChatSession : IChatAuthor {
  virtual std::string token() const = 0;
  virtual bool isChatBanned() const = 0;
  virtual void UpdateFromChat(const CoreChatMessage& message) = 0;  // remembers what the message tells of its author
};

// Another member of the party has just written in its chat.
struct PartyMessageReceived {
  CoreChatMessage message;
};

class ConnectionManager : public Corvane::Core::GameManager {
 public:
  static constexpr int MESSAGE_REFRESH_FRIENDS = 2, MESSAGE_CLAN_REQUEST = 3;
  static constexpr char GLOBAL_CHANNEL[] = "QV_1_GLOBAL";

  NEEDS(m_EventAggregator, m_WebSocketModule, m_PersistenceModule, m_Session, m_InboxManager, m_FriendsManager,
        m_ClanManager)
  engine::Task<> InitAsync() override;
  void DoUpdate() override;
  void OnQuit() override { saveChat(); }

  void Connect();
  void Disconnect();
  void ChatSnown(const std::string& channelName);  // the player has read this channel
  void CustomMessageReceived();                    // a message has come in the party's chat

  std::unique_ptr<ChatChannel> globalChat;
  std::unique_ptr<PartyChatChannel> partyChat;
  std::unique_ptr<ClanChatChannel> clanChannel;  // none outside a clan
  engine::Event<> OnSeenChanged;

 private:
  ChatChannel* channel(const std::string& name) const;
  void subscribed(bool isSubscribed);
  void closed();
  void reconnectLater();
  engine::Task<> reconnect(int attempt);
  void command(int code);
  void clanChanged(const ClanStateChanged& state);
  void clearClanChannel();
  void received(const std::string& channelId, const std::vector<CoreChatMessage>& messages, bool isHistory);
  void followClan(const CoreChatMessage& message);
  void saveChatSoon();
  void saveChat();

  engine::Ref<Corvane::Core::WebSocketModule> m_WebSocketModule;
  engine::Ref<Corvane::Core::PersistenceModule> m_PersistenceModule;
  engine::Ref<IChatSession> m_Session;
  engine::Ref<IInbox> m_InboxManager;
  engine::Ref<IFriends> m_FriendsManager;
  engine::Ref<IClans> m_ClanManager;
  ChatHistory m_CoreChatData;
  std::optional<double> m_ChatSaveTime;  // when the chats are to be saved; none: nothing has changed
  bool m_NeedSubscibe = false;           // the connection is wanted
  int m_Attempt = 0;                     // number of the latest attempt to connect; older ones have ended
};

}  // namespace QV
