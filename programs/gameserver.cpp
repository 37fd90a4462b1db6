// Plays the game server on this machine: ./run gameserver --port N --data FILE
// rooms: outside/gameserver
#include <csignal>
#include <cstring>

#include "engine/core/Device.h"
#include "outside/gameserver/GameServer.h"

int main(int argc, char** argv) {
  GameServerOptions options{.data = engine::Device::get().dataFolder + "/players.db"};
  for (int i = 1; i < argc; i += 2) {
    std::string option = argv[i], value = i + 1 < argc ? argv[i + 1] : "";
    if (value.empty()) return std::fprintf(stderr, "%s needs a value\n", option.c_str()), 2;
    if (option == "--port") options.port = std::atoi(value.c_str());
    else if (option == "--data") options.data = value;
    else if (option == "--address") options.address = value;
    else return std::fprintf(stderr, "unknown option %s\n", option.c_str()), 2;
  }
  sigset_t ends;  // blocked before the server's thread starts, so that only this one hears them
  sigemptyset(&ends);
  sigaddset(&ends, SIGINT), sigaddset(&ends, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &ends, nullptr);
  try {
    GameServer server(options);
    std::string version = options.version;
    std::replace(version.begin(), version.end(), '.', '-');
    std::printf("%s/%s\n", server.url().c_str(), version.c_str());
    std::fflush(stdout);
    int signal;
    sigwait(&ends, &signal);
  } catch (const std::exception& error) {
    return std::fprintf(stderr, "gameserver: %s\n", error.what()), 1;
  }
}
