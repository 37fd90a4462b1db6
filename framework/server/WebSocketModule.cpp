/*
 * Runs a STOMP session over one web socket. Connect sets the address and opens the socket; once it
 * is open, the handler from Init subscribes to the player's own channel, and joining, leaving and
 * chatting go out as further frames through send. Incoming text goes to receive, which sorts it by
 * destination into server commands, published as events, and chat, given to chatParser. Init has
 * to come first, because it creates the socket: without one, Connect does nothing and send answers
 * false. The player id from Connect decides both what is subscribed to and which messages count as
 * commands.
 */
#include "framework/server/WebSocketModule.h"

#include <charconv>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/server/StompMessage.h"

namespace Corvane::Core {

COMPONENT(WebSocketModule)

using StompHelper::StompFrame;
using StompHelper::StompMessage;
using StompHelper::StompMessageSerializer;

static const std::string TAG = "#WebSocket# ";

void WebSocketModule::Init(ModuleManager& moduleManager) {
  BaseModule::Init(moduleManager);
  // A parser that was set before Init is kept.
  if (!chatParser) chatParser = std::make_unique<ChatParser>(m_Core->eventAggregator);
  m_Ws = std::make_unique<WebSocketClient>();
  // The handlers hold a bare `this`, so they may only run while the module lives.
  m_Ws->onOpen = [this] {
    // The handler can't wait for the result and drops it. SubscribeAsync itself logs a failure and
    // publishes the outcome.
    if (autoSubscribe) (void)SubscribeAsync();
  };
  m_Ws->onMessage = [this](const std::string& text) { receive(text); };
  m_Ws->onError = [](const std::string& error) { engine::logError(TAG + "Connection error: " + error); };
  m_Ws->onClose = [this](int code, const std::string& reason) {
    engine::logInfo(TAG + "Connection closed " + std::to_string(code) + ", " + reason);
    Publish(WebsocketClosedEvent{code});
  };
}

// Only closes the connection, and keeps the socket: destroying the socket waits for its thread, which may still be
// looking up a host name, and the window would freeze. The module destroys the socket later, when the window is gone.
void WebSocketModule::OnQuit() { Disconnect(); }

// ---- The connection

void WebSocketModule::Connect(const std::string& playerId, const std::string& token) {
  if (!m_Ws) return;
  // Has to be set before the socket opens, because SubscribeAsync, started by onOpen, builds its
  // destination from it.
  m_PlayerId = playerId;
  m_Ws->url = m_ServerModule->enviroment->wsUrl + "/" + m_ServerModule->clientVersion->pathPiece() + "/chat/websocket";
  m_Ws->certificate = m_ServerModule->enviroment->certificateText();
  engine::logInfo(TAG + "Web socket url = " + m_Ws->url);
  // The token goes into these arguments and not into the URL, which has just been logged.
  m_Ws->Connect({playerId, token, "token=" + token + "; playerId=" + playerId});
}

engine::Task<bool> WebSocketModule::ConnectAsync(std::string playerId, std::string token) {
  Connect(playerId, token);
  // Waits for the end of Connecting, whichever way it ends: Open gives true, another state false.
  // Without a socket the state is Closed, so the answer is false at once.
  co_await engine::until([this] { return !isConnecting(); });
  co_return isConnected();
}

void WebSocketModule::Disconnect() {
  if (m_Ws) m_Ws->close();
}

engine::Task<bool> WebSocketModule::send(StompMessage message) {
  std::string text;
  // A message that can't be serialized counts as unsent: the reason goes to the log, and the
  // caller only sees false.
  try {
    text = StompMessageSerializer::Serialize(message);
  } catch (...) {
    engine::logCaught(TAG + "a message that can't be sent");
    co_return false;
  }
  if (!m_Ws) co_return false;
  // Shared, because both this coroutine and the socket's callback hold it, and either may be done
  // with it last. The coroutine resumes only when the callback has been called.
  auto sent = std::make_shared<engine::Completion<bool>>();
  m_Ws->Send(std::move(text), [sent](bool isSent) { sent->complete(isSent); });
  bool isSent = co_await sent->task();
  co_return isSent;
}

// Introduces the client, then subscribes to the player's channel. Doesn't wait for the server's answers: it is enough
// that both messages were sent.
engine::Task<bool> WebSocketModule::SubscribeAsync() {
  // STOMP wants CONNECT before any other frame, so SUBSCRIBE waits until this one was sent, and is
  // left out if it wasn't.
  bool isSent =
      co_await send(StompMessage(StompFrame::CONNECT, "", TextMap().set("accept-version", "1.2").set("host", "")));
  // Names the step under way, so that one log line below serves both steps.
  const char* failure = "Couldn't connect to websocket server!";
  if (isSent) {
    failure = "Couldn't subscribe to room on websocket server";
    // For player 42 the destination is "/topic/42". receive compares the same id with the
    // destination to recognise commands.
    isSent = co_await send(StompMessage(StompFrame::SUBSCRIBE, "",
                                        TextMap().set("id", "sub-0").set("destination", "/topic/" + m_PlayerId)));
  }
  if (isSent) engine::logInfo(TAG + "Successfully established connection to websocket server");
  else if (isConnected()) engine::logError(TAG + failure);  // otherwise the connection was closed, which is no error
  // Published after a failure too, so that a listener learns of either outcome.
  Publish(WebsocketSubscribedEvent{isSent});
  co_return isSent;
}

// ---- Channels

// The connection is closed when the player goes into a battle. So it is no error if a message can't be sent then.
static void tellUnsent(bool isConnected, const std::string& what) {
  // The callers read the state after the failed send: if the socket is still open, something is
  // wrong, otherwise a note is enough.
  isConnected ? engine::logError(TAG + "ERROR, " + what) : engine::logInfo(TAG + "closed: " + what);
}

// The strings are taken by value: they are still needed after a co_await, when the caller's own
// may be gone.
engine::Task<bool> WebSocketModule::JoinChannelAsync(std::string channelName, std::string newestMessageTimestamp) {
  engine::logInfo(TAG + "Joining channel " + channelName + ", newest message at " + newestMessageTimestamp);
  TextMap history, channel;
  // For channel "a" the two subscriptions are "sub-user-a" to "/user/topic/a" and "sub-a" to
  // "/topic/a". LeaveChannelAsync builds the same ids, so change them in both places.
  history.set("id", "sub-user-" + channelName).set("destination", "/user/topic/" + channelName);
  channel.set("id", "sub-" + channelName)
      .set("destination", "/topic/" + channelName)
      .set("lastMessageId", newestMessageTimestamp);
  // The braces copy both maps and live as long as the loop, so `headers` stays valid over the
  // co_await. The first failure ends the loop; a subscription that was already sent isn't taken
  // back.
  for (const TextMap& headers : {history, channel}) {
    bool isSent = co_await send(StompMessage(StompFrame::SUBSCRIBE, "", headers));
    if (isSent) continue;
    tellUnsent(isConnected(), "cant join channel " + headers.get("destination"));
    co_return false;
  }
  engine::logInfo(TAG + "Joined channel " + channelName);
  co_return true;
}

engine::Task<bool> WebSocketModule::LeaveChannelAsync(std::string channelName) {
  engine::logInfo(TAG + "Leaving channel " + channelName);
  // UNSUBSCRIBE names a subscription by its id, not by its destination, so these have to be the
  // ids from JoinChannelAsync.
  for (std::string id : {"sub-user-" + channelName, "sub-" + channelName}) {
    bool isSent = co_await send(StompMessage(StompFrame::UNSUBSCRIBE, "", TextMap().set("id", id)));
    if (isSent) continue;
    tellUnsent(isConnected(), "cant leave channel " + id);
    co_return false;
  }
  engine::logInfo(TAG + "Left channel " + channelName);
  co_return true;
}

engine::Task<bool> WebSocketModule::SendChatMessageAsync(std::string channelName, CoreChatMessage message) {
  // Chat goes out to "/msg/CHANNEL", but comes in from "/topic/CHANNEL".
  bool isSent = co_await send(
      StompMessage(StompFrame::SEND, jsonText(message), TextMap().set("destination", "/msg/" + channelName)));
  if (!isSent) tellUnsent(isConnected(), "cant send message in channel " + channelName);
  co_return isSent;
}

// ---- Messages from the server

static std::vector<std::string> split(const std::string& text, char at) {
  // Begins with one empty part and keeps empty parts: "/topic/7" gives "", "topic" and "7". The
  // indexes in receive count on the empty part before the first slash.
  std::vector<std::string> parts(1);
  for (char c : text)
    if (c == at) parts.emplace_back();
    else parts.back().push_back(c);
  return parts;
}
static bool isSameWord(const std::string& a, const std::string& b) {
  // Texts of different length are unequal. The characters are taken as unsigned, because
  // std::tolower is undefined for negative values other than EOF.
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

void WebSocketModule::receive(const std::string& text) {
  StompMessage message = StompMessageSerializer::Deserialize(text);
  // Other frames, such as the server's answer to CONNECT, need no action.
  if (message.Command != StompFrame::MESSAGE) return;
  std::vector<std::string> place =
      split(message["destination"], '/');  // /topic/CHANNEL, or /user/topic/CHANNEL for a channel's history
  bool isHistory = place.size() > 1 && isSameWord(place[1], "user");
  // "/topic/7" has three parts with the channel at index 2, "/user/topic/7" has four with the
  // channel at index 3. This check makes the indexes below valid.
  if (place.size() < (isHistory ? 4u : 3u))
    return engine::logError(TAG + "a message for nobody: " + message["destination"]);
  // The player's own channel is tested first, so a body there is read as a command even if it
  // begins with a brace. In a history, index 2 holds "topic" and not the channel.
  if (isSameWord(place[2], m_PlayerId)) {
    engine::logInfo(TAG + "Received Server Command: " + message.Body);
    receiveCommand(message.Body);
  } else if (isHistory) {
    chatParser->ParseMessages(place[3], message.Body);
  } else if (message.Body.starts_with("{")) {
    // In other channels the body decides: chat is a JSON object, and what doesn't begin with a
    // brace is read as a command.
    chatParser->ParseMessage(place[2], message.Body);
  } else {
    engine::logInfo(TAG + "Received Server Command in alliance channel: " + message.Body);
    receiveCommand(message.Body);
  }
}

void WebSocketModule::receiveCommand(const std::string& body) {
  int command = 0;
  auto [end, error] = std::from_chars(body.data(), body.data() + body.size(), command);
  // The whole body has to be one number that fits an int: "12" gives 12, while "12a", " 12" and an
  // empty body are refused.
  if (body.empty() || error != std::errc() || end != body.data() + body.size())
    return engine::logError(TAG + "a command must be a number, not " + body);
  Publish(ServerCommandReceivedEvent{command});
}

}  // namespace Corvane::Core
