#pragma once
// A game server for one machine, which keeps its players in one file. It runs on a thread of its own, in a separate
// program or inside the client's. Clients reach it by the address in their settings. If no address is set there,
// unlessSet() starts a server and sets its address:
//
//   Project::start();
//   std::unique_ptr<GameServer> server = GameServer::unlessSet(enviroment);

#include <functional>
#include <memory>
#include <string>

#include "engine/core/Device.h"

namespace Corvane::Core {
class ServerEnviroment;
}

struct GameServerOptions {
  std::string data;                   // the file; empty: all is forgotten when the server ends
  int port = 0;                       // 0: a free one
  std::string address = "127.0.0.1";  // where it listens; 127.0.0.1 is reached from the same machine only
  std::string version = engine::Device::get().appVersion;  // of the clients that it serves
  std::string files = "downloads";                         // the folder of what clients fetch when they need it
  std::string variant = "base";  // variant of the design tables that clients are told to ask for
  bool veterans = false;         // new players have the tutorials behind them, and only pick a hero
  bool testers = true;           // players may change themselves as they like, by requests for debugging
  bool neighbours = false;       // adds invented players, for those who know nobody yet (Neighbours.h)
  bool isShared = true;          // false: for a single player; the server refuses to start if his record is damaged
  unsigned seed = 0;             // of all that players draw by lot; 0: always a new one
};

// What goes wrong with a request, for tests.
struct Fault {
  enum Kind { None, CutBefore, CutInside, CutAfter, BadGateway, EmptyError, ResultCode, Nonsense, WebPage } kind = None;
  int resultCode = 0;
  int delay = 0;  // in milliseconds
};
using Faults = std::function<Fault(const std::string& id)>;  // called for each request

// "delay=200 cut=8 502=4 500=2 nonsense=1 4156=1": each request waits up to 200 ms. Of a hundred, 8 are cut off, 4 get
// HTTP 502, 2 get HTTP 500 without a body, 1 gets a reply that can't be read, and 1 the result code 4156. Anything else
// in `text` throws std::invalid_argument.
Faults faultsFrom(const std::string& text, unsigned seed = 1);

class GameServer {
 public:
  explicit GameServer(GameServerOptions options);  // std::runtime_error, if it can't listen or read its data
  ~GameServer();                                   // cuts all connections
  // If the settings name no server, starts one inside the client's program, and puts its address into the settings. If
  // they name one, returns null.
  static std::unique_ptr<GameServer> unlessSet(Corvane::Core::ServerEnviroment& enviroment,
                                               GameServerOptions options = {});

  int port() const;
  std::string url() const;
  std::string wsUrl() const;

  void setFaults(Faults choose);                     // `choose` runs on the server's thread
  void skipTime(int64_t seconds);                    // its clock goes forward
  void push(const std::string& playerId, int code);  // sends this PushCode (Social.h) to the player's client

 private:
  struct Listener;
  std::unique_ptr<Listener> m_Listener;
};
