#pragma once
// Chat channels, in which players write to each other. A channel sends texts, tells when they were delivered, and keeps
// what was written:
//
//   if (!channel.SendMessage("hello")) showOffline();
//
// A text counts as sent when the server's echo of it arrives; until then, sendingInProgress is true.

#include "engine/core/Event.h"
#include "framework/server/WebSocketModule.h"

namespace QV {
using Corvane::Core::CoreChatMessage;
using ChatHistory = Corvane::Core::CoreChatData<CoreChatMessage>;

// Who writes: the player as others see him in a chat.
struct IChatAuthor {
  virtual ~IChatAuthor() = default;
  virtual std::string playerId() const = 0;
  virtual std::map<std::string, std::string> chatCard() const = 0;  // name, level, vip, ico, title, flag, rank
  virtual int clanRank() const = 0;
};

class ChatChannelBase : public engine::Referable {
 public:
  static constexpr size_t CHAR_LIMIT = 120;  // of a text; the server and the other players' games refuse longer ones
  ChatChannelBase(std::string name, IChatAuthor& author) : channelName(std::move(name)), m_Author(author) {}
  bool SendMessage(const std::string& text) { return SendMessageWithCustomData(text, {}); }
  bool SendMessageWithCustomData(const std::string& text, std::map<std::string, std::string> data);
  void Updated(const CoreChatMessage* received, size_t count = 1);  // null: `count` old messages came at once

  virtual bool isConnected() const = 0;
  virtual int unseenMessages() const = 0;
  virtual std::vector<CoreChatMessage> GetAllMessages() const = 0;
  // The number of the first message that is kept. Each keeps its number when older ones drop out.
  int64_t firstNumber() const { return m_Count - int64_t(GetAllMessages().size()); }
  bool isOwn(const CoreChatMessage& message) const { return message.author == m_Author.playerId(); }

  const std::string channelName;
  bool sendingInProgress = false, isOnline = false;
  engine::Event<> OnNewMessage, OnSendDone, OnStatusChanged;
  engine::Event<const CoreChatMessage&> onReceived;       // somebody else has just written it
  engine::Event<const std::string&> OnFailedSendMessage;  // called with the text that wasn't sent

 protected:
  virtual void Send(CoreChatMessage message) = 0;
  void failSending();
  IChatAuthor& m_Author;

 private:
  std::string m_LastSended;
  double m_LastSendTime = -1e9;
  int64_t m_Count = 0;  // messages that Updated() has counted, including those no longer kept
};

// A channel over the server's socket, whose history is kept on the device.
class ChatChannel : public ChatChannelBase {
 public:
  ChatChannel(std::string name, Corvane::Core::WebSocketModule& socket, ChatHistory& history, IChatAuthor& author);
  engine::Task<> Join();
  engine::Task<> Leave();
  void UpdateStatus(bool connected);

  bool isConnected() const override { return m_WebSocketModule->isConnected(); }
  int unseenMessages() const override;
  std::vector<CoreChatMessage> GetAllMessages() const override { return m_CoreChatData.channels[channelName].messages; }

 protected:
  void Send(CoreChatMessage message) override { (void)deliver(std::move(message)); }

 private:
  engine::Task<> deliver(CoreChatMessage message);
  engine::Ref<Corvane::Core::WebSocketModule> m_WebSocketModule;
  ChatHistory& m_CoreChatData;
};

class ClanChatChannel : public ChatChannel {
 public:
  using ChatChannel::ChatChannel;

 protected:
  void Send(CoreChatMessage message) override;
};

// The party's chat, in the party's room of the realtime service. Its messages aren't kept on the device.
class PartyChatChannel : public ChatChannelBase {
 public:
  explicit PartyChatChannel(IChatAuthor& author) : ChatChannelBase("LOCAL_PARTY_CHAT", author) {}

  using Raise = std::function<bool(const std::string& json)>;  // to all in the room, also the sender; false: refused
  void Initialize(Raise raise);
  void RoomConnected();
  void Deinitialize();
  // False: `json` is no message. Author and name are those that the room tells, not those in the text.
  bool receive(const std::string& json, const std::string& author, const std::string& name, int64_t now);
  void MarkSeen();

  bool isConnected() const override { return m_Raise && isOnline; }
  int unseenMessages() const override;
  std::vector<CoreChatMessage> GetAllMessages() const override { return m_Messages; }

 protected:
  void Send(CoreChatMessage message) override;

 private:
  Raise m_Raise;  // sends a message to the party's room; empty: the player isn't in such a room
  std::vector<CoreChatMessage> m_Messages;
  int64_t m_LastSeenMessage = 0;
};

}  // namespace QV
