#pragma once
// Carries rooms, their properties and events, and the inputs of their matches, for any game. It runs on a thread of its
// own, in a program of its own or inside the client's:
//
//   RelayServer relay({.regions = {{"us", 0}, {"eu", 40}}});
//   RealtimeClient client(relayAt(relay.address()));

#include <memory>
#include <string>
#include <vector>

struct RelayRegionOptions {
  std::string code = "us";
  int delay = 0;   // milliseconds added to the time that a message and its answer take
  int jitter = 0;  // milliseconds by which this delay varies, up or down
  int loss = 0;    // percent of the datagrams that get lost
};

struct RelayOptions {
  std::vector<RelayRegionOptions> regions{{}};
  int port = 0;  // of the first region, where everybody begins; 0: a free one
  std::string listen = "127.0.0.1";
  int users = 100000;  // at once, in each region
  // The game server's file of players. Only they may connect, and only as themselves. Empty: every device is believed.
  std::string players;
  int speed = 1;  // its matches run so many times as fast as real time, for scripts that can't wait
};

class RelayServer {
 public:
  explicit RelayServer(RelayOptions options);  // std::runtime_error, if it can't listen
  ~RelayServer();                              // cuts all connections
  std::string address() const;

  // How evenly its matches run.
  struct Pace {
    int64_t ticks = 0, late = 0;  // late: by more than 5 ms
    double worst = 0;             // in milliseconds
    double busy = 0;              // CPU time as a share of the time that passed
  };
  Pace takePace();  // since the last call

 private:
  struct Listener;
  std::unique_ptr<Listener> m_Listener;
};
