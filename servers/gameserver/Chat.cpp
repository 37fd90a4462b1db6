#include "servers/gameserver/Chat.h"

#include <stdexcept>

#include "engine/core/Utf8.h"
#include "framework/server/StompMessage.h"
#include "game/requests/ChatChannels.h"
#include "servers/gameserver/PlayerRecord.h"

using Corvane::Core::TextMap;
using StompHelper::StompFrame;
using StompHelper::StompMessage;
using StompHelper::StompMessageSerializer;

static constexpr size_t LONGEST_MESSAGE = 4096;  // bytes, with the JSON around the player's words
static const std::string TOPIC = "/topic/";

static std::string message(const std::string& destination, const std::string& body) {
  return StompMessageSerializer::Serialize(
      StompMessage(StompFrame::MESSAGE, body, TextMap().set("destination", destination)));
}

void Chat::receive(ChatSession& session, const std::string& text) {
  if (m_Requests.isReplaced(session.token)) throw std::invalid_argument("another device plays with this account");
  StompMessage frame = StompMessageSerializer::Deserialize(text);
  const std::string &id = frame["id"], &destination = frame["destination"];
  if (frame.Command == StompFrame::CONNECT)
    session.send(
        StompMessageSerializer::Serialize(StompMessage(StompFrame::CONNECTED, "", TextMap().set("version", "1.2"))));
  else if (frame.Command == StompFrame::SUBSCRIBE) subscribe(session, id, destination, frame["lastMessageId"]);
  else if (frame.Command == StompFrame::UNSUBSCRIBE) session.subscriptions.erase(id);
  else if (frame.Command == StompFrame::SEND && destination.starts_with("/msg/"))
    say(session, destination.substr(5), frame.Body);
  else if (frame.Command != StompFrame::DISCONNECT)
    throw std::invalid_argument("no command is called " + frame.Command.substr(0, 40));
}

json Chat::recordOf(const ChatSession& session) {
  return json::parse(m_Database.value("SELECT record FROM players WHERE id = ?", {session.playerId}), nullptr, false);
}

// Everybody may use his clan's channel, and the global one unless he was banned from it. Whoever is banned from the
// game may use none.
bool Chat::mayUse(const ChatSession& session, const std::string& channel) {
  const auto found = m_Database.rows(
      "SELECT json_extract(record, '$.allianceId'), json_extract(record, '$.chb') FROM players "
      "WHERE id = ? AND json_extract(record, '$.server.banned') IS NOT 1",
      {session.playerId});
  if (found.empty()) return false;
  const std::string &clan = found[0][0], &isBanned = found[0][1];
  return channel == GLOBAL_CHANNEL ? isBanned != "1" : !channel.empty() && clan == channel;
}

// A client subscribes to "/user/topic/CHANNEL", then to "/topic/CHANNEL". The second subscription sends the channel's
// messages since `newest` to the first destination.
void Chat::subscribe(ChatSession& session, const std::string& id, const std::string& destination,
                     const std::string& newest) {
  static const std::string HISTORY = "/user/topic/";
  bool isHistory = destination.starts_with(HISTORY);
  if (!isHistory && !destination.starts_with(TOPIC)) throw std::invalid_argument("no such destination: " + destination);
  std::string channel = destination.substr((isHistory ? HISTORY : TOPIC).size());
  if (channel != session.playerId && !mayUse(session, channel))
    throw std::invalid_argument("not a channel of this player: " + channel);
  constexpr size_t MOST = 20;  // subscriptions; a client has two for each channel, and one for its player
  if (session.subscriptions.size() >= MOST && !session.subscriptions.contains(id))
    throw std::invalid_argument("too many channels");
  session.subscriptions[id] = destination;
  if (isHistory || newest.empty()) return;
  json history = json::array();
  for (auto& row : m_Database.rows(
           "SELECT text FROM chat WHERE channel = ? AND time > CAST(? AS INTEGER) ORDER BY number", {channel, newest}))
    if (json line = json::parse(row[0], nullptr, false); line.is_object()) history.push_back(std::move(line));
  session.send(message(HISTORY + channel, history.dump()));
}

// The pause is the player's, not the socket's: with twenty sockets he gets no further than with one.
std::chrono::steady_clock::duration Chat::pauseOf(const ChatSession& session) {
  // Each chat line adds a second to m_RestsUntil. The player waits only for what exceeds AT_ONCE, so he can send some
  // lines in a row.
  constexpr auto AT_ONCE = std::chrono::seconds(5);
  const auto now = std::chrono::steady_clock::now();
  std::erase_if(m_RestsUntil, [now](const auto& each) { return each.second < now; });
  const auto rests = m_RestsUntil.find(session.playerId);
  return rests == m_RestsUntil.end() ? now - now : std::max(rests->second - AT_ONCE - now, now - now);
}

// Only the words come from the client. The server adds who says them, and when.
void Chat::say(const ChatSession& session, const std::string& channel, const std::string& body) {
  if (!mayUse(session, channel)) throw std::invalid_argument("not a channel of this player: " + channel);
  if (body.size() > LONGEST_MESSAGE || isTooDeep(body)) throw std::invalid_argument("not a chat message");
  const json said = json::parse(body, nullptr, false), player = recordOf(session);
  const std::string text = textAt(said, "/d/text"), code = textAt(said, "/d/partycode");
  const size_t length = engine::characters(text).size();
  if (length == 0 || length > QV::ChatChannelBase::CHAR_LIMIT) throw std::invalid_argument("not a chat message");
  json data = chatCardOf(player);
  data["text"] = text;
  if (!code.empty() && code == textAt(player, "/player/teamCode")) data["partycode"] = code;
  auto& rests = m_RestsUntil[session.playerId];
  rests = std::max(rests, std::chrono::steady_clock::now()) + std::chrono::seconds(1);
  const ChannelLine line{channel, session.playerId, std::move(data), m_Requests.now()};
  announce(line);
  m_Requests.hear(line);
}

void Chat::announce(const ChannelLine& line) {
  const std::string& channel = line.channel;
  json kept{{"a", line.author}, {"ts", line.time}, {"d", line.data}};
  std::string text = kept.dump(-1, ' ', false, json::error_handler_t::replace);
  m_Database.run("INSERT INTO chat (channel, time, text) VALUES (?, ?, ?)", {channel, kept["ts"].dump(), text});
  m_Database.run(
      "DELETE FROM chat WHERE channel = ?1 AND number <= (SELECT number FROM chat WHERE channel = ?1 ORDER BY number "
      "DESC LIMIT 1 OFFSET 100)",
      {channel});
  publish(channel, text);
}

void Chat::push(const std::string& playerId, int code) { publish(playerId, std::to_string(code)); }

// A line goes only to those who may still use the channel: since he subscribed, a listener may have left the clan, or
// begun to play on another device.
void Chat::publish(const std::string& channel, const std::string& body) {
  const std::string destination = TOPIC + channel, text = message(destination, body);
  for (ChatSession* session : m_Sessions) {
    const auto listens = [&](const auto& subscription) { return subscription.second == destination; };
    const auto count = std::ranges::count_if(session->subscriptions, listens);
    if (count == 0 || m_Requests.isReplaced(session->token)) continue;
    if (channel != session->playerId && !mayUse(*session, channel)) continue;
    for (auto i = count; i > 0; i--) session->send(text);
  }
}
