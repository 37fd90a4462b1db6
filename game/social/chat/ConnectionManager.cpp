/*
 * Keeps the websocket connected and hands on what it brings: commands to the inbox, friends and
 * clans, and chat messages to the stored history, the session and the open channel. A successful
 * subscription asks for letters and joins the channels. A refused one, or a closed connection,
 * leads to a new attempt until Disconnect is called. Changes to the history only set a time for
 * saving, and DoUpdate saves when that time has passed.
 */
#include "game/social/chat/ConnectionManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

namespace QV {

COMPONENT(ConnectionManager)

using namespace Corvane::Core;

engine::Task<> ConnectionManager::InitAsync() {
  hear<WebsocketSubscribedEvent>([this](auto& event) { subscribed(event.success); });
  hear<WebsocketClosedEvent>([this](auto&) { closed(); });
  hear<ServerCommandReceivedEvent>([this](auto& event) { command(event.command); });
  hear<ChatHistoryReceivedEvent<CoreChatMessage>>(
      [this](auto& event) { received(event.channelId, event.messages, true); });
  hear<ChatMessageReceivedEvent<CoreChatMessage>>(
      [this](auto& event) { received(event.channelId, {event.message}, false); });
  hear<ClanStateChanged>([this](auto& event) { clanChanged(event); });

  m_CoreChatData = m_PersistenceModule->Load<ChatHistory>("CoreChatData`1");
  // The session hears the stored messages first, so it knows what they tell before the server
  // sends anything.
  for (const auto& [name, channel] : m_CoreChatData.channels)
    for (const CoreChatMessage& message : channel.messages) m_Session->UpdateFromChat(message);
  globalChat = std::make_unique<ChatChannel>(GLOBAL_CHANNEL, *m_WebSocketModule, m_CoreChatData, *m_Session);
  partyChat = std::make_unique<PartyChatChannel>(*m_Session);
  partyChat->OnNewMessage.add(this, [this] { CustomMessageReceived(); });
  co_return;
}

// Null for other names, such as a clan the player has just left. The party chat isn't found here
// either: its messages come through CustomMessageReceived.
ChatChannel* ConnectionManager::channel(const std::string& name) const {
  if (name == GLOBAL_CHANNEL) return globalChat.get();
  return clanChannel && clanChannel->channelName == name ? clanChannel.get() : nullptr;
}

// ---- The connection

void ConnectionManager::Connect() {
  engine::logInfo("#Connection# connect call");
  if (m_WebSocketModule->isConnected()) return;
  // Set before connecting, so that an attempt which ends in a closed event is repeated.
  m_NeedSubscibe = true;
  m_WebSocketModule->Connect(m_Session->playerId(), m_Session->token());
}

void ConnectionManager::Disconnect() {
  engine::logInfo("#Connection# disconect call");
  // Cleared before the socket is closed, or the closed event would start a reconnection. The
  // raised attempt number ends one that is already waiting.
  m_NeedSubscibe = false;
  m_Attempt++;
  saveChat();
  m_WebSocketModule->Disconnect();
  m_InboxManager->stopAsking();
}

void ConnectionManager::subscribed(bool isSubscribed) {
  engine::logInfo(std::string("WSS ok? ") + (isSubscribed ? "True" : "False"));
  if (!isSubscribed) {
    m_WebSocketModule->Disconnect();
    return reconnectLater();
  }
  if (!m_WebSocketModule->isConnected()) return;  // the connection was closed while the subscription was sent
  // Asked after each new connection, because commands sent while there was none didn't arrive.
  m_InboxManager->GetAllMessages();
  // A ban keeps the player out of the global chat only; the clan's channel is joined all the same.
  if (!m_Session->isChatBanned()) (void)globalChat->Join();
  if (clanChannel) (void)clanChannel->Join();
}

void ConnectionManager::closed() {
  globalChat->UpdateStatus(false);
  if (clanChannel) clanChannel->UpdateStatus(false);
  engine::logInfo(std::string("WSS closed, need reconnect ") + (m_NeedSubscibe ? "True" : "False"));
  reconnectLater();
}

// A refused subscription may be followed by a closed event, and both come here. If they start
// attempts 4 and 5, the 4 finds another number after its pause and ends, so one goes on.
void ConnectionManager::reconnectLater() {
  if (m_NeedSubscibe) (void)reconnect(++m_Attempt);
}

engine::Task<> ConnectionManager::reconnect(int attempt) {
  bool hasNetwork = false;
  while (!hasNetwork) {
    co_await engine::seconds(5);
    if (attempt != m_Attempt) co_return;
    // A device that offers no such check counts as having a network; otherwise the loop would
    // never end there.
    hasNetwork = !engine::Device::get().hasNetwork || engine::Device::get().hasNetwork();
    engine::logInfo(std::string("#Connection# is internet accessible for reconnect ") +
                    (hasNetwork ? "True" : "False"));
  }
  if (m_NeedSubscibe && !m_WebSocketModule->isConnecting()) Connect();
}

void ConnectionManager::command(int code) {
  if (code == ServerCommandReceivedEvent::GET_ALL_MESSAGES) m_InboxManager->GetAllMessages();
  else if (code == MESSAGE_REFRESH_FRIENDS) m_FriendsManager->ForceRefreshFriends();
  else if (code == MESSAGE_CLAN_REQUEST) m_ClanManager->GetJoinRequests();
  else engine::logError("#WSS# unimplemented message code " + std::to_string(code));
}

// ---- The chat

// Saving takes as long as a frame, or several, and a busy chat gets new messages every second: so they are saved
// together. What is lost with a crash comes again when the server next sends the channel's history.
void ConnectionManager::saveChatSoon() {
  constexpr double PAUSE = 10;  // seconds
  // Later changes don't move the time, so a busy chat can't put off saving forever: changes at 100
  // and 108 are both saved soon after 110.
  if (!m_ChatSaveTime) m_ChatSaveTime = engine::Time::unscaledNow() + PAUSE;
}
void ConnectionManager::DoUpdate() {
  if (m_ChatSaveTime && engine::Time::unscaledNow() > *m_ChatSaveTime) saveChat();
}
void ConnectionManager::saveChat() {
  // Clears the time as it tests it, so nothing is written when there is no unsaved change.
  if (std::exchange(m_ChatSaveTime, std::nullopt)) m_PersistenceModule->Save("CoreChatData`1", m_CoreChatData);
}

void ConnectionManager::clanChanged(const ClanStateChanged& state) {
  // On a move from one clan to another, the old channel goes here and the new one is made below.
  // News about the same clan leaves the channel alone.
  if (clanChannel && (!state.isInClan || clanChannel->channelName != state.clanId)) clearClanChannel();
  // The player may also have left a clan while the game wasn't running.
  const auto isLeft = [&](const auto& kept) {
    return kept.first != GLOBAL_CHANNEL && !(state.isInClan && kept.first == state.clanId);
  };
  if (std::erase_if(m_CoreChatData.channels, isLeft) > 0) saveChatSoon();
  if (!state.isInClan || clanChannel) return;
  clanChannel = std::make_unique<ClanChatChannel>(state.clanId, *m_WebSocketModule, m_CoreChatData, *m_Session);
  // Without a connection, subscribed() joins the channel later.
  if (m_WebSocketModule->isConnected()) (void)clanChannel->Join();
}

void ConnectionManager::clearClanChannel() {
  // A copy, because the channel that owns the name is destroyed before the name is used.
  std::string name = clanChannel->channelName;
  clanChannel.reset();
  (void)m_WebSocketModule->LeaveChannelAsync(name);
}

// A message for a channel that isn't open is still stored and shown to the session. A history may
// be empty, but a live call must bring a message, since the first one is used.
void ConnectionManager::received(const std::string& channelId, const std::vector<CoreChatMessage>& messages,
                                 bool isHistory) {
  for (const CoreChatMessage& message : messages) {
    m_CoreChatData.AddMessage(channelId, message);
    m_Session->UpdateFromChat(message);
  }
  if (ChatChannel* present = channel(channelId)) {
    present->Updated(isHistory ? nullptr : &messages[0], messages.size());
    OnSeenChanged();
  }
  saveChatSoon();
  // Histories are left out, or joins and departures from long ago would be counted again.
  if (!isHistory) followClan(messages[0]);
}

// Some messages in a clan's channel come from the server, and tell what happened to the clan's members.
void ConnectionManager::followClan(const CoreChatMessage& message) {
  std::string type = message.value("t");
  // Only one to three digits get through, so stoi can't throw: "12" passes, "1a" and "1234" don't.
  if (type.empty() || type.find_first_not_of("0123456789") != type.npos || type.size() > 3) return;
  using enum ClanChatMessageType;
  switch (ClanChatMessageType(std::stoi(type))) {
    case ClanJoined:
    case ClanAccepted: return m_ClanManager->MarkChanged(1);
    case ClanKicked:
      if (message.author == m_Session->playerId()) return;  // ClanManager knows whom the player threw out
      [[fallthrough]];
    case ClanLeft: return m_ClanManager->MarkChanged(-1);
    case Promoted:
    case Demoted:
      m_ClanManager->MarkChanged(0);
      // A new rank of the player himself needs fresh clan data; for others the mark is enough.
      if (message.value("u2id") == m_Session->playerId()) m_ClanManager->ForceRefreshClanData(false);
      return;
    case ClanLevelUp: return m_ClanManager->ForceRefreshClanData(false);
    default: return;
  }
}

void ConnectionManager::CustomMessageReceived() {
  // Needs at least one message in the party chat, which holds as this runs when a new one has
  // come.
  const CoreChatMessage newest = partyChat->GetAllMessages().back();
  m_Session->UpdateFromChat(newest);
  OnSeenChanged();
  if (!partyChat->isOwn(newest)) m_EventAggregator->Publish(PartyMessageReceived{newest});
}

// Takes the newest message's time as seen. An empty history or an unknown channel changes nothing,
// and the party chat, which isn't among the stored channels, keeps its own mark.
void ConnectionManager::ChatSnown(const std::string& channelName) {
  auto known = m_CoreChatData.channels.find(channelName);
  if (known != m_CoreChatData.channels.end()) {
    const CoreChatMessage* newest = known->second.GetNewestMessage();
    if (!newest) return;
    known->second.lastShownMessageTime = newest->timestamp;
    saveChatSoon();
  } else if (channelName == partyChat->channelName) {
    partyChat->MarkSeen();
  } else {
    return;
  }
  OnSeenChanged();
}

}  // namespace QV
