/*
 * Sends chat texts and follows each until its echo or its failure. SendMessageWithCustomData
 * remembers the text, sets sendingInProgress and calls the channel's own Send; Updated ends the
 * wait when the echo comes, failSending when the connection or the request fails. ChatChannel goes
 * over the socket and reads its messages from the shared history, while PartyChatChannel hands
 * JSON to the room and keeps its own list. Both tell listeners through the events of the base
 * class.
 */
#include "game/requests/ChatChannels.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/core/Utf8.h"

namespace QV {

static constexpr double SAME_TEXT_PAUSE = 60;
static constexpr size_t PARTY_MESSAGES = 100;

bool ChatChannelBase::SendMessageWithCustomData(const std::string& text, std::map<std::string, std::string> data) {
  // A repeat within 60 seconds is dropped, yet reported as true, even while offline. After a
  // failure m_LastSended is empty, so the same text can be tried again at once.
  if (text == m_LastSended && engine::Time::now() < m_LastSendTime + SAME_TEXT_PAUSE) {
    engine::logWarning("#CHAT# discard message because is same as last one");
    return true;
  }
  if (!isConnected()) {
    engine::logWarning("#CHAT# try send message while not connected to wss");
    return false;
  }
  data[CoreChatMessage::TEXT_DATA_KEY] = text;
  // The card is written last and replaces custom entries of the same name.
  for (auto& [name, value] : m_Author.chatCard()) data[name] = value;
  // All this must be set before Send, which can fail before it returns: failSending does nothing
  // unless sendingInProgress is true, and takes the text from m_LastSended.
  m_LastSended = text;
  m_LastSendTime = engine::Time::now();
  sendingInProgress = true;
  Send({m_Author.playerId(), std::move(data)});
  return true;
}

void ChatChannelBase::Updated(const CoreChatMessage* received, size_t count) {
  m_Count += int64_t(count);
  // An own message with another text doesn't end the wait.
  bool isEcho = received && received->author == m_Author.playerId() &&
                received->value(CoreChatMessage::TEXT_DATA_KEY) == m_LastSended;
  if (sendingInProgress && isEcho) {
    // Cleared before the event, so that a listener already finds the channel free.
    sendingInProgress = false;
    OnSendDone();
  }
  OnNewMessage();
  if (received && !isOwn(*received)) onReceived(*received);
}

// A broken connection may lead here twice: by its status, and by the request that failed.
void ChatChannelBase::failSending() {
  if (!std::exchange(sendingInProgress, false)) return;
  std::string text = std::exchange(m_LastSended, "");
  OnFailedSendMessage(text);
}

// Strictly newer: with times 10, 20, 20, 30 and 20 as the last one seen, the result is 1.
static int countNewer(const std::vector<CoreChatMessage>& messages, int64_t time) {
  return int(std::count_if(messages.begin(), messages.end(),
                           [&](const CoreChatMessage& message) { return message.timestamp > time; }));
}

// ---- Over the socket

ChatChannel::ChatChannel(std::string name, Corvane::Core::WebSocketModule& socket, ChatHistory& history,
                         IChatAuthor& author)
    : ChatChannelBase(std::move(name), author), m_WebSocketModule(socket), m_CoreChatData(history) {
  history.channels[channelName].chatSize = 100;
}

engine::Task<> ChatChannel::Join() {
  const CoreChatMessage* newest = m_CoreChatData.GetNewestMessage(channelName);
  // Passes the time of the newest message that is kept, or 0 if there is none.
  bool isJoined =
      co_await m_WebSocketModule->JoinChannelAsync(channelName, std::to_string(newest ? newest->timestamp : 0));
  UpdateStatus(isJoined);
}

engine::Task<> ChatChannel::Leave() {
  co_await m_WebSocketModule->LeaveChannelAsync(channelName);
  UpdateStatus(false);
}

engine::Task<> ChatChannel::deliver(CoreChatMessage message) {
  bool isSent = co_await m_WebSocketModule->SendChatMessageAsync(channelName, std::move(message));
  // Success isn't reported here, since only the echo in Updated confirms a text.
  if (!isSent) failSending();
}

void ChatChannel::UpdateStatus(bool connected) {
  isOnline = connected;
  engine::logInfo(std::string("#CHAT# update to ") + (connected ? "True" : "False") + " while sending " +
                  (sendingInProgress ? "True" : "False"));
  if (!connected) failSending();
  OnStatusChanged();
}

int ChatChannel::unseenMessages() const {
  const auto& channel = m_CoreChatData.channels[channelName];
  return countNewer(channel.messages, channel.lastShownMessageTime);
}

void ClanChatChannel::Send(CoreChatMessage message) {
  // Added after the author's card, so this role replaces an entry of that name.
  message.data["role"] = std::to_string(m_Author.clanRank());
  ChatChannel::Send(std::move(message));
}

// ---- In a party's room

void PartyChatChannel::Initialize(Raise raise) {
  // Having a way to send isn't enough: isConnected stays false until RoomConnected. The base class
  // goes on counting, so message numbers don't restart with a new room.
  m_Raise = std::move(raise);
  m_Messages.clear();
  m_LastSeenMessage = 0;
  isOnline = false;
}

void PartyChatChannel::RoomConnected() {
  isOnline = true;
  OnStatusChanged();
}

void PartyChatChannel::Deinitialize() {
  Initialize(nullptr);
  OnStatusChanged();
}

void PartyChatChannel::Send(CoreChatMessage message) {
  // No room and a refusal are treated alike; the sender hears of both through OnFailedSendMessage.
  if (!m_Raise || !m_Raise(Corvane::Core::jsonText(message))) failSending();
}

bool PartyChatChannel::receive(const std::string& json, const std::string& author, const std::string& name,
                               int64_t now) {
  CoreChatMessage message;
  try {
    Corvane::Core::readJsonText(json, message);
  } catch (...) {
    engine::logCaught("#CHAT# unreadable message in the party");
    return false;
  }
  // Counts characters, not bytes: 120 pass and 121 are dropped, before anything is stored.
  if (engine::characters(message.value(CoreChatMessage::TEXT_DATA_KEY)).size() > CHAR_LIMIT) return false;
  message.author = author;
  message.data[CoreChatMessage::AUTOR_NAME] = name;
  message.data.erase("t");  // marks news from the server, such as that somebody joined; players mustn't fake them
  message.timestamp = now;
  // Stored before Updated, so that listeners find it in the list and firstNumber fits: after 101
  // messages, 100 are kept and the first has number 1.
  m_Messages.push_back(message);
  if (m_Messages.size() > PARTY_MESSAGES) m_Messages.erase(m_Messages.begin());
  Updated(&message);
  return true;
}

void PartyChatChannel::MarkSeen() {
  // Messages that share the newest one's timestamp count as seen too.
  if (!m_Messages.empty()) m_LastSeenMessage = m_Messages.back().timestamp;
}
int PartyChatChannel::unseenMessages() const { return countNewer(m_Messages, m_LastSeenMessage); }

}  // namespace QV
