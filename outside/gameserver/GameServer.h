#pragma once
// A game server for one machine. It speaks the protocols of the real one, so that a setting exchanges them, and keeps
// its players in one file. It runs on a thread of its own, in a program of its own or inside the client's:
//
//   GameServer server({.data = folder + "/players.db"});
//   enviroment.url = server.url(), enviroment.wsUrl = server.wsUrl();

#include <functional>
#include <memory>
#include <string>

struct GameServerOptions {
  std::string data;                   // the file; empty: what happened is forgotten in the end
  int port = 0;                       // 0: a free one
  std::string address = "127.0.0.1";  // only this machine
  std::string version = "1.0.0";      // of the clients that it serves
};

// What goes wrong with a request, for tests.
struct Fault {
  enum Kind { None, CutBefore, CutAfter, BadGateway, EmptyError, ResultCode, Nonsense } kind = None;
  int resultCode = 0;
  int delay = 0;  // in milliseconds
};

class GameServer {
 public:
  explicit GameServer(GameServerOptions options);  // std::runtime_error, if it can't listen or read its data
  ~GameServer();                                   // cuts all connections

  int port() const;
  std::string url() const;
  std::string wsUrl() const;

  // Asked for each request, by its id, on the server's thread.
  void setFaults(std::function<Fault(const std::string& id)> choose);
  void skipTime(int64_t seconds);                    // its clock goes forward
  void push(const std::string& playerId, int code);  // 1: there are messages, 2: friends, 3: requests to join the clan

 private:
  struct Listener;
  std::unique_ptr<Listener> m_Listener;
};
