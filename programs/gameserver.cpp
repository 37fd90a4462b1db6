// Plays the game server on this machine: ./run gameserver --port N --data FILE; --help tells the rest
// rooms: outside/gameserver
#include <boost/system/system_error.hpp>
#include <csignal>
#include <cstring>

#include "engine/core/Device.h"
#include "outside/gameserver/GameServer.h"

static const char HELP[] =
    "./run gameserver [OPTIONS]   prints the address under which it takes requests, and answers them until it is "
    "stopped\n"
    "  --port N        where it listens; 0: a free port\n"
    "  --data FILE     where it keeps its players\n"
    "  --address A     of which network; without it, only this machine is served\n"
    "  --variant V     tells clients to ask for this variant of the design tables, instead of base\n"
    "  --veterans      new players have the tutorials behind them, and only pick a hero\n"
    "  --testers       players may give themselves whatever they like\n"
    "  --ahead DAYS    its clock goes ahead by so many days, to see what they bring\n"
    "  --faults LIST   what goes wrong, to try what a client makes of it: \"delay=200 cut=8 502=4 500=2 nonsense=1 "
    "4156=1\"\n"
    "                  delays each request by up to 200 ms; the others are shares of a hundred requests: cut off, "
    "answered\n"
    "                  by HTTP 502 or 500, by nonsense, or by a result code\n";

int main(int argc, char** argv) {
  GameServerOptions options{
      .data = engine::Device::get().dataFolder + "/players.db", .testers = false, .neighbours = true};
  std::string faults;
  double ahead = 0;  // days
  for (int i = 1; i < argc; i += 2) {
    std::string option = argv[i], value = i + 1 < argc ? argv[i + 1] : "";
    if (option == "--help") {
      std::printf("%s", HELP);
      return 0;
    }
    if (option == "--veterans" || option == "--testers") {
      (option == "--veterans" ? options.veterans : options.testers) = true;
      i--;
      continue;
    }
    if (value.empty()) {
      std::fprintf(stderr, "%s needs a value\n", option.c_str());
      return 2;
    }
    if (char rest; option == "--port" && std::sscanf(value.c_str(), "%d%c", &options.port, &rest) == 1) continue;
    if (option == "--data") options.data = value;
    else if (option == "--address") options.address = value;
    else if (option == "--variant") options.variant = value;
    else if (option == "--ahead") ahead = std::atof(value.c_str());
    else if (option == "--faults") faults = value;
    else {
      std::fprintf(stderr, "can't be understood: %s %s\n%s", option.c_str(), value.c_str(), HELP);
      return 2;
    }
  }
  sigset_t ends;  // blocked before the server's thread starts, so that only this one hears them
  sigemptyset(&ends);
  sigaddset(&ends, SIGINT);
  sigaddset(&ends, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &ends, nullptr);
  try {
    GameServer server(options);
    server.setFaults(faultsFrom(faults));
    server.skipTime(int64_t(ahead * 86400));
    std::string version = options.version;
    std::replace(version.begin(), version.end(), '.', '-');
    std::printf("%s/%s\n", server.url().c_str(), version.c_str());
    std::fflush(stdout);
    int signal;
    sigwait(&ends, &signal);
  } catch (const boost::system::system_error& error) {
    std::fprintf(stderr, "gameserver: port %d: %s\n", options.port, error.code().message().c_str());
    return 1;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "gameserver: %s\n", error.what());
    return 1;
  }
}
