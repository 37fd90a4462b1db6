#pragma once
// What the server sends over players' sockets: the lines of their chat channels, and pushes.

#include <chrono>

#include "servers/gameserver/Requests.h"

class ChatSession {
 public:
  virtual ~ChatSession() = default;
  virtual void send(const std::string& text) = 0;

  std::string playerId, token;  // the token of the login session with which he connected
  // The destination of each subscription, by the id that the client gave to the subscription.
  std::map<std::string, std::string> subscriptions;
};

class Chat {
 public:
  explicit Chat(Requests& requests) : m_Requests(requests), m_Database(requests.database()) {}
  void enter(ChatSession& session) { m_Sessions.push_back(&session); }
  void leave(ChatSession& session) { std::erase(m_Sessions, &session); }
  void receive(ChatSession& session,
               const std::string& text);  // std::invalid_argument for what the protocol doesn't allow
  // How long the player's next message has to wait: players who send more than people can write are slowed down.
  std::chrono::steady_clock::duration pauseOf(const ChatSession& session);
  void push(const std::string& playerId, int code);
  void announce(const ChannelLine& line);

 private:
  void subscribe(ChatSession& session, const std::string& id, const std::string& destination,
                 const std::string& newest);
  void say(const ChatSession& session, const std::string& channel, const std::string& body);
  json recordOf(const ChatSession& session);
  bool mayUse(const ChatSession& session, const std::string& channel);
  void publish(const std::string& channel, const std::string& body);

  Requests& m_Requests;
  Database& m_Database;
  std::vector<ChatSession*> m_Sessions;
  // By player: each line that he sends pushes this time a second further into the future. Once it is more than five
  // seconds ahead, his next line has to wait.
  std::map<std::string, std::chrono::steady_clock::time_point> m_RestsUntil;
};
