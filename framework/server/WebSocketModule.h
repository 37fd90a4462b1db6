#pragma once
// The socket session with the game server: chat, and the commands that the server pushes. Operations answer false when
// they failed, and the log says why. When to connect is up to the game.

#include "engine/core/Task.h"
#include "framework/server/Chat.h"
#include "framework/server/ServerModule.h"
#include "framework/server/WebSocketClient.h"

namespace StompHelper {
struct StompMessage;
}

namespace Corvane::Core {

struct WebsocketClosedEvent {
  int statusCode;
};
struct WebsocketSubscribedEvent {
  bool success;
};
struct ServerCommandReceivedEvent {
  static constexpr int GET_ALL_MESSAGES = 1;
  int command;
};

class WebSocketModule : public BaseModule {
 public:
  NEEDS(m_ServerModule)
  void Init(ModuleManager& moduleManager) override;
  void OnQuit() override;

  void Connect(const std::string& playerId, const std::string& token);
  engine::Task<bool> ConnectAsync(std::string playerId, std::string token);  // whether it opened
  void Disconnect();
  engine::Task<bool> SubscribeAsync();  // to what concerns the player; happens by itself when the socket opens

  engine::Task<bool> JoinChannelAsync(std::string channelName, std::string newestMessageTimestamp);
  engine::Task<bool> LeaveChannelAsync(std::string channelName);
  engine::Task<bool> SendChatMessageAsync(std::string channelName, CoreChatMessage message);

  WebSocketState connectionState() const { return m_Ws ? m_Ws->state() : WebSocketState::Closed; }
  bool isConnected() const { return connectionState() == WebSocketState::Open; }
  bool isConnecting() const { return connectionState() == WebSocketState::Connecting; }

  std::unique_ptr<IChatParser> chatParser;
  bool autoSubscribe = true;

 private:
  engine::Task<bool> send(StompHelper::StompMessage message);
  void receive(const std::string& text);
  void receiveCommand(const std::string& body);

  std::unique_ptr<WebSocketClient> m_Ws;
  std::string m_PlayerId;
  engine::Ref<ServerModule> m_ServerModule;
};

}  // namespace Corvane::Core
