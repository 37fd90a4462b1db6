// Plays the game server on this machine: prints its address, and takes requests until it is stopped
// CMake links: servers/gameserver
#include <boost/system/system_error.hpp>
#include <csignal>
#include <filesystem>

#include "engine/core/Device.h"
#include "servers/gameserver/Bans.h"
#include "servers/gameserver/FaultsOption.h"
#include "servers/gameserver/GameServer.h"

static std::vector<std::string> variants() {
  std::vector<std::string> names{"base"};
  for (const auto& folder : std::filesystem::directory_iterator("content/variants"))
    names.push_back(folder.path().filename());
  return names;
}

static int change(const std::string& data, const std::string& playerId, Ban from) {
  constexpr const char* NOW[] = {"may play and chat", "can't use the chat of all players", "can't play"};
  try {
    if (!std::filesystem::exists(data)) throw std::runtime_error("there is no file " + data);
    Database database(data, PLAYERS);
    const std::string name = ban(database, playerId, from);
    if (name.empty()) throw std::runtime_error("there is no player " + playerId);
    std::printf("%s %s\n", name.c_str(), NOW[int(from)]);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "gameserver: %s\n", error.what());
    return 2;
  }
}

int main(int argc, char** argv) {
  GameServerOptions options{
      .data = engine::Device::get().dataFolder + "/players.db", .testers = false, .neighbours = true};
  std::string faults;
  double ahead = 0;                  // days by which the server's clock is ahead
  std::string banned, muted, letIn;  // players' ids
  readOptions(argc, argv,
              {{"--port N", options.port, 0, 65535, "where it listens; 0: a free one"},
               {"--data FILE", options.data, Path::New, "where it keeps its players"},
               {"--address A", networkInto(options.address),
                "0.0.0.0: others in the network are served, too; without it, only this machine"},
               {"--variant NAME", options.variant, variants, "of the design tables, for which clients will ask"},
               {"--veterans", options.veterans, "new players have the tutorials behind them, and only pick a hero"},
               {"--testers", options.testers, "players may give themselves whatever they like"},
               {"--ahead DAYS", ahead, 0, 3650, "its clock goes ahead by so much, to see what these days bring"},
               {"--ban PLAYER", banned, "ends at once: he can't play any more, also while a server runs"},
               {"--mute PLAYER", muted, "ends at once: he can play, but not use the chat of all players"},
               {"--let-in PLAYER", letIn, "ends at once: he can do both again"},
               faultsOption(faults)});
  if (!banned.empty()) return change(options.data, banned, Ban::Game);
  if (!muted.empty()) return change(options.data, muted, Ban::Chat);
  if (!letIn.empty()) return change(options.data, letIn, Ban::None);
  sigset_t ends;  // signals that end the program: blocked before other threads start, so only this thread gets them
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
