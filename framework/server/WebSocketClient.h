#pragma once
// A connection over which both sides send texts at any time. It works on a thread of its own, but calls its listeners
// on the main thread, early in a frame.

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace Corvane::Core {

enum class WebSocketState { Connecting, Open, Closing, Closed };

class WebSocketClient {
 public:
  struct Credentials {
    std::string user, password;  // sent with the first request, before the server asks for them
    std::string cookies;         // "token=a; playerId=b"
  };
  WebSocketClient();
  ~WebSocketClient();

  std::string url;          // ws:// or wss://
  std::string certificate;  // the only one that is accepted; empty: those that the system trusts
  // If the former connection is still closing, the new one is opened after that. Does nothing if a connection is open
  // or opening.
  void Connect(const Credentials& credentials);
  void close();
  WebSocketState state() const { return m_State; }
  void Send(std::string text, std::function<void(bool isSent)> done);

  std::function<void()> onOpen;
  std::function<void(const std::string& text)> onMessage;
  std::function<void(const std::string& error)> onError;
  // Called once for each connection, even if it never opened.
  std::function<void(int code, const std::string& reason)> onClose;

 private:
  struct Connection;
  struct Worker;
  void ended(int code, const std::string& reason);

  WebSocketState m_State = WebSocketState::Closed;
  std::optional<Credentials> m_Next;  // for the connection after this one
  // Its deleter does nothing. The worker's thread holds weak pointers to it, which expire when this client is
  // destroyed.
  std::shared_ptr<WebSocketClient> m_Self;
  std::unique_ptr<Worker> m_Worker;
  std::shared_ptr<Connection> m_Connection;
};

}  // namespace Corvane::Core
